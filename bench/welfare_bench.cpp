// The welfare screen with all of its tabs.
#include "../tests/client.hpp"
#include "economy/welfare.hpp"
#include "player.hpp"

#include <benchmark/benchmark.h>
#include <ctime>

namespace {
void WelfareWithAllTabs(benchmark::State& state) {              // it opens within one tick of 22 ms
    Client client;
    client.heard("open Guest\nwait 0.5");
    home().ServerId = 13;
    ActivityInfo::Reply all{};
    for (u8 activity : {singleRecharge, firstRecharge, totalRecharge, levelRace, draw, dailyRecharge}) all.running.push_back({activity});
    all.doubled = {{1, {}}}, all.festivals = {{101, false}, {102, true}};
    all.draws = 1, all.active = activeDays, all.signedDays = 3, all.luckyStar = 1, all.fund = 1;
    practice().answer<ActivityInfo>([&](auto&, Role&) { return all; });
    double longest = 0;
    for (auto _ : state) {
        open("Fuli");
        while (!screens().find("Fuli")) {
            auto start = std::clock();
            client.game.Update();
            longest = std::max(longest, 1000 * double(std::clock() - start) / CLOCKS_PER_SEC);
        }
        screens().find("Fuli")->close();
        client.heard("wait 0.1");
    }
    state.counters["longest ms"] = longest;
}
BENCHMARK(WelfareWithAllTabs)->Unit(benchmark::kMillisecond);
}
