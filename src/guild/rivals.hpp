#pragma once
#include "guild/gangs.hpp"

#include <chrono>

struct Clan;
struct Role;

// Gangs against gangs. Each week has one period of each battle, by the server's clock; weeks begin on Sunday.
enum GangBattle { mirrorFate = 1, iceAndFire = 2 };
struct BattlePeriod {
    std::chrono::sys_seconds begins, ends;
    static BattlePeriod Of(int battle);
    bool IsOver() const;
    bool IsNow() const;
    int Passed(int minutes) const;                      // how many times so many minutes have passed since it began
};

// The practice world: with whom a gang is matched, and how far both have come in Mirror Fate.
const KnownGang& RivalOf(const Clan& clan);
Text Outcome(int ours, int theirs);                     // "We have won."
std::pair<int, int> MirrorScores(Role& role);
std::pair<int, int> FieldScores(Role& role);            // and in the Ice-Fire Battle
bool HoldsTerritory(Role& role, int map);               // this week
