#pragma once
#include "net/message.hpp"

struct GetBattle {                                      // asks somebody in the ring for a bout
    static constexpr int id = 1630;
    struct Request { i32 player; u8 partner; static constexpr Keys keys{"OtherUserId", "Partner"}; };         // partner: does one bring any?
    struct Reply {};
};
struct Duel {                                           // somebody else asks
    static constexpr int id = 3053;
    struct Reply { u32 player; std::string name; u8 partner; };
};
struct AnswerDuel {
    static constexpr int id = 3053;
    struct Request { u32 player; bool agrees; u8 partner; };
};
struct GetAtk {                                         // attacks somebody in the wild
    static constexpr int id = 3300;
    struct Request { i32 player; static constexpr Keys keys{"PkUserId"}; };
    struct Reply {};
};
struct GhostChallenge {                                 // attacks another explorer of the ghost realm
    static constexpr int id = 2052;
    struct Request { i32 player; static constexpr Keys keys{"OppentUserId"}; };
    struct Reply {};
};
