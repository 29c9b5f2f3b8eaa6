#pragma once
#include "practice/role.hpp"

#include <array>

// A home of the practice world: its fields, and what stands there. A role's own is role.get<Homestead>().
struct Homestead {
    struct Field {
        int seed = 0, last = 0;                         // what grows there, and what grew there before; 0: nothing
        std::chrono::sys_seconds ripens = {};
        bool isBlessed = false, isPicked = false;       // since it was sown, the latter by a guest
    };
    struct Object {
        std::string uuid = {};
        int kind = 0;                                   // a row of the table HomeBuilding
        Place at = {};
        u32 owner = 0;                                  // who has set it up; 0: whose home it is
        bool isBound = false;                           // as it was when it still lay in the bag
    };

    int level = 1, exp = 0;
    std::string name = {};                              // empty: after its owner
    int style = 0;                                      // grassland, snowfield, town
    std::vector<Field> fields = std::vector<Field>(4);
    std::vector<Object> objects = {};
    int placed = 0;                                     // by which objects are told apart
    std::array<std::string, 2> scores = {"2Q_W_EOR_E_WQ0G_Q_WE0W_Q_GO", ""};          // what its zithers play: the first tune is a present
    u32 shared = 0;                                     // whose home its owner lives in, if not in this one

    int NextExp() const { return 100 * level; }         // that the next level takes
};

u32 HomeIdOf(Role& role);                               // whose home it lives in: its own, or its spouse's
Homestead& WhereItLives(Role& role);
