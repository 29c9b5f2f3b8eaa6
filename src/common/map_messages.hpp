#pragma once
#include "net/message.hpp"
#include "platform/sound.hpp"

// A place of a map as it is sent, in ten-thousandths of a unit.
struct SentPlace {
    i32 x = 0, z = 0;
    operator Place() const { return {float(x) / 10000, float(z) / 10000}; }
};
inline SentPlace sent(Place at) { return {i32(at.x * 10000), i32(at.z * 10000)}; }

struct MapNpc {                                         // somebody whom the server puts onto a map
    u16 id = 0, kind = 0;                               // kind: the row of the table that tells of them; 0 is the id's own
    i16 x = -1, z = 0;                                  // whole units; x −1: where that row says
};
struct EnterWorldMap {
    static constexpr int id = 2530;
    static constexpr bool isVital = true;
    struct Request { SentPlace at; i16 heading = 0; u8 map = 0; };
    struct Reply { i64 serverTime; u8 map; SentPlace at; Run<MapNpc, u8> people; };
};
struct ChangeMapOrPos {                                 // the server sends the role there by itself
    static constexpr int id = 2515;
    static constexpr i16 onFoot = 360;                  // in place of a heading: it walks there
    struct Reply {
        u8 map;
        SentPlace at;
        i16 heading;
        u8 kind;                                        // a MapType
        Run<MapNpc, u8> people;
        void wire(auto& io) {
            io(map, at, heading, kind);
            if (heading != onFoot) io(people);
        }
    };
};
struct GoFly {                                          // to one of the places between which one can fly; the server then changes the map
    static constexpr int id = 2499;
    struct Request { i32 point; };
};
struct VisitHome {                                      // one's own or another player's; the answer holds all that stands there
    static constexpr int id = 2512;
    struct Request { i32 owner; SentPlace at; bool force; };
    struct Plot { i32 land, status, seed, matureLeftTime; };
    struct Building { std::string uuid; u8 kind; SentPlace at; i32 owner; };
    struct Kid { std::string uuid; u8 kind; SentPlace at; std::string name; };
    struct Reply {
        i32 owner;
        std::string name;                               // the owner's
        i32 totalPlots;
        Rows<Plot, u8> plots;
        Rows<Building, u8> buildings;
        Rows<Kid, u8> kids;
        u8 style;
        std::string score, secondScore;                 // for its zithers
    };
};
