#include "ui/goal.hpp"

#include "ui/screens.hpp"

std::function<Ready()> Goal::seek(const std::string& which) {
    pressed = gameTime();
    if (auto* here = screens().Top()) from = here->number;
    if (!sought || *sought != which) sought = std::make_shared<const std::string>(which);
    else if (sought.use_count() > 1 && gameTime() < asked + Expected::patience) return {};          // later the answer may be lost
    asked = gameTime();
    return [this, mine = sought] { return sought != mine ? Ready::never : screens().acted > pressed ? Ready::no : Ready::yes; };
}

bool Goal::isSought() const { return sought.use_count() > 1 && screens().acted <= pressed; }
bool Goal::isBefore(const GameBase& screen) const { return sought && screen.number > from; }
