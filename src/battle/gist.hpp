#pragma once
#include "battle/fight.hpp"

// What a round has come to, in a few words, for whoever doesn't have each blow read out.
class Gist {
public:
    explicit Gist(Fight& fight) : fight(fight) {}
    void begin();                                       // before it
    Text of(bool isAutomatic);                          // after it. Who commands only hears what he must know

private:
    Fight& fight;
    std::map<int, Text> enemies = {};                   // who stood, by their places
    std::vector<int> states = {};                       // the own role's
    int hp = 0;                                         // in percent

    int ownHp();
};
