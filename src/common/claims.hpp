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
// As rows: pressed, an open one is claimed; then `claimed` writes down that it was.
ScreenElement& ClaimList(ScreenElement& to, Words words, std::function<std::vector<Claim>()> rows, std::function<void(int id)> claimed);

// One alone. Where the server says no, the routine ends here.
Routine ClaimReward(int id, Text success = {"领取成功", "Claim successful"});
