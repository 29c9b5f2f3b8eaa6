#pragma once
#include "core/text.hpp"

#include <chrono>
#include <vector>

struct Bag;
struct HomeBagInfoItem;

enum class FarmType { seed = 1, potion, crop };         // of a thing
FarmType FarmTypeOf(int item);                          // another number: it is nothing for the farm
std::vector<HomeBagInfoItem> Stored(FarmType type, const Bag& bag);

// A field of the home on show. It ripens by itself: nobody asks the server whether it has.
struct LandInfoItem {
    enum State { idle, growing, ripe };

    int LandID = 0, told = idle, SeedID = 0;            // told: its state, as the server has told it
    std::chrono::sys_seconds ripens = {};

    int MatureLeftTime() const;                         // seconds, never below 0
    int Status() const;
};

// The home that the player is in, or else his own, and its fields.
struct Farm {
    std::vector<LandInfoItem> LandInfoList;
    int TotalLandNum = 0, NextNewLandOpenLV = 0, NextNewLandOpenHomeCoin = 0;          // the next one: what it takes
    int HomeType = 0;                                   // the style of one's own
    unsigned FriendHomeId = 0;                          // whose home it is; 0: one's own
    std::string FriendHomeName;

    LandInfoItem* FindLandByID(int land);
    bool IsMyHome() const;                              // where one lives: one's own home, or the spouse's
    bool IsMyField() const;                             // one may sow here
    bool IsMyFriendHome() const;                        // one may bless and pick here
};

Text TimeLeft(int seconds);                             // "1小时5分", as one says it
