#pragma once
#include "battle/packs.hpp"

// Battles that players show each other.
enum class ShareChannel : u8 { gang, world, everybody };
void ShareBattle(ShareChannel to, const BattlePack& battle);
constexpr size_t mostShared = 30'700;                   // bytes, packed
constexpr int forEverybody = 50;                        // immortal stones

struct SendBattle {
    static constexpr int id = 2718;
    struct Request { ShareChannel channel; Bytes record; };
    struct Reply {};
};
struct ChatBattle {                                     // by the number that stands in its line
    static constexpr int id = 2719;
    struct Request { u32 battle; };
    struct Reply { Bytes record; };
};
struct SharedBattle {                                   // of everybody's list
    static constexpr int id = 2720;
    struct Request { u32 player; i64 time; };
    struct Reply { Bytes record; };
};
struct SharedBattles {
    static constexpr int id = 2721;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Battle { u32 player; std::string name; i64 time; };           // a binary date, sent back as it came
    struct Reply { Run<Battle, u8> battles; };
};
