#pragma once
#include "core/text.hpp"
#include "net/wire.hpp"

// Who plays with the player, and how one is told of them.
struct FriendItem {
    u32 roleId = 0;
    Text name = {};
    int level = 0, faceId = 0;                          // faceId: which of the ten roles
    int away = 0;                                       // 0 is there, below 60 the minutes for which the game plays on alone, else seconds since
    bool isAttention = false;                           // the player wants to know when he comes and goes
};
struct Friends {
    std::vector<FriendItem> FriendList = {};            // who is there first
    std::vector<FriendItem> applyList = {};             // who would like to be one
    bool isAsked = false;                               // somebody would
    int looks = 0;                                      // that the player has taken at who that is
    std::vector<FriendItem> BlackList = {};             // whom the player doesn't want to hear
    int FriendLimit = 0, BlackLimit = 0;

    FriendItem* FindFriendByID(u32 role);               // none: a stranger
};

constexpr int mostFriends = 100;
constexpr int MoreFriendsCost(int limit) {              // in immortal stones, for five more
    constexpr int prices[] = {20, 20, 20, 35, 50, 65, 80, 95, 110, 125};
    return prices[limit < 1 ? 0 : (limit - 1) / 10];
}

// The practice world's half
struct Role;
bool AreFriends(const Role& role, u32 other);
void GivePresent(Role& role, u32 to, int item, int count, bool isBought = false);          // he thanks for it, or finds it in a letter; bought, it is bound
