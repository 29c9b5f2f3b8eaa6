#pragma once
#include "core/text.hpp"

#include <vector>

struct Role;

// A gang of the practice world as everybody knows it, in the order of their numbers, from 1 on.
struct KnownGang {
    Text name, notice;
    int level;
    int firstFiller, fillers;                           // who is there beside the fellows
    int wants = 1;                                      // from which level on it takes people
    int thinks = 15;                                    // seconds until somebody answers an application
    int grows = 0;                                      // with each so many levels of the role, from 20 on; 0: it stays as it is
    int masterless = 0;                                 // for how many days its master hasn't come any more

    int LevelBeside(const Role& role) const;
};
extern const std::vector<KnownGang> gangs;
