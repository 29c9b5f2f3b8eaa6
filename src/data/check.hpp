#pragma once
#include <functional>
#include <string>
#include <vector>

// What the code promises and only the tables can hold, such as that what a shop sells exists. Whoever starts the game reads what is
// wrong, and so does a test.
//     const Check sold{[] { return items.has(11001) ? "" : "11001 is sold, and no item"; }};
struct Check {
    static inline std::vector<std::function<std::string()>> every;
    explicit Check(std::function<std::string()> fault) { every.push_back(std::move(fault)); }
};
