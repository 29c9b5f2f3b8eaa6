#pragma once
#include "core/text.hpp"

#include <array>
#include <optional>

// Liar dice: two players with three dice each, of which everybody sees his own. Ones count as any face.
struct Bid {                                            // at least so many of all six show this face
    int count = 0, face = 0;                            // 0: none yet, or it isn't believed
    bool operator==(const Bid&) const = default;
};
using Dice = std::array<int, 6>;                        // the robot's three, then the player's

int Showing(const Dice& dice, int face);
Dice Rolled();
Text WhyNot(const Bid& standing, const Bid& next);      // empty: it is a higher bid
Bid RobotsBid(const Dice& dice, const Bid& standing);   // no bid: it doesn't believe the standing one
