#pragma once
#include "data/table.hpp"
#include "platform/sound.hpp"

// The people of the maps, as the tables know them: where they stand, and what they say.
struct Standing {
    int id, map, x, z;
    Place at() const { return {float(x), float(z)}; }
    std::string place() const { return Text("({0},{1},{2})")(map, x, z).en; }          // as one is led there
};
inline Table<Standing> standing{"Npc", {"ID", "MapID", "CoordinateX", "CoordinateY"}};
constexpr int headsOfSchools[] = {104, 204, 304, 404, 502};
constexpr int snowHunter = 701, herbGirl = 801, miner = 901, ferryman = 1001, oldWhitebrow = 1303, terraceGuard = 2001, lostScholar = 2003;
int HeadOfSchool(int roleClass);                        // who teaches such a role

struct SpokenLine {
    int id, group, school;                              // school: only its own hear this
    Text speaker, words;                                // "r": the player speaks
    std::string boy, girl;                              // the recordings for either
    bool reverb;

    const std::string& voice() const;                   // for the player's role; empty: it has to be read
    Text name() const;                                  // of whoever says it
    Text read() const { return Text{"{0}：{1}", "{0}: {1}"}(name(), words); }
};
inline Table<SpokenLine> spokenLines{"NpcDialogue.bytes"};
std::vector<SpokenLine> LinesOf(int group);             // those that the player hears, in their order

struct HeardQuestion { int id; std::string sound; };
inline Table<HeardQuestion> heardQuestions{"QuestionSound.bytes"};
