#pragma once
#include "core/text.hpp"
#include "net/wire.hpp"

// How far an inner force can be raised at once, for how much, and what ends it there.
struct InnerRaise {
    i32 to;                                             // its row then
    i64 price;
    Text obstacle;
};
InnerRaise HowFar(i32 inner, int roleLevel, i64 coins, int most);
