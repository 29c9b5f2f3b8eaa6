// A season's 1,000 duelists, and a leaderboard of 255: one opens within a tick of 22 ms.
#include "../tests/client.hpp"
#include "honour/rankings.hpp"
#include "honour/righteous_duel.hpp"

#include <benchmark/benchmark.h>

namespace {
void open(Client& client, benchmark::State& state, const std::string& list) {
    client.heard(list);
    for (auto _ : state) {
        std::string heard = client.heard("key Up\nwait 0.1");
        state.PauseTiming();
        if (heard.empty()) state.SkipWithError("nothing was heard");
        client.heard("key Down");
        state.ResumeTiming();
    }
}

void DuelistsOfASeason(benchmark::State& state) {
    Client client;
    DuelRanking all{{}, 500};
    for (int place = 1; place <= 1000; ++place) all.rows.push_back(AsDuelist(u32(place), "侠客" + std::to_string(place), 5000 - place, std::min(place, 255), 60, 1 + place % 5));
    practice().answer<GetNewRank>([all](auto&, Role&) { return all; });
    open(client, state, "# role: level 60\nopen Guest\nwait 0.5\nopen Biwu\nwait 0.5\nfind Righteous Duel Leaderboard");
}
BENCHMARK(DuelistsOfASeason)->Unit(benchmark::kMillisecond);

void Leaderboard(benchmark::State& state) {
    Client client;
    GetRankList::Reply all{0, {}};
    for (int place = 1; place <= 255; ++place) all.rows.push_back({"侠客" + std::to_string(place), "", 200 - place / 2, place, place});
    practice().answer<GetRankList>([all](auto&, Role&) { return all; });
    open(client, state, "# role: level 60\nopen Guest\nwait 0.5\nopen Rank\nwait 0.5");
}
BENCHMARK(Leaderboard)->Unit(benchmark::kMillisecond);
}
