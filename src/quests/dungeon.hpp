#pragma once
#include "common/travel.hpp"

#include <optional>

struct Role;

// A dungeon: the server says who enters, who is met there, what they say, and what becomes of the place.
struct ChooseDungeon {
    static constexpr int id = 2507;
    static constexpr bool isPush = true;                // to the whole team
    struct Request { i32 dungeon; };
    struct Reply { std::string uuid; i16 dungeon, seconds; u8 mode; };         // seconds to answer; mode 1: nobody is asked
};
struct AgreeToDungeon {
    static constexpr int id = 2508;
    static constexpr bool isPush = true;                // to the whole team
    enum : u8 { refuses = 1, agrees };
    struct Request { i32 dungeon; std::string uuid; u8 answer; };
    struct Reply { std::string words; };                // who has refused
};
struct DungeonStarts {
    static constexpr int id = 2509;
    struct Reply {};
};
struct AnswerInDungeon {
    static constexpr int id = 2505;
    struct Request { u16 npc, command; SentPlace at; i32 certificate; i16 key; };
    static constexpr int gameOver = 30001, question = 30002;        // in place of whoever asked it
    static constexpr int isWon = 0x1000;                // beside the game's number
};
struct AskInDungeon {
    static constexpr int id = 2535;
    struct Reply { i32 npc; std::string question; };
};

struct SetScene {
    static constexpr int id = 2518;
    struct Action { u16 id; };
    struct Reply { u8 state; Rows<Action, u8> actions; };           // state 1: they happen now; 0: they have happened before
};
struct StartGame {
    static constexpr int id = 2523;
    enum { shooting = 1, ringHunt };
    struct Reply { i32 game; };
};
bool IsInDungeon(int dungeon);                          // the player
void SendGameResult(int game, bool isWon);              // of one that is played there

struct Explored { int score = 0, total = 0; };          // in the realm of ghosts: now, and in all

// What the practice world pays there, all at once. Experience and coins are for each level of the role.
struct DungeonPay {
    int exp = 0, coins = 0, merit = 0, stones = 0;
    struct Things { int item, count; };
    std::vector<Things> things = {};
    struct Find { int event, points, thingsEvent = 0; Explored now; };         // events: of the table ExploreEvent
    std::optional<Find> found = {};                     // in the realm of ghosts
};
void PayInDungeon(Role& role, const DungeonPay& pay);
