// The chat when much is said, and a long battle that is read again.
#include "../tests/client.hpp"
#include "battle/battles.hpp"
#include "battle/record_file.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "social/messages.hpp"

#include <benchmark/benchmark.h>

namespace {
struct Talkative : Client {
    WorldMessages::Reply all;

    Talkative() {
        heard("open Guest\nwait 0.5");
        for (int i = 1; i <= 1000; ++i) all.lines.push_back({"line " + std::to_string(i), 900'001 + i % 30, "Lu Xingzhou", "", 0});
    }
    void tell() { practice().visits.back().tell<WorldMessages>(all); }
};

void ThousandLines(benchmark::State& state) {                   // in one answer, under 2 ms
    Talkative client;
    for (auto _ : state) {
        state.PauseTiming();
        client.heard("wait 0.1");                               // what was heard is forgotten
        client.tell();
        int before = home<Chat>().lines;
        state.ResumeTiming();
        client.game.Update();
        if (home<Chat>().lines < before + 1000) state.SkipWithError("they aren't there yet");
    }
}
BENCHMARK(ThousandLines)->Unit(benchmark::kMillisecond);

void KeyOnAFullList(benchmark::State& state) {                  // within a tick, 22 ms
    Talkative client;
    client.tell();
    client.heard("wait 0.1");
    home<Chat>().chatChannel = ChatChannel::world;
    client.heard("open ChatKq");
    for (auto _ : state) client.heard("key Right");
}
BENCHMARK(KeyOnAFullList)->Unit(benchmark::kMillisecond);

void SavedBattleOf50Rounds(benchmark::State& state) {           // found, opened and read, under 10 ms
    Client client;
    client.heard("open Guest\nwait 0.5");
    BattleRemItem battle{"", "", {}};
    for (u8 place = 1; place <= 5; ++place)
        for (int camp : {0, 12}) battle.pack.start.roleList.push_back({.role = {u8(camp + place), 5000, 5000, 500, 500, 0, 0, "Wanderer", 0, "31"}});
    for (int number = 1; number <= 50; ++number) {
        RoundPack round{.round = u8(number)};
        battle.content += "Round " + std::to_string(number) + "\n";
        for (u8 place = 1; place <= 5; ++place) {
            ActionPack act{.posId = place, .skillId = 10101, .hp = 5000, .mp = 500};
            act.targets.push_back({.posId = u8(12 + place), .order = 1, .hpChange = -100, .hp = 4900, .mp = 500});
            round.actionList.push_back(act);
            battle.content += "Wanderer strikes Wanderer, 100 damage\n";
        }
        battle.pack.rounds.push_back(round);
    }
    SaveBattle(battle, "The long one");
    for (auto _ : state) {
        if (client.heard("open BattleRem\nkey Up\nkey Up").find("Round 50") == std::string::npos) state.SkipWithError("it isn't read");
        state.PauseTiming();
        client.heard("key Down\nkey Down\nkey Down");
        state.ResumeTiming();
    }
}
BENCHMARK(SavedBattleOf50Rounds)->Unit(benchmark::kMillisecond);
}
