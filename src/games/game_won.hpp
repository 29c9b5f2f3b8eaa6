#pragma once
#include "net/wire.hpp"

struct Role;

// What the server is told of games that it doesn't see.
struct DuelWon {
    static constexpr int id = 2035;
    struct Request {};
};
struct PandaWon {
    static constexpr int id = 2036;
    struct Request {};
};
struct PointsWon {                                      // the race as well
    static constexpr int id = 2037;
    struct Request {};
};

// The practice world counts a game in its row of today's schedule, and says no once that is full. It pays the first table game of the
// day, and ten rounds of what is played in town.
bool CountGame(Role& role, int row, int minutes);
bool CountRound(Role& role);
void PayForGame(Role& role);
void PayForRound(Role& role);
