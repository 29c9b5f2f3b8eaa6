#pragma once
#include "net/wire.hpp"

struct Role;

// What a role can pay with. Both the player's and the practice world's.
struct Purse {
    i64 HomeCoin = 0;                                   // immortal coins
    i64 Xianshi = 0, Lingshi = 0;                       // immortal stones, spirit stones
    i64 Gold = 0, BankGold = 0, Ingot = 0, Diamond = 0;

    static Purse first(const Role&);                    // what everybody begins with in the practice world
};

// What the server tells of it by itself; −1: as it was.
struct SetResource {
    static constexpr int id = 5001;
    struct Reply { i32 diamond, ingot; i64 bank, gold; };
};
