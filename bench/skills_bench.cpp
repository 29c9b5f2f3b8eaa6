// The skill screen, and what one can raise there.
#include "../tests/client.hpp"
#include "growth/inner_force.hpp"
#include "growth/skills.hpp"
#include "player.hpp"

#include <benchmark/benchmark.h>

namespace {
void RaiseOver150Levels(benchmark::State& state) {              // under 0.1 ms
    Client client;
    for (auto _ : state) benchmark::DoNotOptimize(HowFar(1001, 200, 1'000'000'000, 150));
}
BENCHMARK(RaiseOver150Levels)->Unit(benchmark::kMillisecond);

void OpenTheSkills(benchmark::State& state) {                   // 200 of them, within a tick: 22 ms
    Client client;
    client.heard("open Guest\nwait 1");
    auto& known = home<Skills>().SectList;
    for (i32 id = 10001; known.size() < 200; id = id == 18001 ? 10001 : id + 2000) known.push_back({id});
    for (auto _ : state) {
        open("Skill");
        client.game.Update();
        state.PauseTiming();
        client.heard("key Down\nwait 0.1");
        state.ResumeTiming();
    }
}
BENCHMARK(OpenTheSkills)->Unit(benchmark::kMillisecond);
}
