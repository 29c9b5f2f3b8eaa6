// The ground, ways over it, and the change to another map.
#include "../tests/client.hpp"
#include "common/travel.hpp"
#include "player.hpp"
#include "world/world.hpp"

#include <benchmark/benchmark.h>

namespace {
MapFile houses() {                                              // 400 of them on 1000 × 1000
    MapFile map;
    for (int i = 0; i < 400; ++i) {
        float x = float(i % 20 * 50 + 10 + i * 7 % 8), z = float(i / 20 * 50 + 10 + i * 5 % 8);
        map.walls.push_back({"w" + std::to_string(i), {}, {x, z, float(15 + i * 3 % 15), float(15 + i * 11 % 15)}});
    }
    return map;
}

void Mesh(benchmark::State& state) {                            // under 150 ms
    auto map = houses();
    for (auto _ : state) benchmark::DoNotOptimize(Walkable(map));
}
BENCHMARK(Mesh)->Unit(benchmark::kMillisecond);

void WayAcross(benchmark::State& state) {                       // under 0.3 ms
    Walkable ground(houses());
    for (auto _ : state) benchmark::DoNotOptimize(ground.way({1, 1}, {999, 999}));
}
BENCHMARK(WayAcross)->Unit(benchmark::kMillisecond);

void ChangeOfMap(benchmark::State& state) {                     // under 20 ms beyond the mesh; the first one reads the tables
    Client client;
    client.heard("open MyWorld\nwait 0.1");
    double mesh = 0, all = 0;
    auto milliseconds = [](auto step) {
        auto start = std::chrono::steady_clock::now();
        step();
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    };
    for (auto _ : state) {
        all += milliseconds([&] {
            change({world().map.id == 6 ? 2 : 6, {100, 100}});
            client.game.Update();
        });
        mesh += milliseconds([] { Walkable(world().map.file); });
    }
    state.counters["beyond the mesh"] = (all - mesh) / double(state.iterations());
}
BENCHMARK(ChangeOfMap)->Unit(benchmark::kMillisecond);

void TickInTheTown(benchmark::State& state) {                   // walking by itself
    Client client;
    client.heard("open MyWorld\nwait 0.1");
    for (auto _ : state) {
        if (!world().role.isAutoMoving()) StartAutomove(home().at.x > 300 ? Place{65, 306} : Place{529, 300});
        client.game.Update();
    }
}
BENCHMARK(TickInTheTown)->Unit(benchmark::kMicrosecond);
}

void TickWhereDisciplesSpar(benchmark::State& state) {          // under 0.3 ms; the stone of that forest sings as well
    Client client;
    client.heard("open MyWorld\nwait 0.1");
    change({2, {99, 125}});
    client.heard("wait 1");
    for (auto _ : state) client.game.Update();
}
BENCHMARK(TickWhereDisciplesSpar)->Unit(benchmark::kMicrosecond);
