#pragma once
#include "common/map_messages.hpp"
#include "ui/dialogs.hpp"

struct Npc;

// What somebody says, and what can be answered.
struct NpcTalk {
    struct Option { std::string words; u16 command; std::string music = {}; };        // a command below 0, read as an i16, ends the talk
    enum Kind : u8 { chance = 0, conversation = 1, question = 2, school = 4, silence = 5, raw = 255 };

    i16 npc = 0, instance = 0;                          // instance: who stands on the map, where that is another number
    std::string words = {};                             // or a numbered text, "#" and a screen; empty: the group's lines
    u8 state = 0;
    Rows<Option, u8> options = {};
    u8 kind = 0;
    u16 line = 0;                                       // a group of the table NpcDialogue, or a question
    i32 certificate = 1;
};
enum class Meets : u8 { comes = 1, talks, leaves };     // what the role does with somebody

struct MeetNpc {
    static constexpr int id = 2519;
    static constexpr bool isPush = true;                // of what an answer leads to
    struct Request { SentPlace at; i16 npc; Meets state; i32 certificate, key; };
    using Reply = NpcTalk;
};
struct AnswerNpc {
    static constexpr int id = 2520;
    struct Request { i16 npc; u16 command; SentPlace at; u8 state; i32 certificate, key; };
};
struct MeetNpcThere {                                   // in the resource area
    static constexpr int id = 2568;
    struct Request { i32 x, z; u16 npc; u8 state; i32 certificate; u16 key; static constexpr Keys keys{"X", "Y", "NPCId", "State", "Cert", "checkKey"}; };
    using Reply = NpcTalk;
};
struct AnswerNpcThere {
    static constexpr int id = 2569;
    struct Request { u16 npc, command; i32 x, z; u8 state; i32 certificate; u16 key; static constexpr Keys keys{"NPCId", "Cmd", "X", "Y", "state", "Cert", "CheckKey"}; };
};
struct ChangeNpc {                                      // who comes to the maps, and who leaves them
    static constexpr int id = 2522;
    struct State { i16 npc; u8 state; };                // 1: it is there
    struct Check { u8 kind; u16 key; };
    struct Reply { Rows<State, u16> npcs; Rows<Check, u8> checks; };
};

void SendNpcEvent(const Npc& npc, Meets state);         // to the server, or to whoever has reported "TalkNpc98" and the like
void GoAndTalk(const Npc& npc);                        // also if they go elsewhere meanwhile
Routine OnDialogBtn();                                  // to whoever is near; of several it asks whom
Routine TalkNearby();                                   // the same for whoever may not know that nobody is there
void OnDialogBtnFromServerNav();                        // to the nearest
Answer<int> CreateNpcDialog(const Talk& talk);          // with help for newcomers
