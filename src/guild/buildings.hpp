#pragma once
#include "data/table.hpp"
#include "net/message.hpp"

// What a gang has built, a row for each level. The gang itself is kind 0, and the number of its row is its level; those of a
// building follow one another.
enum GangBuilding { wholeGang, practiceRoom, kitchen, meditationHall, packHall, hpHall, attackHall, defenseHall };
struct BuildingLevel {
    int id, kind, level, price;                         // price: of the next one
    bool isHighest;
    int capacity, elders, elites;                       // of the gang: members, and posts among them
    int rooms, goods, times, packs, hp, attack, defense;          // what each building is good for; the last two in hundredths of a percent
    static int row(int kind, int level) { return 100 * kind + level; }
};
inline Table<BuildingLevel> buildingLevels{"GuildBuilding", {"ID", "BuildingType", "BuildingLv", "UpLvMoney", "MaxLv", "Capacity", "ElderPosts",
    "ElitePosts", "PracticeNumber", "ItemTypeNumber", "PracticeTime", "Resources", "HPUnlimited", "AttackProportion", "DefenseProportion"}};

struct Buildings {
    static constexpr int id = 2941;
    struct Request { static constexpr Keys<0> keys{}; };
    struct One { u16 row; };
    struct Reply { Rows<One> buildings; u16 packs; };
};
