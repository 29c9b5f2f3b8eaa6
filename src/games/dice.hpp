#pragma once
#include "core/text.hpp"

#include <array>
#include <optional>

// Liar dice: two players with three dice each, of which everybody sees his own. Ones count as any face.
struct DiceBid {                                            // at least so many of all six show this face
    int count = 0, face = 0;                            // 0: none yet, or it isn't believed
    bool operator==(const DiceBid&) const = default;
};
using Dice = std::array<int, 6>;                        // the robot's three, then the player's

int Showing(const Dice& dice, int face);
Dice Rolled();
Text WhyNot(const DiceBid& standing, const DiceBid& next);      // empty: it is a higher bid
DiceBid RobotsBid(const Dice& dice, const DiceBid& standing);   // no bid: it doesn't believe the standing one
