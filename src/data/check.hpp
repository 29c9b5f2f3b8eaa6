#pragma once
#include <functional>
#include <string>
#include <vector>

// What the code promises and only the tables can hold, such as that a thing exists which the code gives. Whoever starts the game
// reads what is wrong, and so does a test.
//     const Check given{[] { return items.has(11001) ? "" : "11001 is given, and no item"; }};
struct Check {
    static inline std::vector<std::function<std::string()>> every;
    explicit Check(std::function<std::string()> fault) { every.push_back(std::move(fault)); }
};
