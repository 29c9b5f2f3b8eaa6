#pragma once
#include "net/wire.hpp"

struct HomeBagInfoItem;
struct Role;

// The practice world pays out a row of the table CurrencyReward, and a surprise if one names an item: GiveReward(role, 3);
void GiveReward(Role& role, int reward, int surprise = 0);
void TellGains(const Role& role, const std::vector<HomeBagInfoItem>& stacks);      // silently, what it has now: these, coins, experience
bool HasReward(int reward);                             // is there such a row?

void Grow(Role& role, i64 exp);                         // it gains experience, and with it levels
void TellGrowth(Role& role, int before);                // from which level it has grown
