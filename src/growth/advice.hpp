#pragma once
#include "core/text.hpp"

// What would make the role stronger right now, and the screen where it is done.
struct Advice {
    Text words;
    const char* screen = nullptr;                       // none: it has to be won in the world
};
Advice BestAdvice();
