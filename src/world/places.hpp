#pragma once
#include "platform/sound.hpp"

#include <cmath>

// Ways and directions on a map. Headings are degrees clockwise from north, from 0 to below 360.
constexpr float degree = 0.017453293f;

inline Place onward(Place from, float heading, float units) {
    return {from.x + std::sin(heading * degree) * units, from.z + std::cos(heading * degree) * units};
}
inline Place toward(Place from, Place to, float units) {        // and not beyond it
    float gap = distance(from, to);
    return gap <= units ? to : Place{from.x + (to.x - from.x) * units / gap, from.z + (to.z - from.z) * units / gap};
}
inline float turned(float heading) {
    float rest = std::fmod(heading, 360.0f);
    return rest < 0 ? std::fmod(rest + 360, 360.0f) : rest;
}
inline float headingTo(Place from, Place to) { return turned(std::atan2(to.x - from.x, to.z - from.z) / degree); }
