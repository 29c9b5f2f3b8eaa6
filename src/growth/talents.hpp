#pragma once
#include "data/table.hpp"

#include <array>

struct Talent {
    static inline const Text byNumber{"第{0}号天赋", "Talent {0}"};

    int id;
    Text name, about;
    int level, pills, books, switchPills, switchBooks, school;          // to learn it, to change to it
};
inline Table<Talent> talents{"Talent", {"ID", "Name", "Desc", "Level", "LearnNum1", "LearnNum2", "SwitchNum1", "SwitchNum2", "School"}};

std::vector<int> TalentsOf(int school);                 // two of each level, of which one can be active
std::vector<int> SpecialTalents();                      // what the two special places draw from
Text SchoolTalent(int school);                          // what all of a school can

// The talents of a role. Both the player's and the practice world's.
struct Talents {
    struct Special { int talent = 0, drawn = 0; };      // 0: none · drawn: waits to take its place
    std::vector<u8> learnt = {}, active = {};
    std::array<Special, 2> special = {};

    bool isLearnt(int talent) const { return std::ranges::count(learnt, talent); }
    bool isActive(int talent) const { return std::ranges::count(active, talent); }
    int rival(int talent) const;                        // the active one of the same school and level, 0: none
};
