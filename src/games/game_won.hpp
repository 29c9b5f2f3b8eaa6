#pragma once
#include "common/hours.hpp"
#include "net/message.hpp"

struct Role;

// What the server is told of games that it doesn't see.
struct DuelWon {
    static constexpr int id = 2035;
    struct Request { static constexpr Keys<0> keys{}; };
};
struct PandaWon {
    static constexpr int id = 2036;
    struct Request { static constexpr Keys<0> keys{}; };
};
struct PointsWon {                                      // the race as well
    static constexpr int id = 2037;
    struct Request { static constexpr Keys<0> keys{}; };
};

// The practice world counts a game in its row of today's schedule, and says no once that is full. It pays the first table game of the
// day, and ten rounds of what is played in town.
bool CountGame(Role& role, Hours::Row row, int minutes);
bool CountRound(Role& role);
void PayForGame(Role& role);
void PayForRound(Role& role);
