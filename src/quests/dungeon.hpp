#pragma once
#include "game/session.hpp"

// A dungeon: the server says who enters, who is met there, what they say, and what becomes of the place.
struct ChooseDungeon {
    static constexpr int id = 2507;
    struct Request { i32 dungeon; };
    struct Reply { std::string uuid; i16 dungeon, seconds; u8 mode; };         // seconds to answer; mode 1: nobody is asked
};
struct AgreeToDungeon {
    static constexpr int id = 2508;
    struct Request { i32 dungeon; std::string uuid; u8 answer; };              // 1 refuses, 2 agrees
    struct Reply { std::string words; };                // who has refused
};
struct DungeonStarts {
    static constexpr int id = 2509;
    struct Reply {};
};
struct EnterDungeon {
    static constexpr int id = 2504;
    struct Request { SentPlace at; i16 heading; std::string uuid; i32 dungeon, key; };
    struct Reply { i64 serverTime; };
};
struct AnswerInDungeon {                                // or how one of its games ended
    static constexpr int id = 2505;
    struct Request { u16 npc, command; SentPlace at; i32 certificate; i16 key; };
    static constexpr int game = 30001, question = 30002, won = 0x1000;
};
struct ChangeScene {
    static constexpr int id = 2518;
    struct Action { u16 id; };
    struct Reply { u8 state; Rows<Action, u8> actions; };          // state: 0 as it stands from the start, 1 as it happens
};
struct StartDungeonGame {
    static constexpr int id = 2523;
    struct Reply { i32 game; };
};
struct AskInDungeon {
    static constexpr int id = 2535;
    struct Reply { i32 npc; std::string question; };
};
struct LeaveDungeon {                                   // back to where the terrace begins
    static constexpr int id = 2514;
    struct Reply {};
};

void SlectOption(int npc, int command);
void SendGameResult(int game, bool isWon);

// What a dungeon's own actions do, by its scene: "Fuben4"
inline std::map<std::string, std::function<void(int action, bool isStart)>> sceneActions;
