#pragma once
#include "data/map_file.hpp"

#include <array>

// The steps of one who walks: each call is the next foot on the ground. Right and left have two sounds each, in turn.
struct FootSound {
    std::array<std::string, 5> sounds = {"grass", "gravel", "dirt", "water", "snow"};       // by ground; a mount has its own
    void step(GroundType ground, std::optional<Place> at = {});                             // the player's own steps are flat

private:
    int next = 0;
};
