// How the client learns what a role carries: whenever it enters the world, the stacks by name and then, some at a time, what they are.
#include "game/feature.hpp"
#include "items/bag.hpp"
#include "player.hpp"

#include <set>

namespace {
constexpr size_t atOnce = 30;

struct BagIds {
    static constexpr int id = 1234;
    struct Request {};
    struct Id { std::string uuid; };
    struct Reply { Rows<Id> ids; i16 cells; };
};
struct BagStacks {
    static constexpr int id = 1203;
    struct Request { std::string uuids; };              // each followed by ";"
    struct Stack { HomeBagInfoItem left; u8 type, currency; i32 price; u8 quality; };          // the rest is known from the table
    struct Reply { Rows<Stack> stacks; i16 cells; };
};

struct Untold { std::set<std::string> uuids = {}; };    // as they are asked for, where some are known by name alone

auto askFor(const std::string& uuids, Wait wait) {
    auto all = split(uuids, ";");
    bool isNew = std::ranges::any_of(all, [](auto& uuid) { return !uuid.empty() && !home<Bag>().FindItemByUUID(uuid); });
    if (isNew) home<Untold>().uuids.insert(uuids);
    auto forget = [uuids, all](const BagStacks::Reply& some) {         // what has been used up since
        auto isTold = [&](auto& uuid) { return std::ranges::any_of(some.stacks, [&](auto& stack) { return stack.left.ItemUUID == uuid; }); };
        std::erase_if(home<Bag>().BagItemList, [&](auto& stack) { return std::ranges::count(all, stack.ItemUUID) && !isTold(stack.ItemUUID); });
        home<Untold>().uuids.erase(uuids);
    };
    return net().ask<BagStacks>({uuids}, forget, wait);
}

void OnReqHomeItemIdList(const BagIds::Reply& all) {
    home<Bag>().BagCapacity = all.cells;
    std::set<std::string> there;
    std::string uuids;
    for (size_t i = 0; i < all.ids.size(); ++i) {
        there.insert(all.ids[i].uuid);
        uuids += all.ids[i].uuid + ";";
        if ((i + 1) % atOnce == 0 || i + 1 == all.ids.size()) askFor(std::exchange(uuids, {}), Wait::untilThere);
    }
    std::erase_if(home<Bag>().BagItemList, [&](auto& stack) { return !there.contains(stack.ItemUUID); });
}

void OnReqHomeBagInfoList(const BagStacks::Reply& some) {
    std::vector<HomeBagInfoItem> stacks;
    for (auto& stack : some.stacks) stacks.push_back(stack.left);
    home<Bag>().SetBagItemNum(stacks);
}

// What the practice world's roles carry

BagIds::Reply ids(const BagIds::Request&, Role& role) {
    BagIds::Reply all{{}, i16(role.get<Bag>().BagCapacity)};
    for (auto& stack : role.get<Bag>().BagItemList) all.ids.push_back({stack.ItemUUID});
    return all;
}

BagStacks::Reply stacks(const BagStacks::Request& asked, Role& role) {
    BagStacks::Reply some{{}, i16(role.get<Bag>().BagCapacity)};
    for (auto& uuid : split(asked.uuids, ";"))
        if (auto* stack = role.get<Bag>().FindItemByUUID(uuid)) some.stacks.push_back({*stack, 0, 0, 0, 0});
    return some;
}
}

void AskForBag() { net().ask<BagIds>({}, Wait::untilThere); }

Routine LearnBag() {
    if (!Session::instance().told.contains(BagIds::id)) co_await net().ask<BagIds>();
    while (!home<Untold>().uuids.empty()) co_await askFor(*home<Untold>().uuids.begin(), Wait::shown);
}

void carried(Feature& f) {
    f.atEntry<BagIds>({"Bag"});
    for (auto* screen : {"Bag", "StoreKq", "Soul", "Product"}) f.beforeScreen(screen, LearnBag);
    f.on<BagIds>(OnReqHomeItemIdList);
    f.on<BagStacks>(OnReqHomeBagInfoList);
    f.practice<BagIds>(ids);
    f.practice<BagStacks>(stacks);
}
