#pragma once
#include "ui/element.hpp"

// Rewards that wait to be claimed. The practice world pays what stands in practice().claims, by the same number:
//     practice().claims[201] = [](Role& role) { … };
struct Claim {
    enum State { closed, open, claimed };
    int id;
    Text words;                                         // what is needed for what
    State state;
};
// An element each, as many as there are then. Pressed, an open one is claimed, by ClaimReward or by a message of its own.
void AddClaims(ScreenElement& to, std::function<std::vector<Claim>()> all, std::function<Routine(int id)> claim);

// Where the server says no, the routine ends here.
Routine ClaimReward(int id, Text success = {"领取成功", "Claimed"});
