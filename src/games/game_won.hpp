#pragma once
#include "net/wire.hpp"

struct Role;

// What the server is told of games that it doesn't see. The practice world pays the first one of the day.
struct PandaWon {
    static constexpr int id = 2036;
    struct Request {};
};
struct PointsWon {
    static constexpr int id = 2037;
    struct Request {};
};
void PayForGame(Role& role);
