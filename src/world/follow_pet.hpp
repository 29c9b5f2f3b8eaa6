#pragma once
#include "common/steps.hpp"

// The player's pet, which keeps close to the role.
class FollowPet {
public:
    FollowPet(int kind, Place at);
    void Update();
    const int kind;                             // of the table of pets

private:
    Place at, lastStep;
    FootSound steps;
};
