#pragma once
#include "core/routine.hpp"
#include "core/text.hpp"
#include "net/wire.hpp"

#include <span>

// What a player's card shows.
struct PlayerCard {
    u32 id = 0;
    std::string name = {};
    bool isKnown = true;                                // else there is only the name
    int kind = 0, level = 0;                            // kind: which of the ten roles
    int team = 0;                                       // how many are in his team
    enum Ban : u8 { isntOurs, mayTalk, isSilenced };    // in the gang's chat, for whoever decides on that
    u8 ban = isntOurs;
    int closeness = -1;
    Text title = {}, realm = {};
    std::string gang = {};

    // Where he was as the card opened
    bool isNearby = false;                              // it was asked for among the players around
    bool isInBattle = false, isInRing = false;          // isInRing: and the player as well

    void look(bool isNearby);
};

// What one can do with him. Where that can't be now, the player hears why, and the card stays.
struct PlayerDeed {
    Text name;                                          // {0}: how many are in his team
    bool (*isOffered)(const PlayerCard& card);
    Routine (*act)(PlayerCard card);
    bool stays = false;                                 // the card does, when it is done
};
std::span<const PlayerDeed> PlayerDeeds();
