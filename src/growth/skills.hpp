#pragma once
#include "core/routine.hpp"
#include "core/text.hpp"
#include "net/wire.hpp"

#include <string>

struct Role;
struct Strength;

// Something that was learnt: the row of its table for the level it has reached. The next row is the next level.
struct HomeSkill {
    i32 id = 0;
    bool isOnState = false;                             // a training: what is won goes into this one
    i32 practiceExp = 0;
    std::chrono::sys_seconds endTime = {};              // of a breakthrough
};

// What a role has learnt. Both the player's and the practice world's.
struct Skills {
    std::vector<HomeSkill> InnerList = {}, SectList = {}, PracticeList = {};       // inner forces, the school's skills, trainings
    std::vector<i32> AuxiliaryList = {};                // crafts, each by its row
    int lessonsLeft = 0;                                // today
    bool SpeedDown = false;                             // the speed training makes slower instead

    static Skills first(const Role& role);
};

constexpr int schoolSkills = 15;                        // that each school teaches
i32 SchoolSkill(int school, int which);                 // at its first level
i32 FirstLevelOf(i32 schoolSkill);

// The practice world's half
std::vector<HomeSkill>& SchoolSkills(Role& role);       // of the school that the role belongs to now
std::vector<i32> SkillsInBattle(Role& role);            // those that its level lets it use

// Experience for trainings goes into the main one and carries it as far as the role's level allows. Gives what that has become.
struct Trained { i32 id = 0, exp = 0, level = 0; };
Trained TrainMain(Role& role, i64 exp);
int LevelOfTraining(int id);
int LessonsLeft(Role& role);                            // today
void AddTraining(const Role& role, bool isSlower, Strength& sum);      // what they add to the role, or to its pet in battle

i32 StoreTraining(i32 id, i32 exp);                     // what the server tells the player of one; gives what it has gained

// Which way the speed training works: of the role itself without a uuid, of its pet or child with it.
struct SetSpeedDown {
    static constexpr int id = 1574;
    struct Request { std::string uuid; bool isSlower; };
    using Reply = Request;
};
Text SpeedSwitch(bool isSlower);                        // "降低速度选择框，未选择"
Routine TurnSpeedTraining(std::string uuid, bool isSlower, Text whose);
