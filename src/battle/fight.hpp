#pragma once
#include "battle/fight_role.hpp"
#include "battle/weather.hpp"
#include "companions/pets.hpp"

#include <array>
#include <map>

// A skill that can be chosen.
struct UsableSkill {
    int id, level;                                      // level: the user's
    int lastUseRound = -10;
    int left(int round) const;                          // rounds until it can be used again; below 1 it is ready
};

enum class Replay : u8 { none, record, review };        // a battle of one's own again, or one that the server shows

// What the player knows of a battle: who stands where, and what the own side has at hand. The narrator changes it as things
// happen; menus, keys and automatic mode ask it.
struct Fight {
    Fight(BattlePack pack, Replay isReplay);

    BattlePack pack;
    const Replay isReplay;
    int myPlace = -1;                                   // the own role's, also where nobody commands it any more
    int curRound;
    std::array<std::optional<FightRole>, 24> roles;
    std::vector<int> selfTargetList, enemyTargetList;   // places, in the order in which they were taken
    Weather weather;
    std::string log;                                    // all that was told, with colours
    bool isLeft = false;                                // the own role has fled

    std::vector<UsableSkill> myRoleSkillList, myRoleEquipSkillList, petSkillList;
    int usePropTimes = 0;                               // items that may still be used
    std::map<int, int> myRoleToolSkillUse, petToolSkillUse;         // by skill: the round of its last use
    std::vector<std::string> calledPetList;             // pets that have been here
    std::optional<HomePet> curPet;

    FightRole* at(int posId);                           // none on an empty place
    FightRole* myRole() { return at(myPlace); }
    FightRole* myPet() { return at(myPlace - 6); }
    int petPos() const { return pack.myPos.value_or(0) - 6; }           // below 0: none
    bool isCommanded() const { return !pack.start.battleUuid.empty(); }
    bool isInTeam() const;                              // as the battle began
    bool othersPlay() const;                            // on whichever side
    Text describe(int posId, bool isEnemy);             // of an enemy one knows less
};
int ToolCoolKey(int skill);                             // drugs share one interval
