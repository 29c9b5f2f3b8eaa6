#pragma once
#include "net/wire.hpp"

// What a role has for a while: food holds for some battles, everything else for some minutes. Both the player's and the practice
// world's.
struct Role;
struct States {
    static constexpr i32 wellFed = 100002, teaWarmed = 100003, warded = 100004, discounted = 100009, doubled = 100010;           // recharging brings spirit stones, too · twice the experience
    struct State {
        i32 id = 0;
        i64 end = 0;                                    // battles left, or the minute in which it is over
        bool isFood() const { return id == wellFed || id == teaWarmed; }
        i32 left() const;
    };
    std::vector<State> playerBuffList = {};

    std::vector<State> now() const;                     // those that still hold
    i32 left(i32 id) const;                             // 0: the role isn't in it
    void UpdateBuff(i32 id, i32 left);                  // below 1: it is over
    void RemoveBuff(i32 id) { UpdateBuff(id, 0); }
    std::vector<State> UpdateFoodBuff();                // a battle has been fought; gives the food that it has used
};

void GiveState(Role& role, i32 id, i32 left);           // in the practice world
void TellWhatABattleLeft();                             // of the player's role: little blood, and less food
