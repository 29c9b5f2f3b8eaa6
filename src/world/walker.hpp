#pragma once
#include "world/places.hpp"

#include <deque>

// Somebody who walks by himself, from corner to corner.
struct Walker {
    Place at;
    std::deque<Place> way = {};

    void walk(float units) {
        for (; !way.empty() && units > 0; way.pop_front()) {
            float gap = distance(at, way.front());
            at = toward(at, way.front(), units);
            if (gap > units) return;
            units -= gap;
        }
    }
};
