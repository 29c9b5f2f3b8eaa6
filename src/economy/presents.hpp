#pragma once
#include "practice/limits.hpp"

struct Role;

// What the practice world gives away, and when. All of it goes by the role's own days.
std::string CodeOfTheWeek();                            // ten digits: five times one, five times another

struct Recharges { DailySums stones; };                 // immortal stones that a role has bought
constexpr int StonesFor(int recharged) { return recharged * 15 / 2; }          // spirit stones as a reward
void Recharge(Role& role, int stones);                  // they are paid: what follows of that
