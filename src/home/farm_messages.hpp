#pragma once
#include "common/map_messages.hpp"
#include "net/message.hpp"

// What is asked for fields. `land` counts them from 0; the player hears them from 1.
using Plot = VisitHome::Plot;
void ShowLands(const std::vector<Plot>& plots);          // of the home that is on show now

struct HomeExp { i32 level, exp, next, got; };          // next: what the next level takes · got: by this alone
struct Left { std::string uuid; i32 free, limited; };   // of a stack

struct LandList {                                       // one's own
    static constexpr int id = 1208;
    struct Request {};
    struct Reply { i32 total, nextLevel, nextPrice; Rows<Plot> plots; i32 level, exp; };
};
struct OpenNewLand {
    static constexpr int id = 1209;
    struct Request { i32 land; static constexpr Keys keys{"LandID"}; };
    struct Reply { i32 coins, total, nextLevel, nextPrice; Plot plot; };
};
struct LandPlant {
    static constexpr int id = 1210;
    struct Request { std::string seed; i32 land; };
    struct Reply { Left seeds; Plot plot; HomeExp exp; };
};
struct AllLandPlant {
    static constexpr int id = 1240;
    struct Request { i32 seed; };                       // 0: in each field what grew there last, in a new one what grew beside it
    struct Cost { std::string uuid; i32 item, free, limited; };
    struct Reply { Left seeds; i32 seed; Rows<Plot> plots; HomeExp exp; Rows<Cost> costs; };
};

// Blessing is called water there, and watering with a potion food.
struct LandWater {
    static constexpr int id = 1211;
    struct Request { i32 land; };
    struct Reply { HomeExp exp; };
};
struct LandWaterFriend {
    static constexpr int id = 1215;
    struct Request { i32 land, owner; static constexpr Keys keys{"LandID", "RoleId"}; };
    struct Reply { HomeExp exp; };
};
struct AllLandWater {
    static constexpr int id = 1220;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { HomeExp exp; };
};
struct LandFeed {
    static constexpr int id = 1212;
    struct Request { std::string potion; i32 land; static constexpr Keys keys{"ItemUUID", "LandID"}; };
    struct Reply { Left potions; Plot plot; HomeExp exp; i32 minutes; };
};
struct AllLandFeed {
    static constexpr int id = 1225;
    struct Request { std::string potion; static constexpr Keys keys{"ItemUUID"}; };
    struct Reply { Left potions; Run<Plot, u8> plots; HomeExp exp; };
};

struct Picked { std::string uuid; i32 item, free, limited, type, currency, price, quality; };          // what there is of it now
struct LandPick {
    static constexpr int id = 1213;
    struct Request { i32 land; static constexpr Keys keys{"LandID"}; };
    struct Reply { Plot plot; HomeExp exp; Rows<Picked> stacks; i32 crop, crops, extra, extras; };
};
struct LandPickFriend {
    static constexpr int id = 1216;
    struct Request { i32 land, owner; static constexpr Keys keys{"LandID", "FriendRoleId"}; };
    using Reply = LandPick::Reply;
};
struct AllLandPick {
    static constexpr int id = 1235;
    struct Request {};
    struct Got { i32 item, count; };
    struct Reply { Rows<Plot> plots; HomeExp exp; Rows<Picked> stacks; Rows<Got> got; };
};
struct LandWeed {
    static constexpr int id = 1214;
    struct Request { i32 land; static constexpr Keys keys{"LandID"}; };
    struct Reply { Plot plot; HomeExp exp; };
};
struct AllLandWeed {
    static constexpr int id = 1226;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { Run<Plot, u8> plots; HomeExp exp; };
};

// What the server tells by itself
struct GetHomeExp {
    static constexpr int id = 1218;
    struct Reply { HomeExp exp; };
};
struct LandSyn {                                        // somebody has changed fields of this home
    static constexpr int id = 2538;
    struct Changed { i32 land; u8 status; i32 seed, left; };
    struct Reply { i32 owner; Rows<Changed, u8> plots; };
};
