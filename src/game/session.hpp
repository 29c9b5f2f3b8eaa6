#pragma once
#include "core/text.hpp"
#include "net/connection.hpp"
#include "platform/sound.hpp"

#include <set>

// The messages that several rooms send.
struct LogOut {
    static constexpr int id = 2107;
    struct Request { static constexpr Keys<0> keys{}; };
};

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
struct UseItem {                                        // of the bag, for the role or for another player
    static constexpr int id = 1232;
    struct Request { std::string uuid; i32 count, otherRole; };
    struct Reply { std::string uuid; i32 free, limited; };          // what is left of the stack
};
struct HidePlayers {                                    // which players around are neither sent nor heard
    static constexpr int id = 2599;
    struct Request { u8 mode, map; };
    struct Reply {};
};
struct Notice {                                         // words for the player, whoever says them
    static constexpr int id = 2511;
    struct Reply { std::string words; };
};
struct PlaySound {
    static constexpr int id = 2537;
    struct Reply { std::string name; };
};
struct SendTeamMessage {                                // into the team's chat
    static constexpr int id = 2709;
    struct Request { std::string comment; u8 type; };
    struct Reply {};
};
struct LockLogin {
    static constexpr int id = 1008;
    static constexpr bool isPush = true;                // as it is, after the login
    struct Request { u8 state; static constexpr Keys keys{"LockState"}; };
    struct Reply { u8 state; };
};
struct ChangeSchool {                                   // what a role can do changes with it
    static constexpr int id = 3048, price = 100;        // in immortal stones
    static constexpr bool isPush = true;                // of an offer
    struct Request { u8 school; };
    struct Reply {
        u16 cost;
        i32 immortalStones;                             // that are left; −1: it is only offered
        u8 school;
    };
};

// What everyone hears of the connection, and what is done when a role enters the world. Features add to it.
struct Session : Live<Session> {
    Session();

    // Who returns true has dealt with it: nobody else hears of it, and nothing more is said. Who was added last hears it first, so
    // that a battle is left before its player is brought back.
    std::vector<std::function<bool(const Refused&)>> refused;
    std::vector<std::function<bool(Loss)>> lost;
    std::vector<std::function<void()>> entry;

    // What screens show, by their names: it is asked for before one opens, always or as long as the server hasn't told it.
    struct Shown {
        std::optional<int> message;                     // without whose answer there is nothing to show
        std::function<Routine()> ask;
        bool always;
        std::function<void()> askAgain = {};            // in silence, until it is there
    };
    std::map<std::string, std::vector<Shown>> shown;
    std::set<int> told, old;                            // messages, since this role has been chosen · those that an unanswered request may have changed
    std::vector<Shown> missingOn(const std::string& screen) const;
    void renew(const std::string& screen);              // asks for what is old there

    u16 serverversion = 65535;                          // of the servers' data, sent with each login

    // A lost connection takes the role from the world. Until it is back, the player waits.
    struct Absence {
        double since = gameTime();
        bool interrupts = false;                        // the player was on a screen that has closed
        std::string from = {};                          // which server has sent the role to another one: there it stays if nobody answers
    };
    std::optional<Absence> away;
    Text farewell;                                      // why the server ends the connection, where it has said so
    int AutoReconnectDriftmoorTimes = 0;                // quick returns since the role has last stood there for a while
    double stoodSince = 0;
};

void TellOfLine(const Text& words);                     // as Msg; once the server answers they aren't told again
void EnterWorld();                                      // a role enters the world: each feature asks for what is its own
void StandInWorld();                                    // its map is there
