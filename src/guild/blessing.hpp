#pragma once
#include "net/message.hpp"

// Who sits in the gang's blessed land gains experience.
struct EnterBlessedLand {
    static constexpr int id = 2967;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply {};
};
struct SettleBlessing {                                 // when one leaves
    static constexpr int id = 2966;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { i32 exp, level, gained; };
};
struct BlessingSoFar {
    static constexpr int id = 2969;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { i32 exp; i16 minutesLeft; };
};
