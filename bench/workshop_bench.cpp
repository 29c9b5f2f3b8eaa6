// Full sets of gear with every stone that fits: what they add up to, and how long the workshop takes to answer a key.
#include "../tests/client.hpp"
#include "common/strength.hpp"
#include "items/gear.hpp"
#include "player.hpp"

#include <benchmark/benchmark.h>

namespace {
std::vector<EquipmentInfo> everything(int firstSlot, int lastSlot) {
    auto all = FirstGear(firstSlot, lastSlot, 60);
    for (auto& piece : all) {
        piece.refineLv = REFINE_LEVEL_MAX;
        for (int stone : piece.kind().stones)
            for (int level = 0; level < 5; ++level) Inlay(piece, stone);
    }
    return all;
}

void AddUpFourSets(benchmark::State& state) {                   // each under 50 µs
    Client client;
    std::vector<EquipmentInfo> sets[] = {everything(1, 9), everything(1, 9), everything(21, 23), everything(21, 23)};
    for (auto _ : state)
        for (auto& worn : sets) {
            Strength sum;
            AddGear(worn, sum);
            benchmark::DoNotOptimize(sum.whole());
        }
}
BENCHMARK(AddUpFourSets)->Unit(benchmark::kMicrosecond);

void WalkTheWorkshop(benchmark::State& state) {                 // a key is answered within a tick, 22 ms
    Client client;
    client.heard("open Guest\nwait 0.5");
    home<Gear>().worn[ownGear] = everything(1, 9);
    client.heard("open Equipment\nkey Up\nfind Inlay\nkey Up\nkey PageDown\nkey Up");          // the stones
    for (auto _ : state) client.heard("key Right\nkey Left");
}
BENCHMARK(WalkTheWorkshop)->Unit(benchmark::kMillisecond);
}
