#pragma once
#include "core/text.hpp"
#include "net/wire.hpp"

// Who plays with the player, and how one is told of them.
struct FriendItem {
    u32 roleId = 0;
    Text name = {};
    int level = 0, faceId = 0;                          // faceId: which of the ten roles
    int isOnline = 0;                                   // 0 is there, below 60 the minutes for which the game plays on alone, else seconds since
};
struct Friends {
    std::vector<FriendItem> FriendList;
};
