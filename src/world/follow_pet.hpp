#pragma once
#include "common/steps.hpp"

// The player's pet or child, which keeps close to the role and lets itself be heard.
class FollowPet {
public:
    FollowPet(int kind, Place at);
    void Update();
    const int kind;                             // of the table of pets

private:
    Place at, lastStep;
    FootSound steps;
};
