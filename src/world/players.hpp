#pragma once
#include "common/steps.hpp"
#include "net/wire.hpp"

#include <map>

// Somebody else who plays on the same map.
struct OtherPlayer {
    u32 id = 0;
    Text name = {};
    std::string gang = {};                      // named in front of some
    enum Camp { none, ice, fire } camp = none;

    Place to = {}, at = {};                     // where the server saw him last, and where he is heard on the way there
    int speed = 0, horseId = 0;                 // horseId: the mount that carries him
    bool isFighting = false;
    int seen = 0;                               // the frame that named him last
    double seenAt = 0;                          // when that was

    FootSound steps = {};
    float stride = 0;                           // walked since the last step

    void SetPlayerName(std::string sent);
    void SetHorse(int mount);
};

struct PlayerItem { u32 roleId; Text roleName; };       // of the list of nearby players

// The other players on the map, as the server tells of them.
struct Players {
    std::map<u32, OtherPlayer> playerList = {};
    int frame = 0;                              // counts what the server says of places
    bool meetsFight = false;                    // the role stands with an opponent who can't fight it now

    std::vector<OtherPlayer*> shown();          // those in sight whom the player doesn't hide
    std::vector<PlayerItem> items();
    OtherPlayer* inSight(u32 player);           // none: too far away, or hidden
    void HideAllPlayer() { ++frame; }           // until the server names them again
};
