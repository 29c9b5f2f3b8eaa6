#pragma once
#include "net/message.hpp"

// What is asked and told of friends. Whom a request means is a role's id.

struct FriendList {
    static constexpr int id = 1601;
    struct Request {};
    struct Friend { i32 player; std::string name; i32 kind; u32 away; std::chrono::sys_seconds since; i32 level, closeness; u8 attention; };
    struct Reply { i32 limit; Rows<Friend> friends; };   // below 0: somebody waits for an answer
};
struct AddFriendById {
    static constexpr int id = 1602;
    struct Request { i32 player; static constexpr Keys keys{"UserID"}; };
    struct Reply {};
};
struct AddFriendByName {
    static constexpr int id = 1603;
    struct Request { std::string name; static constexpr Keys keys{"NickName"}; };
    struct Reply {};
};

struct Stranger { i32 player; std::string name; i32 kind; bool isOnline; std::chrono::sys_seconds since; i32 level; };
struct FriendApplyList {
    static constexpr int id = 1604;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { i32 limit; Rows<Stranger> players; };
};
struct AgreeFriendApply {
    static constexpr int id = 1605;
    struct Request { i32 player; static constexpr Keys keys{"UserID"}; };
    struct Reply { i32 player; };
};
struct IgnoreAllFriendApply {
    static constexpr int id = 1607;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply {};
};
struct BlackList {
    static constexpr int id = 1608;
    struct Request {};
    struct Reply { i32 limit; Rows<Stranger> players; };
};
struct CancelBlack {
    static constexpr int id = 1609;
    struct Request { i32 player; static constexpr Keys keys{"UserID"}; };
    struct Reply { i32 player; };
};
struct CancelAllBlack {
    static constexpr int id = 1610;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply {};
};
struct AddToBlack {
    static constexpr int id = 1611;
    struct Request { i32 player; static constexpr Keys keys{"UserID"}; };
    struct Reply {};
};
struct DelFriend {
    static constexpr int id = 1612;
    struct Request { i32 player; static constexpr Keys keys{"UserID"}; };
    struct Reply { i32 player; };
};

struct GameTableOffered {                               // in the words of the answer's head
    static constexpr int id = 1615;
    struct Reply {};
};
struct FriendAdded {                                    // somebody has agreed
    static constexpr int id = 1614;
    struct Reply { i32 player; std::string name; i32 kind; u8 away; std::chrono::sys_seconds since; i32 level, limit; };
};
struct FriendLost {
    static constexpr int id = 1623;
    using Reply = Stranger;
};
struct FriendApplies {
    static constexpr int id = 1624;
    struct Reply { std::string name; };
};
struct GiveFriendItem {
    static constexpr int id = 1625;
    struct Request { i32 player; std::string uuid; i32 count; static constexpr Keys keys{"FriendID", "ItemUUID", "ItemNum"}; };
    struct Reply { i32 item, free, limited; };          // what is left of it
};
struct AddFriendUpperLimit {
    static constexpr int id = 1626;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { i32 immortalStones; u8 limit; };
};
struct MarkFriend {                                     // what the player calls him
    static constexpr int id = 1631;
    struct Request { i32 player; std::string mark; };
    struct Reply {};
};
struct AttentionFriend {
    static constexpr int id = 3551;
    static constexpr bool isPush = true;
    enum Action : u8 { ends, begins, comes, goes, isHosted };          // the last three are told alone
    struct Request { u32 player; Action action; };
    struct Reply { Action action; u32 player; };
};
