#pragma once
#include "common/map_messages.hpp"
#include "core/text.hpp"

struct Role;

// Where the role is sent: to a map, or with map 0 to a place of the one it stands on.
struct Arrival {
    int map = 0;
    Place at;
    float heading = 0;
    std::vector<MapNpc> people = {};                    // who stands there beside those whom the tables name
    std::function<void()> then = {};                    // once it stands there
    std::string scene = {};                             // the file of a map that the tables don't name: of a home, a dungeon
    Text name = {};                                     // and what it is called
};

// The only way a map changes. During a battle it waits for its end.
void change(const Arrival& to);

struct BackToTheTown {                                  // out of a dungeon, to where the terrace begins
    static constexpr int id = 2514;
    struct Reply {};
};

struct EnterDungeon {
    static constexpr int id = 2504;
    static constexpr bool isVital = true;
    struct Request { SentPlace at; i16 heading; std::string uuid; i32 dungeon, key; };
    struct Reply { i64 serverTime; };
};

void CheckLeaving(const Role& role, int map);           // refused where the practice world lets nobody out

// What the role asks for; the server puts it there.
void EnterTown(Place at);
void EnterFactionLand(Place at);                        // the gang's
void EnterDuoQi();                                      // the resource area
void GoFriendHome(u32 owner, Place at = {50, 50}, bool force = false);
bool SetOutForHome(u32 owner, bool force = false);      // the same as a visit, from where one may leave; false: it has said why not

// What one hears where a door is shut to guests from another server.
inline const Text notAcrossServers{"跨服状态不能进行此操作", "You can't do that on another server"};
