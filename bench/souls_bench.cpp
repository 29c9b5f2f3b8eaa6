// Long lists of souls and war spirits: each key is answered within a tick, 22 ms.
#include "../tests/client.hpp"
#include "growth/souls.hpp"
#include "growth/war_spirits.hpp"
#include "player.hpp"

#include <benchmark/benchmark.h>

namespace {
void walk(benchmark::State& state, Client& client, const char* screen, const std::string& list) {
    client.heard("open " + std::string(screen) + "\nfind " + list + "\nkey Up");
    double longest = 0;
    for (auto _ : state) {
        auto start = std::chrono::steady_clock::now();
        client.heard("key Right");
        longest = std::max(longest, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    state.counters["longest ms"] = longest;
}

void WalkThrough500Souls(benchmark::State& state) {
    Client client{{.language = GamePrefs::System::chinese}};
    client.heard("open Guest\nwait 1");
    auto& bag = home<Bag>().BagItemList;
    for (int item = Souls::first; item < Souls::first + 100; ++item) bag.push_back({std::to_string(item), item, 495});         // five places each
    walk(state, client, "Soul", "命魂道具栏");
}
BENCHMARK(WalkThrough500Souls)->Unit(benchmark::kMillisecond)->Iterations(400);

void WalkThrough500Spirits(benchmark::State& state) {
    Client client{{.language = GamePrefs::System::chinese}};
    client.heard("open Guest\nwait 1");
    auto& spirits = home<WarSpirits>().all;
    for (int i = 0; i < 500; ++i) spirits.push_back(NewSpirit(1 + i % 48)), spirits.back().uuid = std::to_string(i);
    walk(state, client, "WarSpiritLayer", "未上阵战灵");
}
BENCHMARK(WalkThrough500Spirits)->Unit(benchmark::kMillisecond)->Iterations(400);
}
