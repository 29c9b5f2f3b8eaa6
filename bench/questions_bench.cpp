// The bag and the lists one chooses from.
#include "../tests/client.hpp"
#include "common/pickers.hpp"
#include "player.hpp"

#include <benchmark/benchmark.h>

namespace {
std::vector<HomeBagInfoItem> stacks(int count, i32 copies) {
    std::vector<HomeBagInfoItem> all;
    for (int i = 0; i < count; ++i) all.push_back({"a-rather-long-unique-id-" + std::to_string(i * 7919 % count), 11001 + i % 60, copies});
    return all;
}

void AReplyChangesAThousandStacks(benchmark::State& state) {   // under 0.5 ms
    Client client;
    home().bag.SetBagItemNum(stacks(2000, 5));
    auto left = stacks(2000, 4);
    left.resize(1000);
    for (auto _ : state) home().bag.SetBagItemNum(left);
}
BENCHMARK(AReplyChangesAThousandStacks)->Unit(benchmark::kMillisecond);

void KeyInAPicker(benchmark::State& state) {                    // over 5,000 rows, within a tick: 22 ms
    Client client;
    home().bag.SetBagItemNum(stacks(5000, 5));
    client.game.routines.start([]() -> Routine { co_await CreateSelectTool([](auto&) { return true; }); }());
    for (auto _ : state) client.game.Update({.keys = {"Right"}});
}
BENCHMARK(KeyInAPicker)->Unit(benchmark::kMillisecond);
}
