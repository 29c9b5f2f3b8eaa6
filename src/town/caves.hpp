#pragma once
#include "data/table.hpp"

struct Role;

// The practice world's dungeons. Their table tells what each column is for, and the table Encounter whom one meets there.
struct Cave {
    int dungeon, level, team, target, minutes;
    int exp, coins, merit, item, count;
    Run<i32> finds, chances;
    Text enters, passed, inTheStory;
};
inline Table<Cave> caves{"Cave", {"ID", "Level", "Team", "Target", "Minutes", "Exp", "Coins", "Merit", "Item", "Number", "Finds", "Chances", "Enters", "Passed", "InTheStory"}};

int& PassedToday(Role& role, int dungeon);              // how often: only the first time pays all of it

struct Delve { int dungeon = 0, step = 0; };            // where a role is in it
