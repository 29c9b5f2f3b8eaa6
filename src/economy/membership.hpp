#pragma once
#include "core/text.hpp"
#include "net/message.hpp"

#include <map>

struct Role;

// Three kinds of membership, each bought for some days. Both the player's and the practice world's.
struct Tier { enum : u8 { treasure = 1, gold, silver }; };

struct Memberships {
    struct HuiYuan {
        std::chrono::sys_seconds since = {};
        int days = 0;
        std::chrono::sys_seconds end() const { return since + std::chrono::days(days); }
    };
    std::map<int, HuiYuan> huiYuanList = {};            // by tier

    bool Holds(int tier) const;                         // now, in the practice world
    bool IsTold(int tier) const { return huiYuanList.contains(tier); }         // the player's: whether he is a member is the server's to say, whatever his clock
};
int StonesForMembers(const Role& role);                 // spirit stones that they get with each day's sign-in
