#pragma once
#include "net/message.hpp"

// The messages that several features send.
struct LogOut {
    static constexpr int id = 2107;
    struct Request { static constexpr Keys<0> keys{}; };
};
struct UseItem {                                        // of the bag, for the role or for another player
    static constexpr int id = 1232;
    struct Request { std::string uuid; i32 count, otherRole; };
    struct Reply { std::string uuid; i32 free, limited; };          // what is left of the stack
};
struct HidePlayers {                                    // which players around are neither sent nor heard
    static constexpr int id = 2599;
    struct Request { u8 mode, map; };
    struct Reply {};
};
struct Notice {                                         // words for the player, whoever says them
    static constexpr int id = 2511;
    struct Reply { std::string words; };
};
struct PlaySound {
    static constexpr int id = 2537;
    struct Reply { std::string name; };
};
struct SendTeamMessage {                                // into the team's chat
    static constexpr int id = 2709;
    struct Request { std::string comment; u8 type; };
    struct Reply {};
};
struct LockLogin {
    static constexpr int id = 1008;
    static constexpr bool isPush = true;                // as it is, after the login
    struct Request { u8 state; static constexpr Keys keys{"LockState"}; };
    struct Reply { u8 state; };
};
struct ChangeSchool {                                   // what a role can do changes with it
    static constexpr int id = 3048, price = 100;        // in immortal stones
    static constexpr bool isPush = true;                // of an offer
    struct Request { u8 school; };
    struct Reply {
        u16 cost;
        i32 immortalStones;                             // that are left; −1: it is only offered
        u8 school;
    };
};
