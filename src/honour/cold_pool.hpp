#pragma once
#include "net/message.hpp"

#include <chrono>

// Evenings at the cold pool: whoever sits by it practises, among others of about the same level.
struct Practiser { u32 id; i16 level; u8 school; std::string name; };
struct GetPracticeGroup {
    static constexpr int id = 2350;
    static constexpr bool isPush = true;                // when one's own standing has changed
    struct Request { u8 group; };
    struct Reply {
        u8 free; i16 bought; i32 energy, minutes; u8 status; i16 purchase;      // challenges left · status: 1 practises · purchase: the next one's number
        Rows<Practiser, u8> all;

        bool practises() const { return status == 1; }
        int challenges() const { return free + bought; }
    };
};
struct BeginPractice {                                  // words in the answer's head say why not
    static constexpr int id = 2351;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { u8 free; i16 bought; };
};
struct EndPractice {
    static constexpr int id = 2352;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply {};
};
struct ChallengePractiser {
    static constexpr int id = 2353;
    struct Request { i32 player; static constexpr Keys keys{"OppentUserId"}; };
    struct Reply {};
};
struct BuyChallenges {
    static constexpr int id = 2354;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { u8 free; i16 bought; i32 immortalStones; i16 purchase; };
};
struct GetPracticeTime {
    static constexpr int id = 2355;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { i32 minutes; };
};

constexpr int practiceGroups = 6, poolMap = 3, challengesAtOnce = 5;
int GroupOf(int level);                                 // 0: too low for any
int PriceOfChallenges(int purchase);                    // in immortal stones; each one of a day costs more
// The minutes of the server's clock that begin after one moment and until another, from 18:00 to midnight. Only they count.
int MinutesOfPractice(std::chrono::system_clock::time_point since, std::chrono::system_clock::time_point until);
