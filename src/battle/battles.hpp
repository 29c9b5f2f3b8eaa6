#pragma once
#include "battle/packs.hpp"

#include <deque>

struct BattleRemItem {                                  // a battle that was fought
    std::string title, content;                         // when it ended; what was told of it, with colours
    BattlePack pack;
    std::string file = {};                              // where it is saved; else it ends with the program
};

struct UsePlan {                                        // of skills, counted from 1; the one that is used ends. 255 opens one more
    static constexpr int id = 1571;
    struct Request { u8 plan; };
    struct Reply {};
};

// What holds from one battle to the next.
struct Battles {
    bool AutoSkill = false;                             // they go on without asking for commands
    int RoleAutoSkillId = 0, PetAutoSkillId = 0;        // what automatic mode does: a skill, 0 for the plain attack, −1 for defence
    std::vector<std::vector<i32>> RoleAutoSkillIdList;  // skill plans
    int RoleAutoListIndex = 0;                          // the one it follows, from 1; 0: none
    u32 WatchBattleRoleId = 0;                          // whose battle the player asked to see
    std::deque<std::shared_ptr<BattleRemItem>> battleRemList;         // the newest first

    void AddBattleRem(std::string content, BattlePack pack);
};
