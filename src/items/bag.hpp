#pragma once
#include "net/wire.hpp"

#include <functional>

// A stack of one item, as replies list it.
struct HomeBagInfoItem {
    std::string ItemUUID;
    i32 ItemID = 0, ItemNum = 0, ItemLimitNum = 0;      // free copies, and bound ones, which can't be traded
};

// What lies in one place of the bag: as many as fit there, free and bound copies apart.
struct BagRow : HomeBagInfoItem {
    int place = 0;                                      // of its stack
    std::string key() const { return ItemUUID + "/" + std::to_string(place); }
    int count() const { return ItemNum > 0 ? ItemNum : ItemLimitNum; }
};

// What a role carries, and its farm's seeds, potions and crops. Both the player's and the practice world's.
struct Bag {
    static constexpr i32 unlimited = std::numeric_limits<i32>::max();

    std::vector<HomeBagInfoItem> BagItemList;           // in the order of items, the newest of its kind first
    int BagCapacity = 20;

    // What a reply says is left of stacks. An id of 0 is one that the reply didn't name.
    void SetBagItemNum(const std::vector<HomeBagInfoItem>& left);

    const HomeBagInfoItem* FindItemByUUID(const std::string& uuid) const;
    i64 GetBagItemNum(int item) const;
    std::vector<BagRow> BagItemsByCondition(const std::function<bool(const HomeBagInfoItem&)>& fits) const;         // without the farm's
};
