#pragma once
#include <functional>
#include <memory>

class Arena;
struct Role;

// What the practice world knows of a role's battles there.
struct Training {
    int victories = 0;                                  // each brings stronger opponents
    int begun = 0;                                      // battles
    int harm = 0;                                       // that the others took in the last one, in percent of their HP
    std::shared_ptr<Arena> arena = {};                  // one that was left goes on when its player comes back
    std::shared_ptr<Arena> shown = {};                  // until its screen has closed, also if it is over
    std::function<void(Role&)> won = {}, lost = {};     // what its end leads to
};
