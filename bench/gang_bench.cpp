// A gang of 500 members: one step through their list, and another order for it. Both fit into a tick of 22 ms.
#include "../tests/client.hpp"
#include "guild/gang.hpp"
#include "player.hpp"

#include <benchmark/benchmark.h>

namespace {
void press(Client& client, benchmark::State& state, const std::string& first, const std::string& key) {
    client.heard("# role: level 60, clan.gang 1\nopen Guest\nwait 0.5\nopen GangKq\nwait 0.5");
    GangMembers::Reply told;
    for (int i = 0; i < 500; ++i) told.members.push_back({"侠客" + std::to_string(i * 7919 % 500), 100 + i, u16(i * 31 % 100), 0, i * 17 % 1000, u32(i * 13 % 5000), u32(i % 3 * 40), Job(i % 5 + 2), {}, i % 90, {}});
    serverSays<GangMembers>(told);
    client.heard("wait 0.2\n" + first);
    for (auto _ : state) client.heard(key);
}
void StepThroughMembers(benchmark::State& state) {
    Client client;
    press(client, state, "find Gang Members\nkey Up", "key Right");
}
BENCHMARK(StepThroughMembers)->Unit(benchmark::kMillisecond);
void SortMembers(benchmark::State& state) {
    Client client;
    press(client, state, "find Sort Member List\nkey Up\nkey Right", "key Up");
}
BENCHMARK(SortMembers)->Unit(benchmark::kMillisecond);
}
