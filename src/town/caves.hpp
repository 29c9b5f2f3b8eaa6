#pragma once
#include "battle/practice_battle.hpp"
#include "quests/dungeon.hpp"
#include "town/riddles.hpp"

// The practice world's dungeons, as tables: what one meets there, one after the other, and what it brings.
struct Encounter {
    int npc;
    Place at;
    Text words, answer;                                 // what one hears there, and says
    std::vector<Riddle> riddles = {};                   // one each day
    Opponents opponents = {};
    int game = 0;                                       // one of those among the eight gates
    int gate = 0;                                       // that opens once this is passed
    Text after = {};                                    // is said then
};
struct Cave {
    int dungeon, level, team, minutes;                  // team: how many go in at least
    DungeonPay pay;
    struct Chance { int item, percent; };
    std::vector<Chance> chances;
    Text enters;                                        // what one hears as one comes in
    std::vector<Encounter> way;
    Text passed = {"风停了一下，像有人点了点头。你可以走了。", "The wind stops for a moment, as if somebody nodded. You can go."};
    Text inTheStory = {};                               // in its place, for whom the story has sent there
};
const Cave* CaveOf(int dungeon);                        // none that can't be entered

int& PassedToday(Role& role, int dungeon);              // how often: only the first time pays all of it

struct Delve { int dungeon = 0, step = 0; };            // where a role is in it
