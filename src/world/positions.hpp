#pragma once
#include "common/map_messages.hpp"

// How players know where the others are.

struct OwnPosition {
    static constexpr int id = 2500;
    struct Request { SentPlace at; u16 motion; };       // motion as below
};
struct Positions {                                      // of all whom the role sees
    static constexpr int id = 2500;
    struct Seen {
        i32 unused = 0;
        u32 player = 0;
        u16 motion = 0;                                 // heading 9 bits, speed 4, is it fighting 1
        u64 place = 0;                                  // x and z 28 bits each, in ten-thousandths of a unit, mount 8
    };
    struct Reply {
        bool corrects = false;                          // only says that the role itself stands elsewhere
        i32 unused = 0;
        SentPlace at = {};
        bool lists = true;
        u64 frame = 0;                                  // of the server's clock, which counts in steps of 20 ms
        Run<Seen, u16> seen = {};
        void wire(auto& io) {
            io(corrects);
            if (corrects) return io(unused, at);
            io(lists);
            if (lists) io(unused, frame, seen);
        }
        std::size_t size() const { return corrects ? 13 : lists ? 16 + 18 * seen.size() : 2; }        // of its bytes, if none are missing
    };
};
struct ConfirmSync {                                    // where the answer for a map doesn't begin it: in a home
    static constexpr int id = 2501;
    struct Request { SentPlace at; u16 motion; i32 teamGroup; static constexpr Keys keys{"X", "Y", "VDir", "TeamGroup"}; void wire(auto& io) { io(at.x, at.z, motion, teamGroup); } };
    struct Reply { i64 serverTime; };
};
struct PlayerLeft {
    static constexpr int id = 2502;
    struct Reply { u32 player; };
};
struct PlayersHere {                                    // who they are
    static constexpr int id = 2516;
    struct One { u32 player; std::string name; i16 kind; SentPlace at; u16 mount; };
    struct Reply { Rows<One, i16> all; };
};
struct CurrentLine {                                    // which copy of the map the role is on
    static constexpr int id = 2531;
    struct Reply { u8 line; };
};
