// All shops, a row each. What the practice world sells in them stands in the table Ware; its prices follow from what things are worth.
#include "economy/shops.hpp"

#include "core/date.hpp"
#include "data/tables.hpp"
#include "economy/membership.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "home/homestead.hpp"
#include "items/bag.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"
#include "social/friends.hpp"

using enum Currency;
namespace {
const Text goods{"商品", "Goods"};
const Text leftToday{"，今日还可购买数量{0}", ", {0} left today"}, inStock{"，库存{0}", ", {0} in stock"}, forHomes{"，购买需要家园等级{0}", ", from home level {0} on"};

const Purchase::Wording forFarms{.question = {"购买{1}个{2}需要消耗{0}，是否确定购买？", "Buy {1} {2}{s} for {0}?"},
    .record = {"花费了{0}，购买{1}个{2}", "You bought {1} {2}{s} for {0}"}, .none = {"请输入大于0的数值", "Enter a number above 0"}};
// The main shop asks whether one really wants it.
const Purchase::Wording buying{{"购买{1}个{2}需要{0}，您真的确定要购买吗？", "Buy {1} {2}{s} for {0}?"}, {"花费了{0}购买{1}个{2}", "You bought {1} {2}{s} for {0}"}};
const Purchase::Wording exchanging{{"兑换{1}个{2}需要{0}，您真的确定要兑换吗？", "Exchange {0} for {1} {2}{s}?"}, {"花费了{0}兑换{1}个{2}", "You exchanged {0} for {1} {2}{s}"}, true};
}

// clang-format off
const std::vector<Shop> shops = {
    {.kind = seeds, .screen = "ShopKq", .name = {"种子购买", "Seeds"}, .takes = {coins, immortalStones}, .words = forFarms, .limit = forHomes},
    {.kind = potions, .screen = "ShopKq", .name = {"药水购买", "Potions"}, .takes = {coins, immortalStones}, .words = forFarms, .limit = forHomes},

    {.kind = immortalStoneShop, .screen = "ShopKq1", .name = {"仙石商店", "Immortal Stone Shop"}, .takes = {immortalStones}, .words = buying, .limit = leftToday, .most = Shop::left},
    {.kind = spiritStoneShop, .screen = "ShopKq1", .name = {"灵石商店", "Spirit Stone Shop"}, .takes = {spiritStones}, .words = buying, .limit = leftToday, .most = Shop::left},
    {.kind = treasures, .screen = "ShopKq1", .name = {"珍宝商品", "Treasure Goods"}, .takes = {immortalStones, spiritStones}, .words = buying, .limit = leftToday, .most = Shop::left, .shown = 4},
    {.kind = seasonShop, .screen = "ShopKq1", .name = {"限时兑换", "Limited Time Exchange"}, .takes = {bubbles}, .words = exchanging,
        .limit = {"，本次活动还可兑换数量{0}", ", {0} left"}, .most = Shop::left, .isWeekly = true},

    {.kind = coinShop, .screen = "ShopKq2", .name = goods, .takes = {coins}, .words = Purchase::buying, .limit = leftToday,
        .keepers = {{602, {"看看货", "See what he sells"}}, {groom, {"买牲口要的东西", "Buy what animals need"}, 12}}},
    {.kind = gangFood, .screen = "ShopKq3", .name = goods, .takes = {contribution}, .words = Purchase::buying, .limit = inStock, .most = Shop::affordable, .isWeekly = true},
    {.kind = gangGoods, .screen = "ShopKq4", .name = goods, .takes = {contribution}, .words = Purchase::buying, .limit = inStock, .most = Shop::affordable, .isWeekly = true},
    {.kind = experienceShop, .screen = "ShopKq5", .name = goods, .takes = {experience}, .words = Purchase::exchanging,
        .limit = {"，今日还可兑换数量{0}", ", {0} left today"}, .most = Shop::left, .keepers = {{peddler, {"用经验换东西", "Trade experience for things"}}}},
    {.kind = battleShop, .screen = "ShopKq6", .name = goods, .takes = {battleContribution}, .words = Purchase::exchanging,
        .limit = {"，本周还可兑换数量{0}", ", {0} left this week"}, .isWeekly = true},
    {.kind = medalShop, .screen = "", .name = {"勋章商店商品", "Medal Shop Items"}, .takes = {medals}, .words = Purchase::buying, .limit = leftToday, .most = Shop::affordable},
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
struct Ware { int id, shop, item, limit, currency, percent; };          // the table tells what each column is for
Table<Ware> wares{"Ware", {"ID", "Shop", "Item", "Limit", "Currency", "Percent"}};

std::vector<Ware> waresOf(const Shop& shop) {
    std::vector<Ware> all;
    std::ranges::copy_if(wares.all(), std::back_inserter(all), [&](auto& ware) { return ware.shop == shop.kind; });
    return all;
}

struct FarmPrice { int item, price, currency; };
Table<FarmPrice> farmPrices{"Item", {"ItemId", "MoneyNumber", "Currency"}};

Good asGood(const Shop& shop, const Ware& ware) {
    if (shop.isForFarms()) return {ware.item, ware.item, ware.limit, Currency(farmPrices[ware.item].currency), farmPrices[ware.item].price};
    Currency currency = Taken(shop, ware.currency);
    if (shop.kind == gangFood) {
        auto food = std::ranges::find(gangFoods.all(), ware.item, &GangFood::item);
        return {food->id, ware.item, ware.limit, currency, food->price};
    }
    return {ware.item, ware.item, ware.limit, currency, std::max<i64>(1, PriceOf(ware.item, currency) * (ware.percent ? ware.percent : 100) / 100)};
}

int& sold(const Shop& shop, int item, Role& role) {
    if (shop.kind == gangGoods) return SoldToGang(role, item, std::ranges::find_if(wares.all(), [item](auto& ware) { return ware.shop == gangGoods && ware.item == item; })->limit);
    std::string what = "shop " + std::to_string(shop.kind) + " " + std::to_string(item);
    return shop.isWeekly ? role.get<Limits>().thisWeek(what) : role.get<Limits>().today(what);
}

std::vector<Good> onSale(const Shop& shop, Role& role) {
    std::vector<Good> all;
    if (shop.kind == seasonShop && !Balance(bubbles, role)) return all;        // it is there for whoever has any
    auto lying = waresOf(shop);
    bool isCooked = shop.kind == gangFood;
    size_t count = isCooked ? size_t(KitchenGoods(role)) : shop.shown ? size_t(shop.shown) : lying.size();
    size_t first = isCooked ? size_t(ServerMonday() / 7) * 5 : shop.shown ? size_t(ServerDay()) * count : 0;           // they change from week to week, or day to day
    for (size_t i = 0; i < count; ++i) {
        Good good = asGood(shop, lying[(first + i) % lying.size()]);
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
        std::string uuid = std::to_string(bubbleItem);
        auto* left = role.get<Bag>().FindItemByUUID(uuid);
        reply.stacks.push_back({uuid, bubbleItem, left ? left->ItemNum : 0, left ? left->ItemLimitNum : 0, 0, 0, 0});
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
        for (auto& keeper : shop.keepers) f.offer(keeper.npc, keeper.words, shop.screen, keeper.level);
    f.practice<ShopList>(list);
    f.practice<BuyGood>(buy);
    f.practice<GangGoodsList>(gangList);
    f.practice<BuyGangGood>(buyFromGang);
    f.practice<GangFoodList>(foodList);
    f.practice<BuyGangFood>(buyFood);
}
