#pragma once
#include "core/text.hpp"

// How the practice world's other players talk, in the order of their ids.
struct Saying {
    Text greets, answers;                               // to the role alone
    Text tells;                                         // unasked, to everybody
};
extern const std::vector<Saying> sayings;
