#pragma once
#include "common/steps.hpp"
#include "world/walker.hpp"

// The animals of a map. A cat strolls about where it lives, a dog runs after the player.
class Animal {
public:
    enum Kind { cat, dog };
    Animal(Kind kind, Place at);
    void Update();
    Place At() const { return body.at; }

private:
    Kind kind;
    Walker body;
    FootSound steps;
    Place lastStep;
    double nextMove, nextCall;

    void choose();                              // where it goes next
};
