#pragma once
#include "data/table.hpp"

// Crafts: up to 999 alchemy, up to 1999 cooking, above runes. The next row is the next level.
struct CraftLevel {
    int id, icon, level;
    bool isLast;
    int price, roleLevel;                               // that the next level takes
    Run<i32> makes;
    int material, count, coins, rune;                   // for one rune
};
inline Table<CraftLevel> craftLevels{"Auxiliary.bytes"};
enum Craft { alchemy, cooking, runeWriting };
constexpr i32 BeginnerOf(Craft craft) { return 1000 * craft + 1; }         // its first level

int LevelOfCraft(const std::vector<i32>& known, int craft);            // 0: not learnt
int UnlocksAt(int product);                             // the craft's level that a product takes
