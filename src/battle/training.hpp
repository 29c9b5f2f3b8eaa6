#pragma once
#include <memory>

class Arena;

// What the practice world knows of a role's battles there.
struct Training {
    int victories = 0;                                  // each brings stronger opponents
    std::shared_ptr<Arena> arena = {};                  // one that was left goes on when its player comes back
};
