#pragma once
#include "core/audio.hpp"

// What sounds at a place by itself, as long as it is within earshot: a brook, a bell, somebody who calls.
class Ambient {
public:
    // It has a place. From one beginning to the next pass so many seconds, or it loops.
    Ambient(std::string name, const Sound& how, double randMin = 0, double randMax = 0);
    void tick();

private:
    std::string name;
    Sound how;
    double randMin, randMax, next;
    std::optional<OwnSound> sound;

    double pause() const;
    bool audible() const;
};
