// All shops, a row each, and what the practice world sells in them. Its prices follow from what things are worth.
#include "economy/shops.hpp"

#include "core/date.hpp"
#include "data/check.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "economy/membership.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "home/homestead.hpp"
#include "items/bag.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"
#include "social/friends.hpp"

// clang-format off

using enum Currency;
const Text goods{"商品", "Goods"};
const Text leftToday{"，今日还可购买数量{0}", ", {0} left today"}, inStock{"，库存{0}", ", {0} in stock"}, forHomes{"，购买需要家园等级{0}", ", from home level {0} on"};

const std::vector<Shop> shops = {
    {seeds, "ShopKq", {"种子购买", "Seeds"}, {coins, immortalStones}, Purchase::buying, forHomes,
        {{3, 1}, {7, 1}, {2, 5}, {8, 5}, {4, 10}, {5, 15}, {1, 20}, {6, 25}}},
    {potions, "ShopKq", {"药水购买", "Potions"}, {coins, immortalStones}, Purchase::buying, forHomes, {{11, 1}, {12, 1}}},

    {immortalStoneShop, "ShopKq1", {"仙石商店", "Immortal Stone Shop"}, {immortalStones}, Purchase::buying, leftToday,
        {{12236, 2}, {12237, 3}, {13209, 2}, {12412, 3}, {12413, 1}, {12420, 1},                                   // for the role
         {12002, 3}, {12003, 5}, {12235, 1}, {10111, 5}, {10121, 5}, {12223, 2}, {20100, 1}, // for pets and gear
         {12301, 5}, {12303, 5}, {12304, 1}, {12305, 2}, {13451, 1}, {13452, 1}, {13453, 1}, {13454, 1}, {13455, 1}, {13460, 1},
         {12418, 1}, {12422, 1}, {12423, 1}, {20102, 1}, {20103, 1},                                               // for children
         {13402, 3}, {13403, 2}, {13404, 3}, {12421, 1}}},
    {spiritStoneShop, "ShopKq1", {"灵石商店", "Spirit Stone Shop"}, {spiritStones}, Purchase::buying, leftToday,
        {{12239, 3}, {11042, 2}, {11043, 2}, {11002, 5}, {11004, 5}, {11008, 3}, {11010, 3}, {11050, 3},
         {12004, 5}, {12005, 5}, {12006, 2}, {10101, 5}, {10201, 1}, {10202, 1}, {10205, 1}, {10206, 1}, {12302, 5},
         {10401, 2}, {10402, 3}, {10403, 5}, {13336, 3}, {13337, 3}, {13338, 3}, {13317, 1}, {12411, 1}, {12417, 5}, {20034, 2}, {20035, 2}}},
    {treasures, "ShopKq1", {"珍宝商品", "Treasure Goods"}, {immortalStones, spiritStones}, Purchase::buying, leftToday,
        {{12236, 1, spiritStones, 80}, {12421, 1, immortalStones, 80}, {12412, 2, spiritStones, 90},
         {13454, 1, immortalStones, 70}, {12223, 1, spiritStones, 80}, {12305, 2, spiritStones, 90}, {13460, 1, immortalStones, 90},
         {12003, 3, spiritStones, 80}, {13227, 1, spiritStones, 70}, {20100, 1, immortalStones, 80}, {12237, 2, spiritStones, 90}}, 4},
    {seasonShop, "ShopKq1", {"限时兑换", "Limited Time Exchange"}, {bubbles}, Purchase::exchanging, {"，本次活动还可兑换数量{0}", ", {0} left"},
        {{13336, 5}, {13337, 5}, {13404, 3}, {12236, 2}, {13389, 1}, {13453, 1}}, 0, true},

    {coinShop, "ShopKq2", goods, {coins}, Purchase::buying, leftToday,
        {{11001, 5}, {11005, 5}, {11009, 2}, {11041, 3}, {12005, 5}, {12006, 2},                                   // medicine, and food for pets
         {31, 5}, {32, 5}, {33, 5}, {34, 5}, {35, 5}, {36, 5}, {37, 5}, {38, 5}, {10200, 5},                       // crops and talisman paper
         {12302, 5}, {10101, 3}, {10111, 3}, {10121, 1}, {10002, 5}, {12001, 3}, {12003, 3}, {12007, 3}, {12301, 1}, {20104, 3},
         {12414, 2}, {12415, 2}, {12416, 2}},                                                                      // meals for children
        0, false, 602, {"看看货", "See what he sells"}},
    {gangFood, "ShopKq3", goods, {contribution}, Purchase::buying, inStock,
        {{11201, 20}, {11203, 20}, {11101, 10}, {11204, 10}, {11103, 5}, {11205, 5}, {11104, 5}, {11202, 20}, {11206, 5}, {11102, 10}, {11105, 3}, {11106, 1}}, 0, true},
    {gangGoods, "ShopKq4", goods, {contribution}, Purchase::buying, inStock,
        {{10101, 10}, {10111, 10}, {12003, 5}, {12301, 5}, {12223, 2}, {12412, 2}, {12418, 1}}, 0, true},
    {experienceShop, "ShopKq5", goods, {experience}, Purchase::exchanging, {"，今日还可兑换数量{0}", ", {0} left today"},
        {{12302, 5}, {12301, 1}, {12001, 2}, {12005, 5}, {10101, 2}, {13402, 1}}, 0, false, 605, {"用经验换东西", "Pay with what you have lived through"}},
    {battleShop, "ShopKq6", goods, {battleContribution}, Purchase::exchanging, {"，本周还可兑换数量{0}", ", {0} left this week"},
        {{10111, 5}, {12223, 2}, {12412, 2}, {12413, 1}, {13227, 1}, {12420, 1}}, 0, true},
    {medalShop, "ShopMedals", {"勋章商店商品", "Medal Shop Items"}, {medals}, Purchase::buying, leftToday,
        {{20113, 3}, {12223, 1}, {12412, 1}, {13236, 2}, {13227, 1}}},
};

// clang-format on

const Shop& FindShop(int kind) {
    auto found = std::ranges::find(shops, kind, &Shop::kind);
    if (found == shops.end()) throw std::runtime_error("There is no shop " + std::to_string(kind));
    return *found;
}

Currency Taken(const Shop& shop, int told) {
    bool fits = shop.isForFarms() ? told >= int(coins) && told <= int(diamonds) : std::ranges::count(shop.takes, Currency(told)) > 0;
    return shop.takes.size() > 1 && fits ? Currency(told) : shop.takes.back();
}

Currency ToldLast(const Shop& shop) {
    Currency taken = shop.takes.back();
    return taken == experience || taken == battleContribution ? taken : medals;
}

namespace {
const Check goodsExist{[] {
    std::string fault;
    for (auto& shop : shops)
        for (auto& ware : shop.wares)
            if (!items.has(ware.item)) fault += shop.screen + " sells " + std::to_string(ware.item) + ", which is no item. ";
    return fault;
}};

struct FarmPrice { int item, price, currency; };
Table<FarmPrice> farmPrices{"Item", {"ItemId", "MoneyNumber", "Currency"}};

Good asGood(const Shop& shop, const Ware& ware) {
    if (shop.isForFarms()) return {ware.item, ware.item, ware.limit, Currency(farmPrices[ware.item].currency), farmPrices[ware.item].price};
    Currency currency = Taken(shop, int(ware.currency));
    if (shop.kind == gangFood) {
        auto food = std::ranges::find(gangFoods.all(), ware.item, &GangFood::item);
        return {food->id, ware.item, ware.limit, currency, food->price};
    }
    return {ware.item, ware.item, ware.limit, currency, std::max<i64>(1, PriceOf(ware.item, currency) * ware.percent / 100)};
}

int& sold(const Shop& shop, int item, Role& role) {
    if (shop.kind == gangGoods) return SoldToGang(role, item, std::ranges::find(shop.wares, item, &Ware::item)->limit);
    std::string what = shop.screen + " " + std::to_string(item);
    return shop.isWeekly ? role.get<Limits>().thisWeek(what) : role.get<Limits>().today(what);
}

std::vector<Good> onSale(const Shop& shop, Role& role) {
    std::vector<Good> all;
    if (shop.kind == seasonShop && !Balance(bubbles, role)) return all;        // it is there for whoever has any
    bool isCooked = shop.kind == gangFood;
    size_t count = isCooked ? size_t(KitchenGoods(role)) : shop.shown ? size_t(shop.shown) : shop.wares.size();
    size_t first = isCooked ? size_t(ServerMonday() / 7) * 5 : shop.shown ? size_t(ServerDay()) * count : 0;           // they change from week to week, or day to day
    for (size_t i = 0; i < count; ++i) {
        Good good = asGood(shop, shop.wares[(first + i) % shop.wares.size()]);
        if (!shop.isForFarms()) good.limit = std::max(0, good.limit - sold(shop, good.item, role));
        all.push_back(good);
    }
    return all;
}

constexpr int givesFrom = 20;                            // so that nobody plays ten roles for one

HomeBagInfoItem sell(const Shop& shop, int id, int count, i32 toFriend, Role& role) {
    auto all = onSale(shop, role);
    auto good = std::ranges::find(all, id, &Good::id);
    if (good == all.end() || count < 1 || count > 999) throw Refusal{{"没有这件商品", "This isn't sold here"}};
    if (int level = WhereItLives(role).level; shop.isForFarms() && level < good->limit)
        throw Refusal{Text{"需要家园等级{0}，你的家园{1}级", "That takes home level {0}, and yours is {1}"}(good->limit, level)};
    if (!shop.isForFarms() && count > good->limit) throw Refusal{{"没有那么多了", "There aren't that many left"}};
    if (shop.kind == treasures && !role.get<Memberships>().Holds(Tier::treasure)) throw Refusal{{"珍宝只卖给珍宝会员", "Treasures are sold to Treasure members only"}};
    if (toFriend && !FindFellow(u32(toFriend)) && !FindRole(u32(toFriend))) throw Refusal{{"没有这位好友", "You have no such friend"}};
    if (toFriend && role.level < givesFrom) throw Refusal{Text{"{0}级才能给好友买礼物", "You can buy presents for friends from level {0} on"}(givesFrom)};
    Pay(role, good->currency, count * good->price);
    if (!shop.isForFarms()) sold(shop, good->item, role) += count;
    if (!toFriend) return role.get<Bag>().Give(good->item, count, true);
    GivePresent(role, u32(toFriend), good->item, count, true);
    return {};
}

ShopList::Reply list(const ShopList::Request& asked, Role& role) {
    ShopList::Reply reply{asked.shop, {}, Balance(battleContribution, role)};
    for (auto& good : onSale(FindShop(asked.shop), role))
        reply.goods.push_back({good.id, good.item, u8(good.limit), u8(good.currency), i32(good.price)});
    return reply;
}

BuyGood::Reply buy(const BuyGood::Request& asked, Role& role) {
    auto& shop = FindShop(asked.shop);
    auto got = sell(shop, asked.good, asked.count, asked.friendId, role);
    auto has = [&](Currency currency) { return Balance(currency, role); };
    BuyGood::Reply reply{has(spiritStones), has(immortalStones), has(coins), asked.shop, has(ToldLast(shop)), {}};
    if (got.ItemID) reply.stacks.push_back({got.ItemUUID, got.ItemID, got.ItemNum, got.ItemLimitNum, 0, 0, 0});
    if (shop.kind == seasonShop) {                      // bubbles lie in the bag
        auto* left = role.get<Bag>().FindItemByUUID("10505");
        reply.stacks.push_back({"10505", 10505, left ? left->ItemNum : 0, left ? left->ItemLimitNum : 0, 0, 0, 0});
    }
    return reply;
}

GangGoodsList::Reply gangList(const GangGoodsList::Request&, Role& role) {
    GangGoodsList::Reply reply;
    for (auto& good : onSale(FindShop(gangGoods), role)) reply.goods.push_back({good.item, u16(good.limit), i32(good.price)});
    return reply;
}

BuyGangGood::Reply buyFromGang(const BuyGangGood::Request& asked, Role& role) {
    auto got = sell(FindShop(gangGoods), asked.item, asked.count, 0, role);
    return {asked.item, asked.count, Balance(contribution, role), {{got.ItemUUID, got.ItemNum, got.ItemLimitNum}}};
}

GangFoodList::Reply foodList(const GangFoodList::Request&, Role& role) {
    GangFoodList::Reply reply;
    for (auto& good : onSale(FindShop(gangFood), role)) reply.foods.push_back({i16(good.id), u8(good.limit)});
    return reply;
}

BuyGangFood::Reply buyFood(const BuyGangFood::Request& asked, Role& role) {
    auto got = sell(FindShop(gangFood), asked.food, asked.count, 0, role);
    return {i16(asked.food), asked.count, got.ItemID, got.ItemUUID, got.ItemNum, got.ItemLimitNum, u32(Balance(contribution, role))};
}
}

void shopkeepers(Feature& f) {
    for (auto& shop : shops)
        if (shop.keeper) f.offer(shop.keeper, shop.offer, shop.screen);
    f.practice<ShopList>(list);
    f.practice<BuyGood>(buy);
    f.practice<GangGoodsList>(gangList);
    f.practice<BuyGangGood>(buyFromGang);
    f.practice<GangFoodList>(foodList);
    f.practice<BuyGangFood>(buyFood);
}
