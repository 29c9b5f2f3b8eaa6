// Battles: how long it takes to tell them, and what is left of them.
#include "../tests/client.hpp"
#include "battle/battles.hpp"
#include "battle/messages.hpp"
#include "player.hpp"

#include <benchmark/benchmark.h>
#include <malloc.h>

namespace {
u8 placed(int posId) { return u8((posId < 12 ? 0x10 : 0x20) | posId % 12); }

StartPack start(int fighters) {                                 // every second one on the other side
    StartPack battle{"bench", 0, "", 0, 1, {}};
    for (int i = 0; i < fighters; ++i) {
        u8 place = placed(i % 2 * 12 + 11 - i / 2);
        battle.roleList.push_back({.role = {place, 5000, 5000, 500, 500, 0, i == 0, "%m" + std::to_string(i % 12 + 1), i == 0, std::to_string(31 + i % 12)}});
    }
    return battle;
}
RoundPack round(int number, int actions, int fighters) {
    RoundPack round{.round = u8(number)};
    for (int i = 0; i < actions; ++i) {
        auto place = [&](int who) { return placed(who % 2 * 12 + 11 - who % fighters / 2); };
        ActionPack act{.posId = place(i), .skillId = 10101, .hp = 5000, .mp = 500};
        act.targets.push_back({.posId = place(i + 1), .order = 1, .effect = u16(i % 4), .hpChange = -100, .hp = 4900, .mp = 500,
            .buffChangeList = {{place(i + 1), u8(i % 2), 7}}});
        round.actionList.push_back(act);
    }
    return round;
}

struct Fighting : Client {
    explicit Fighting(int fighters) {
        heard("open Guest\nwait 0.1");
        practice().answer<CommandRound>([](auto&, Role&) {});
        home<Battles>().AutoSkill = true;
        prefs().IsBattleDamage = true;
        practice().roles.at(1).tell<BattleStarts>(start(fighters));
        heard("wait 0.1");
    }
    void tell(const RoundPack& round) { practice().roles.at(1).tell<BattleRound>(round); }
    void update(int ticks) {                                    // a step of the clock, however long
        Clock::instance().ticks += ticks - 1;
        game.Update();
    }
};

void RoundOf24Fighters(benchmark::State& state) {               // 100 actions, under 3 ms of work
    Fighting client(24);
    u8 number = 0;
    for (auto _ : state) {
        client.tell(round(++number, 100, 24));
        for (int second = 0; second < 300; ++second) client.update(45);
        client.heard("focus on");                               // what was heard is forgotten
    }
}
BENCHMARK(RoundOf24Fighters)->Unit(benchmark::kMillisecond);

void BattleOf50Rounds(benchmark::State& state) {                // tick by tick, under a second
    double minutes = 0;
    for (auto _ : state) {
        Fighting client(6);
        for (int number = 1; number <= 50; ++number) {
            auto next = round(number, 6, 6);
            next.winner = number == 50;
            client.tell(next);
        }
        while (game().isInBattle) client.update(1);
        minutes = gameTime() / 60;
    }
    state.counters["minutes"] = minutes;
}
BENCHMARK(BattleOf50Rounds)->Unit(benchmark::kMillisecond);

void ThousandBattles(benchmark::State& state) {                 // none leaves anything behind
    size_t after100 = 0, after1000 = 0;
    for (auto _ : state) {
        Fighting client(6);
        for (int i = 1; i <= 1000; ++i) {
            auto last = round(1, 6, 6);
            last.winner = 1;
            client.tell(last);
            while (game().isInBattle) client.update(20);
            client.heard("focus on");                           // what was heard is forgotten
            practice().roles.at(1).tell<BattleStarts>(start(6));
            while (!game().isInBattle) client.update(1);
            if (i == 100) after100 = mallinfo2().uordblks;
        }
        after1000 = mallinfo2().uordblks;
    }
    state.counters["grown KiB"] = (double(after1000) - double(after100)) / 1024;
}
BENCHMARK(ThousandBattles)->Unit(benchmark::kMillisecond);
}
