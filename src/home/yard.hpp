#pragma once
#include "core/text.hpp"
#include "platform/sound.hpp"

#include <array>
#include <vector>

// What stands in the home on show.
struct HomeObject {
    std::string uuid;
    int kind = 0;                                       // a row of the table HomeBuilding
    Place at = {};
    unsigned owner = 0;                                 // who has set it up, where two share a home
    Text name = {};                                     // a child's own
};
struct Yard {
    std::vector<HomeObject> objects = {};               // in the order in which they came
    std::array<std::string, 2> scores = {};             // what its zithers play
    int thefts = 0;                                     // its dogs bark at each
    double putAway = -10;                               // when the player put something away last
};

enum ObjectKind { somethingToHear, dog, child, zither, diningTable, wishTree };
ObjectKind KindOf(const HomeObject& object);
Text NameOf(const HomeObject& object);
int SlotOf(const HomeObject& zither);                   // which of the two scores it plays

void AddBuilding(const HomeObject& object);             // in place of the one with its uuid
bool RemoveBuilding(const std::string& uuid);           // false: there is none
void PlayDogAudio();                                    // somebody picks what isn't his
