#pragma once
#include <array>

// Two call five numbers each, from 1 to 10, a pair at a time. Whoever's is one higher wins, and 1 beats 10.
using Calls = std::array<int, 5>;

struct Drinking {
    int winner;                                         // 1 whoever called first here, −1 the other one, 0 nobody
    int pairs;                                          // that were called until then
};
Drinking WhoDrinks(const Calls& mine, const Calls& theirs);
