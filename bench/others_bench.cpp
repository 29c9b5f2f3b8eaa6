// A full town: what a tick and a frame of places cost.
#include "../tests/client.hpp"
#include "common/travel.hpp"
#include "player.hpp"
#include "world/positions.hpp"

#include <benchmark/benchmark.h>

namespace {
struct Crowd {                                                  // 500 players and 200 who go their own ways, all within earshot
    Client client;
    int frames = 0;

    Crowd() {
        std::filesystem::create_directories(client.folder / "Patch/Maps");
        std::ofstream map(client.folder / "Patch/Maps/m2.txt");
        map << "map 2 0,0,200,200\n";
        for (int i = 0; i < 200; ++i) map << "mark cat" << i << " " << 70 + i % 20 * 3 << "," << 80 + i / 20 * 3 << ",0\n";
        map.close();
        client.heard("open MyWorld\nwait 0.5");
        auto& role = *practice().visits.back().role;
        role.map = 2;
        change({2, {100, 100}});
        PlayersHere::Reply here;
        for (u32 id = 1; id <= 500; ++id) here.all.push_back({id + 1000, "player" + std::to_string(id), 1, sent(at(id)), u16(id % 9)});
        role.tell<PlayersHere>(here);
        client.heard("wait 0.5");
    }
    Place at(u32 id) const { return {80 + float(id % 25) * 2 + float(frames % 50) * 0.6f, 80 + float(id) / 12}; }
    Positions::Reply frame() {
        ++frames;
        Positions::Reply all;
        for (u32 id = 1; id <= 500; ++id) {
            auto [x, z] = sent(at(id));
            all.seen.push_back({.player = id + 1000, .motion = 6 << 9, .place = u64(id % 9) << 56 | u64(z) << 28 | u64(x)});
        }
        return all;
    }
};

void TickInACrowd(benchmark::State& state) {                    // under 0.5 ms
    Crowd crowd;
    int ticks = 0;
    for (auto _ : state) {
        if (ticks++ % 5 == 0) {
            state.PauseTiming();
            practice().visits.back().role->tell<Positions>(crowd.frame());
            state.ResumeTiming();
        }
        crowd.client.game.Update();
    }
}
BENCHMARK(TickInACrowd)->Unit(benchmark::kMicrosecond);

void FrameOfPlaces(benchmark::State& state) {                   // under 200 µs from its bytes to 500 players
    Crowd crowd;
    for (auto _ : state) {
        state.PauseTiming();
        practice().visits.back().role->tell<Positions>(crowd.frame());
        state.ResumeTiming();
        net().pump();
    }
}
BENCHMARK(FrameOfPlaces)->Unit(benchmark::kMicrosecond);
}
