#pragma once
#include "core/routine.hpp"
#include "core/text.hpp"

// Rewards that wait to be claimed. The practice world pays what stands in practice().claims, by the same number:
//     practice().claims[201] = [](Role& role) { … };
// Where the server says no, the routine ends here.
Routine ClaimReward(int id, Text success = {"领取成功", "Claimed"});
