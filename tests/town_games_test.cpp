#include "client.hpp"
#include "games/drinking.hpp"
#include "games/game_won.hpp"
#include "games/smiths_duel.hpp"

#include <gtest/gtest.h>

TEST(TownGames, ADuelHasSixteenOutcomes) {
    struct Change { int player, smith, players, smiths; };              // what HP and rage both lose and gain
    const Change table[4][4] = {                        // attack 17 against 22, by the player's move and then the smith's
        {{-25, 0, 0, 5}, {0, -3, 0, 20}, {0, -17, 10, 0}, {-44, 0, 0, -70}},
        {{-4, 0, 20, 0}, {0, 0, 0, 0}, {-27, 0, 0, 30}, {-27, 0, 0, 0}},
        {{-22, 0, 0, 10}, {0, -22, 30, 0}, {0, 0, 0, 0}, {-44, 0, 0, 0}},
        {{0, -34, -70, 0}, {0, -17, -70, 0}, {0, -34, -70, 0}, {-5, 0, -70, 0}},
    };
    for (int mine = 0; mine < 4; ++mine)
        for (int his = 0; his < 4; ++his) {
            SmithsDuel duel{{60, 17, 70}, {60, 22, 70}};
            duel.fight(SmithsDuel::Move(mine), SmithsDuel::Move(his));
            auto [player, smith, players, smiths] = table[mine][his];
            EXPECT_EQ(Text("{0} {1} {2} {3}")(duel.player.hp - 60, duel.smith.hp - 60, duel.player.rage - 70, duel.smith.rage - 70).en,
                Text("{0} {1} {2} {3}")(player, smith, players, smiths).en) << mine << his;
        }
    SmithsDuel even{{60, 20}, {60, 20}};
    EXPECT_EQ(even.fight(SmithsDuel::attack, SmithsDuel::attack).en, "I attack, this round is tied\n");
    EXPECT_EQ(even.fight(SmithsDuel::finish, SmithsDuel::finish).en, "I use Ultimate kill, neither of us loses HP\n");
}

TEST(TownGames, OneMoreWinsAndOneBeatsTen) {
    struct { Calls mine, theirs; int winner, pairs; } table[] = {
        {{1}, {10}, 1, 1},
        {{10}, {1}, -1, 1},
        {{3, 4}, {7, 3}, 1, 2},
        {{5, 3, 9, 2, 6}, {5, 7, 9, 4, 7}, -1, 5},
        {{5, 3, 9, 2, 6}, {5, 7, 9, 4, 6}, 0, 5},
    };
    for (auto& row : table) {
        auto end = WhoDrinks(row.mine, row.theirs);
        EXPECT_EQ(std::pair(end.winner, end.pairs), std::pair(row.winner, row.pairs)) << row.mine[0];
    }
}

TEST(TownGames, TenRoundsADayArePaid) {
    Client client{{.language = GamePrefs::System::english}};
    client.heard("open MyWorld\nwait 3");
    for (int round = 1; round <= 11; ++round) {
        if (round % 2) net().tell<DuelWon>();
        else net().tell<PointsWon>();                   // far from the bookstore: the race
        bool isPaid = client.heard("wait 2").find("Role EXP") != std::string::npos;
        EXPECT_EQ(isPaid, round <= 10) << round;
    }
}
