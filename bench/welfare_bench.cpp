// The welfare screen with all of its tabs.
#include "economy/welfare.hpp"
#include "longest.hpp"
#include "player.hpp"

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
    Longest longest{client, state};
    for (auto _ : state) {
        longest.open("Fuli");
        longest.close("Fuli");
    }
}
BENCHMARK(WelfareWithAllTabs)->Unit(benchmark::kMillisecond);
}
