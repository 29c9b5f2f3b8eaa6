#pragma once
#include "platform/platform.hpp"
#include "ui/operations.hpp"

#include <functional>

// Keys as gestures, the same on every screen, and the keys that belong to no screen. A screen adds its own (GameBase::keys).
class Keyboard : public Live<Keyboard> {
public:
    void hear(const Input& input);
    bool isHeld(const std::string& key) const { return down.contains(key); }       // pressed alone, and not yet lifted
    void release() { down.clear(); }
    bool everywhere(const std::string& key);            // what belongs to no screen: true if it was that

    std::function<void()> escape = [] {};               // takes back what goes on, or asks whether to quit

private:
    std::set<std::string> down;
    struct Repeat {                                     // a key that goes on while it is held
        std::string key;
        GestureOperation operation = FingerLeft;
        double next = 0;
    } repeat;

    void press(const std::string& key);
};
