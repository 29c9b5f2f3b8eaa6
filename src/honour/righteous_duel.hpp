#pragma once
#include "core/text.hpp"
#include "net/message.hpp"
#include "net/wire.hpp"

// The Righteous Duel: one against one, in seasons of two weeks.
struct Duelist {
    u32 id; std::string name;
    i64 packed;                                         // the score, and in bits 52 to 59 the place
    u16 levelAndSchool;                                 // 12 bits and 4

    int score() const { return int(packed & 0xFFFF); }
    int place() const { return int(packed >> 52 & 0xFF); }
    int level() const { return levelAndSchool & 0xFFF; }
    int school() const { return levelAndSchool >> 12; }
};
Duelist AsDuelist(u32 id, const std::string& name, int score, int place, int level, int school);
struct DuelRanking { Rows<Duelist, u16> rows; i16 place = -1; };       // the player's own; −1: has not taken part

struct GetBiwu {
    static constexpr int id = 2451;
    struct Request {};
    struct Reply { i64 score; u8 left; Ticks ends; u16 players; };
};
struct MatchBegins {                                    // the server looks for an opponent
    static constexpr int id = 2452;
    struct Reply { u8 number; };
};
struct GetNewRank {
    static constexpr int id = 2453;
    struct Request { static constexpr Keys<0> keys{}; };
    using Reply = DuelRanking;
};
struct GetOldRank {
    static constexpr int id = 2454;
    struct Request { static constexpr Keys<0> keys{}; };
    using Reply = DuelRanking;
};
struct LeaveDuelQueue {
    static constexpr int id = 2455;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply {};
};
struct DuelOver {
    static constexpr int id = 2456;
    enum Outcome : u8 { alone, draw, defeat, victory, victoryOverStronger };
    struct Reply {
        Outcome outcome;
        u8 points, streak = 0, broken = 0;              // the streak of the other one that has ended
        void wire(auto& io) {
            io(outcome, points);
            if (outcome == victory || outcome == victoryOverStronger) io(streak, broken);
        }
    };
};
Text DuelNews(const DuelOver::Reply& over);
