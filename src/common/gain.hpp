#pragma once
#include "economy/purse.hpp"
#include "items/bag.hpp"

// The practice world adds to what a role has: money that lies in its purse, or experience, and with it levels and all that comes of
// them. It gives what the role has now, for the answer that tells it; where none does, TellGains follows.
i32 Gain(Role& role, Currency currency, i64 amount);
i64 WithBonuses(const Role& role, i64 exp);             // experience, with what incense and insight stones add to it

// Pays out a row of the table CurrencyReward, and a surprise if one names an item: GiveReward(role, 3);
void GiveReward(Role& role, int reward, int surprise = 0);
void TellGains(const Role& role, const std::vector<HomeBagInfoItem>& stacks = {});      // silently, what it has now: these, coins, experience
bool HasReward(int reward);                             // is there such a row?
