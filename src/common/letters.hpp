#pragma once
#include "core/text.hpp"

#include <functional>
#include <vector>

struct Role;

// A letter from the practice world, with whatever lies in it. Until there is mail it is read out, and its things are handed over.
//     SendLetter(role, {{"苏大娘", "Aunt Su"}, {"路上吃", "For the road"}, words, {{11201, 3}}, 2000});
struct Letter {
    Text from, title, words;
    struct Thing { int item, count; };
    std::vector<Thing> things = {};
    int coins = 0;
};
void SendLetter(Role& role, const Letter& letter);
inline std::function<void(Role& role, const Letter& letter)> KeepLetter;          // whoever keeps the mail takes them here
