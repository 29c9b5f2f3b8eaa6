#pragma once
#include "core/text.hpp"

#include <vector>

struct Role;

// A letter from the practice world, with whatever lies in it.
//     SendLetter(role, {{"苏大娘", "Aunt Su"}, {"路上吃", "For the road"}, words, {{11201, 3}}, 2000});
struct Letter {
    Text from, title, words;
    struct Thing { int item, count; };
    std::vector<Thing> things = {};
    int coins = 0, immortalStones = 0, spiritStones = 0;
    bool isBound = false;                               // its things: they can't be sold on
};
void SendLetter(Role& role, const Letter& letter);
