#pragma once
#include "core/routine.hpp"
#include "core/text.hpp"
#include "net/wire.hpp"

#include <functional>

struct Role;

// A stack of one item, as replies list it.
struct HomeBagInfoItem {
    std::string ItemUUID;
    i32 ItemID = 0, ItemNum = 0, ItemLimitNum = 0;      // free copies, and bound ones, which can't be traded

    Text name() const;
    i64 all() const { return i64(ItemNum) + ItemLimitNum; }
};

struct StackLeft { std::string uuid; i32 free, limited; };             // how most replies say what is left of a stack
struct ItemLeft { i32 item, free, limited; };           // and some, by the item alone
std::vector<HomeBagInfoItem> StacksOf(const std::vector<StackLeft>& left);
std::vector<HomeBagInfoItem> StacksOf(const std::vector<ItemLeft>& left);
Rows<ItemLeft> ItemsLeftOf(const std::vector<HomeBagInfoItem>& stacks);
template <class Count = i32> Rows<StackLeft, Count> LeftOf(const std::vector<HomeBagInfoItem>& stacks) {
    Rows<StackLeft, Count> left;
    for (auto& stack : stacks) left.push_back({stack.ItemUUID, stack.ItemNum, stack.ItemLimitNum});
    return left;
}

// What lies in one place of the bag: as many as fit there, free and bound copies apart.
struct BagRow : HomeBagInfoItem {
    int place = 0;                                      // among those of its stack that hold free copies, or bound ones
    bool isBound() const { return ItemNum < 1; }
    int count() const { return isBound() ? ItemLimitNum : ItemNum; }
    std::string key() const { return ItemUUID + (isBound() ? "/bound" : "/") + std::to_string(place); }
};

// What a role carries, and its farm's seeds, potions and crops. Both the player's and the practice world's.
struct Bag {
    static constexpr i32 unlimited = std::numeric_limits<i32>::max();

    std::vector<HomeBagInfoItem> BagItemList;           // in the order of items, the newest of its kind first
    int BagCapacity = 20;
    std::function<void(int item)> changed = {};         // hears of each stack that a reply has changed

    // What a reply says is left of stacks. It names them by their uuid, or the item alone; an id of 0 is one that it didn't name.
    void SetBagItemNum(std::vector<HomeBagInfoItem> left);

    const HomeBagInfoItem* FindItemByUUID(const std::string& uuid) const;
    i64 GetBagItemNum(int item) const;
    Text Lacks(int item, i64 count) const;              // empty if it holds as many; gifts count as what they are for
    // As the player meets them: packs first, then by item; without the farm's.
    std::vector<BagRow> BagItemsByCondition(const std::function<bool(const HomeBagInfoItem&)>& fits) const;

    // The practice world's half: what everybody begins with, and some that tell what there is now.
    static Bag first(const Role&);
    HomeBagInfoItem Give(int item, i32 count, bool isBound = false);
    HomeBagInfoItem Take(const std::string& uuid, i32 count);          // bound copies first; refuses more than there are
    HomeBagInfoItem TakeFree(const std::string& uuid, i32 count);      // for others: bound ones can't be given away
    std::vector<HomeBagInfoItem> Spend(int item, i32 count);           // from wherever it lies, gifts of its kind first
};

constexpr int renameCard = 10401, loudspeaker = 10402, homingCharm = 10403;
constexpr bool IsFirework(int item) { return item >= 13336 && item <= 13341; }         // lit for another player
int GivenFor(int item);                                 // what stands for it as a gift, and goes first; 0: nothing does

void AskForBag();                                       // after answers that don't tell what was used up
Routine LearnBag();                                     // before one hears that there is none of something: it may still be on its way

// What a step costs in the practice world: all of it goes, or it is refused. Gives what is left of the things.
struct Needed { int item; i32 count; };
std::vector<HomeBagInfoItem> Spend(Role& role, i64 coins, const std::vector<Needed>& things);
