#pragma once
#include "platform/platform.hpp"
#include "ui/operations.hpp"

#include <functional>

// Keys as gestures, the same on every screen, and the keys that belong to no screen. A screen adds its own (GameBase::keys).
class Keyboard : public Live<Keyboard> {
public:
    void hear(const Input& input);

    std::function<void()> escape = [] {};               // asks whether to quit

private:
    struct Repeat {                                     // a key that goes on while it is held
        std::string key;
        GestureOperation operation = FingerLeft;
        double next = 0;
    } repeat;

    void press(const std::string& key);
};
