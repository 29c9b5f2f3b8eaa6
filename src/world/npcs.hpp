#pragma once
#include "world/talks.hpp"

#include <map>
#include <optional>

// People of a dungeon, whom the server brings, shows and hides, and what they say.
struct CreateNpc {
    static constexpr int id = 2506;
    struct Person { i16 npc; i32 x, z; std::string model; u8 type; };       // type: the low half is 1 for who is shown, 2 for who isn't yet
    struct Reply { Rows<Person> people; };
};
struct SetNpc : ChangeNpc {                             // of those who have been created
    static constexpr int id = 2517;
    enum { hides = 0, shows = 1, removes = 3 };
};
struct ClickNpc {
    static constexpr int id = 2503;
    static constexpr bool isPush = true;                // of what becomes of it
    struct Request { i32 x, z; i16 npc; i32 certificate; i16 key; };
    struct Option { std::string words; u16 command; std::string music = {}; };
    enum Kind : u8 { plain = 0, heard = 2, asked = 3, school = 4, silent = 255 };
    struct Reply { std::string words; Rows<Option, u8> options; u8 kind; u16 line; i32 certificate = 1; u16 npc; };
};

struct AddProNpc {                                      // people come for an event
    static constexpr int id = 2543;
    struct Reply { Run<MapNpc, u8> npcs; };
};
struct RemoveProNpc {
    static constexpr int id = 2544;
    struct Reply { u16 npc; };
};

// What the server has told of people on the maps.
struct Npcs {
    std::vector<u16> sent;                      // whom it has put onto a map, the present one or another
    std::map<int, i16> checkList;               // by their kind: the key that it wants to see with what concerns them
    std::optional<i16> keyOf(int npc) const;    // 0 if it wants none; without the one it wants, it isn't told of them
};
