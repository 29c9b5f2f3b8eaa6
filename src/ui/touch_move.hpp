#pragma once
#include "core/text.hpp"
#include "platform/platform.hpp"

// A control that keeps the finger which lands on it: what this finger does is no gesture.
struct TouchMove {
    Text name;                              // said when a finger lands

    struct Finger {
        int id;
        float fromX, fromY;                 // where it landed
        float x = 0, y = 0;                 // how far it is from there
        float slid = 0;                     // to the right, in the last tick in which it moved
    };
    std::optional<Finger> finger = {};

    void hear(std::vector<Touch>& touches, const std::function<bool(const Touch&)>& isOver);       // takes out what is its own
};
