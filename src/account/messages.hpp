#pragma once
#include "core/text.hpp"
#include "net/message.hpp"

#include <array>

// What is said before a role stands in the world. Passwords always travel as digests.

struct ServerList {                                     // of a server that knows the others
    static constexpr int id = 1051;
    static constexpr bool isVital = true;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Server { std::string ip; u16 port; std::string name; u8 state; };
    struct Reply { Rows<Server> servers; };
};

struct LogIn {
    static constexpr int id = 1002, alreadyOnline = 502;        // the refusal after which one may kick
    static constexpr bool isVital = true;
    struct Request {
        std::string account, password;
        u16 version = 0;                                // of the servers' data
        std::string phone = {}, wifi = {};              // numbers that a phone would have
        std::array<std::string, 5> adapters = {}, addresses = {};       // by which the account knows this machine
        std::string none = {}, nothing = {};
        bool kicks = false;                             // whoever else is logged in with this account
    };
    struct Role {
        u32 id;
        i32 level;
        std::string name;
        Ticks lastLogin;
        i16 kind;
        i32 deletable;                                  // in so many seconds; negative: not marked for deletion
    };
    struct Reply {
        Rows<Role> roles = {};
        std::string signKey = {};                       // enciphered
        u32 user = 0;
        i32 zone = 0, server = 0, byMessenger = 0;
        std::string phone = {};
        bool needsPassword = false;
        std::string idNo = {}, now = {};
    };
};

struct EnterRole {
    static constexpr int id = 1014, dungeon = 2, teamsDungeon = 3;          // kinds of map that only it tells, beside those of MapType
    static constexpr bool isVital = true;
    struct Request { u32 user, role; std::string password; u8 one = 1, zero = 0; };
    struct Reply {
        u16 port = 0;                                   // not 0: the role is played on the server at this address
        std::string address = {};
        u8 crossServer = 0;
        i32 spiritStones = 0, immortalStones = 0, homeCoins = 0, homeLevel = 0, homeExp = 0, homeNextExp = 0;
        u8 school = 0;
        i32 kind = 0;
        u16 level = 0;
        u32 role = 0;
        std::string name = {};
        i32 x = 0, z = 0;                               // in ten-thousandths of a unit
        i16 map = 0, offers = 0;
        u8 mapType = 0;
        std::string mapId = {};                         // which home or dungeon
        i32 certificate = 0;
        i16 mails = 0;
        u8 speed = 0;
        i32 sharedHome = 0;
        void wire(auto& io) {
            io(port);
            if (port) return io(address, role);
            io(crossServer, spiritStones, immortalStones, homeCoins, homeLevel, homeExp, homeNextExp, school, kind, level, role, name, x, z,
                map, offers, mapType, mapId, certificate, mails, speed, sharedHome);
        }
    };
};

struct ServerNotice {                                   // a numbered text; two of them end the connection
    static constexpr int id = 1019, elsewhere = 509, ended = 510;
    struct Reply { i32 code; };
};
