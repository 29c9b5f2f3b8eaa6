#pragma once
#include "battle/packs.hpp"

struct StartBattle {                                    // against opponents to practise with
    static constexpr int id = 2100;
    struct Request { static constexpr Keys<0> keys{}; };
};
struct BattleStarts {
    static constexpr int id = 2100;
    using Reply = StartPack;
};
struct CommandRound {                                   // what the own role does, and its pet
    static constexpr int id = 2101;
    enum Code : u8 { nothing, useSkill, useItem, defend, callPet, flee, protect };
    struct Request { std::string battle; u8 commands; std::string param; u8 target; i32 petParam; u8 petTarget; };
};
struct BattleRound {
    static constexpr int id = 2101;
    using Reply = RoundPack;
};
struct PullbackIntoBattle {                             // into one that goes on without the player
    static constexpr int id = 2102;
    static constexpr bool isVital = true;
    struct Request {};
};
struct BattleLook {                                     // at somebody else's
    static constexpr int id = 2103;
    struct Request { i32 role; static constexpr Keys keys{"WitnessUserId"}; };
};
struct BattleQuitLook {
    static constexpr int id = 2104;
    struct Request { static constexpr Keys<0> keys{}; };
};
struct LeaveBattle {                                    // its screen has closed
    static constexpr int id = 2105;
    struct Request { std::string battle; };
};
struct ApplicationPause {
    static constexpr int id = 2106;
    struct Request { u8 isPaused; };
};
struct BattleReview {                                   // the server shows a whole battle: 0 it begins to send it, 1 that was all
    static constexpr int id = 2108;
    struct Reply { u8 state; };
};
