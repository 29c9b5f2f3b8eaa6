#pragma once
#include "battle/practice_battle.hpp"
#include "platform/sound.hpp"
#include "town/riddles.hpp"

#include <span>

// What an errand is about this time: where it is, what one hears there, and what one does otherwise than the last time.
struct Quarry {
    Text asks;                                          // says whoever wants it done, and often what helps
    Place at = {};                                      // on the same map; none: right there
    Riddle riddle = {};                                 // how one meets it: the right way needs no fight
    Opponents opponents = {};                           // against whoever finds none; without them, he listens again
    Text won = {};
};
std::span<const Quarry> QuarriesOf(int errand);         // by its first quest; none: it is the same each time
