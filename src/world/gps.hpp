#pragma once
#include "core/audio.hpp"

// The beacon: a mark that one sets anywhere and then walks to by ear. It sounds higher the nearer one is.
class Gps {
public:
    explicit Gps(Place at) : at(at), last(at) {}
    void move(float heading);                   // for one tick
    void Update();
    void hush() { sound.reset(); }              // until the next tick

private:
    Place at, last;
    bool placed = false, moving = false;        // it is silent until it first moves
    double edge = -1;                           // when it last met the end of the map
    std::optional<OwnSound> sound;
};
