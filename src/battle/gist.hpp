#pragma once
#include "battle/fight.hpp"

int TenthsLeft(i64 hp, i64 most);                       // as it is told: ten only of who is unhurt
constexpr int nearDeath = 3;                            // of them

// What a round has come to, in a sentence or two: who has fallen, what hinders the player, and how it stands. For whoever doesn't
// have each blow read out.
class Gist {
public:
    explicit Gist(Fight& fight) : fight(fight) {}
    void begin();                                       // before it
    Text of(bool isAutomatic);                          // after it. Who commands hears what keeps him from doing so

private:
    Fight& fight;
    std::map<int, FightRole> stood = {};                // before it, by their places
    int theirs = -1, mine = -1;                         // HP, as last told: only what has changed is said

    bool isGone(int place) const;
    Text gone() const;
    Text hindrances(bool explains) const;
    Text inflicted() const;
    Text enemies(bool isNamed);
    Text own();
    Text remedies() const;
};
