#pragma once
#include "core/text.hpp"

#include <functional>

// What would make the role stronger right now, and the way to where it is done.
struct Advice {
    Text words;
    std::function<void()> go = {};                      // none: it has to be won in the world
};
Advice BestAdvice();

int DaysOpen();                                        // the first one is 1
int OpenLevel();                                        // the highest that the server has opened
