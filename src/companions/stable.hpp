#pragma once
#include "core/text.hpp"
#include "net/wire.hpp"

// A mount, both the player's and the practice world's.
struct HomeHorse {
    std::string uuid;
    i32 id = 0;                                         // what it was born as: its figures, its skills
    u8 model = 0;                                       // what it looks and sounds like
    u16 level = 1;
    u8 StarLevel = 1;
    i32 exp = 0;
    u16 lingli = 0, xueqi = 0, zhenqi = 0, speed = 0, horseDodge = 0, resistanceSeal = 0, horseCrit = 0;       // what it adds to the role's
    bool isRide = false;
    std::string skills = {};                            // those it has learnt, separated by ";"
    i16 jin = 0, mu = 0, shui = 0, huo = 0, tu = 0;

    Text name() const;
    int boldness() const { return 2 * level; }
    int most() const { return 15 * StarLevel; }         // its highest level
};

struct Role;

struct Stable {
    std::vector<HomeHorse> HorseList;
    int born = 0;                                       // by which the practice world tells them apart

    HomeHorse* FindHorse(const std::string& uuid);
    HomeHorse* Ridden();
};

void AskForHorses();                                    // when one has come or changed
void GiveMount(Role& role, int kind);                   // in the practice world
