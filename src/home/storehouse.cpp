// The storehouse: the farm's seeds, potions and crops, and what they bring.
#include "common/gain.hpp"
#include "common/gate.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "home/farm.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "ui/input_sure.hpp"

namespace {
struct SellHomeBagItem {
    static constexpr int id = 1204;
    struct Request { std::string uuid; i32 count; static constexpr Keys keys{"ItemUUID", "Num"}; };
    struct Reply { i32 coins, type; std::string uuid; i32 free, limited; };
};
struct SellAllHomeBagItem {
    static constexpr int id = 1205;
    struct Request { i32 type; static constexpr Keys keys{"BagType"}; };
    struct Reply { i32 coins, type; };
};

struct Shelf { FarmType type; Text name; };
const Shelf shelves[] = {{FarmType::seed, {"种子", "Seeds"}}, {FarmType::potion, {"药水", "Potions"}}, {FarmType::crop, {"作物", "Crops"}}};
bool isSold(FarmType type) { return type == FarmType::seed || type == FarmType::crop; }
i64 worth(const HomeBagInfoItem& stack, i64 count) { return count * items[stack.ItemID].shownPrice; }
i64 worth(FarmType type, const Bag& bag) {
    i64 sum = 0;
    for (auto& stack : Stored(type, bag)) sum += worth(stack, stack.all());
    return isSold(type) ? sum : 0;
}

Text say(const HomeBagInfoItem& stack) {
    auto& item = items[stack.ItemID];
    Text head = Text{"{0}，数量{1}，{2}，", "{0}, {1} left, {2}, "}(item.name, stack.all(), item.about);
    return head + (isSold(FarmTypeOf(stack.ItemID)) ? Text{"出售单价{0}仙币，确定可出售", "{0} Immortal Coins each, click to sell"}(item.shownPrice)
                                                    : Text{"不可出售", "Not for sale"});
}

Routine sell(HomeBagInfoItem stack) {
    if (!isSold(FarmTypeOf(stack.ItemID))) co_return;
    int count = co_await CreateNumberSure({"请输入出售数量：", "How many will you sell?"}, {"出售数量", "How Many"},
        int(std::min<i64>(stack.all(), Bag::unlimited)), "1", 0, {"请输入大于0的数值", "Enter a number above 0"});
    co_await UseItemPasswordSure(Text{"出售<color=yellow>{0}</color>个<color=yellow>{1}</color>可获得<color=yellow>{2}</color>仙币，是否确定出售？",
        "Sell <color=yellow>{0}</color> <color=yellow>{1}{s}</color> for <color=yellow>{2}</color> Immortal Coins?"}(
        count, stack.name(), worth(stack, count)));
    co_await net().ask<SellHomeBagItem>({stack.ItemUUID, count});
}
Routine sellAll(FarmType type) {
    if (!isSold(type)) co_await Refuse({"不可出售", "Not for sale"});
    if (Stored(type, home<Bag>()).empty()) co_await Refuse({"当前没有可出售物品", "There is nothing to sell"});
    co_await UseItemPasswordSure(Text{"全部出售将获得<color=yellow>{0}</color>仙币,确定要全部出售吗？",
        "Sell all of it for <color=yellow>{0}</color> Immortal Coins?"}(worth(type, home<Bag>())));
    co_await net().ask<SellAllHomeBagItem>({i32(type)});
}

class JiaYuanStoreLayer : public GameBase {
public:
    JiaYuanStoreLayer() {
        finishSound = "Sound/Home/zhiwuleidaoju";
        for (auto& [type, name] : shelves) {
            auto& shelf = elements.Plain(name);
            shelf.List(name, [type] { return Stored(type, home<Bag>()); }, &HomeBagInfoItem::ItemUUID, say, sell);
            shelf.Plain([type] { return Text{"当前总价值{0}仙币", "{0} Immortal Coins for all of it"}(worth(type, home<Bag>())); });
            shelf.Button({"全部出售", "Sell All"}, [type] { return sellAll(type); });
        }
    }
};

// The practice world's half

SellHomeBagItem::Reply sold(const SellHomeBagItem::Request& asked, Role& role) {
    auto& bag = role.get<Bag>();
    auto* stack = bag.FindItemByUUID(asked.uuid);
    auto type = FarmTypeOf(stack ? stack->ItemID : 0);
    if (!isSold(type)) throw Refusal{{"不可出售", "Not for sale"}};
    auto left = bag.Take(asked.uuid, asked.count);
    Gain(role, Currency::coins, worth(left, asked.count));
    return {Balance(Currency::coins, role), i32(type), left.ItemUUID, left.ItemNum, left.ItemLimitNum};
}
SellAllHomeBagItem::Reply soldAll(const SellAllHomeBagItem::Request& asked, Role& role) {
    auto& bag = role.get<Bag>();
    auto type = FarmType(asked.type);
    if (!isSold(type)) throw Refusal{{"不可出售", "Not for sale"}};
    Gain(role, Currency::coins, worth(type, bag));
    for (auto& stack : Stored(type, bag)) bag.Take(stack.ItemUUID, i32(stack.all()));
    return {Balance(Currency::coins, role), asked.type};
}
}

void storehouse(Feature& f) {
    f.screen<JiaYuanStoreLayer>("StoreKq");
    f.on<SellHomeBagItem>([](auto& now) {
        home<Purse>().HomeCoin = now.coins;
        home<Bag>().SetBagItemNum({{now.uuid, 0, now.free, now.limited}});
        Msg({"出售成功", "Sold"});
    });
    f.on<SellAllHomeBagItem>([](auto& now) {
        home<Purse>().HomeCoin = now.coins;
        std::erase_if(home<Bag>().BagItemList, [&](auto& stack) { return FarmTypeOf(stack.ItemID) == FarmType(now.type); });
        Msg({"全部出售成功", "All sold"});
    });
    f.practice<SellHomeBagItem>(sold);
    f.practice<SellAllHomeBagItem>(soldAll);
}
