#pragma once
#include "practice/fellows.hpp"

#include <set>
#include <vector>

struct Clan;

// The field of the Ice-Fire Battle in the practice world, where a role fights for ice: a week's battle, and how it stands.
struct Field {
    int week = 0, points = 0;                           // points: the role's own
    int ours = 0, theirs = 0, steps = 0;                // the score, and how far the others have come
    bool hasDug = false, hasMetRival = false, isPaid = false;
    std::set<int> fallen = {}, held = {}, lost = {};    // towers of fire · towers of ice: that the role has held, that have fallen
    std::chrono::sys_seconds asked = {};                // when it was asked something that it hasn't answered yet
};
constexpr int firstOfIce = 10006, towersOfIce = 3;      // their people

Field& FieldOf(Role& role);                             // as it is now; once it is over, it has paid
bool IsFought();
int SoulCrystalsLeft(Role& role);                       // for itself, this week
int FieldStep();                                        // how far the others are
int AttackedAt(const Field& field, int step);           // a tower of ice; 0: none
int AttackedNow(const Field& field);
Text FieldNews(Role& role, int step);
std::vector<const Fellow*> RivalsThere(const Clan& clan);
