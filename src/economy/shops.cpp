// Shops that each sell for one currency: a row of `shops` is all there is to one.
#include "common/purchase.hpp"
#include "core/audio.hpp"
#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "practice/limits.hpp"

namespace {
struct Ware { int item, aDay; };                        // how many of it the practice world sells to each role
struct Shop {
    u8 kind;                                            // by which the server knows it
    std::string name;                                   // by which it is opened
    Currency currency;
    const Purchase::Wording& words;
    Text left;                                          // how many can still be bought
    int keeper;                                         // who offers it in town, and how
    Text offer;
    std::vector<Ware> wares;
};

// clang-format off
const Shop shops[] = {
    {5, "ShopKq2", Currency::coins, Purchase::buying, {"，今日还可购买数量{0}", ", Remaining daily limit {0}"}, 602, {"看看货", "See what he sells"},
        {{11001, 5}, {11005, 5}, {11009, 2}, {11041, 3}, {12005, 5}, {12006, 2},               // medicine, and food for pets
         {31, 5}, {32, 5}, {33, 5}, {34, 5}, {35, 5}, {36, 5}, {37, 5}, {38, 5}, {10200, 5},   // crops and talisman paper
         {12302, 5}, {10101, 3}, {10111, 3}, {10121, 1}, {10002, 5}, {12001, 3}, {12003, 3}, {12007, 3}, {12301, 1}, {20104, 3}}},
};
// clang-format on

const Shop& shop(int kind) {
    auto found = std::ranges::find(shops, kind, &Shop::kind);
    if (found == std::end(shops)) throw std::runtime_error("There is no shop " + std::to_string(kind));
    return *found;
}

struct ShopList {
    static constexpr int id = 1201;
    struct Request { u8 shop; };
    struct Good { i32 id, item; u8 left, currency; i32 price; };
    struct Reply {
        u8 shop;
        Rows<Good> goods;
        i32 points;                                     // of the Ice-Fire Battle, which only its own shop tells
        void wire(auto& io) {
            io(shop, goods);
            if (shop == 10) io(points);
        }
    };
};
using Good = ShopList::Good;
struct BuyGood {
    static constexpr int id = 1202;
    struct Request { i32 good, count; u8 shop; i32 friendId; };                // a friend gets it as a gift; 0: oneself
    struct Stack { std::string uuid; i32 item, free, limited; u8 type, currency; i32 price; };
    struct Reply { i32 spiritStones, immortalStones, coins; u8 shop; i32 last; Rows<Stack> stacks; };
};

struct Shelves { std::map<int, Rows<Good>> goods; };    // what the player knows to be sold, by shop

i64 priceNow(int shop, int good) {
    auto& goods = home<Shelves>().goods[shop];
    auto found = std::ranges::find(goods, good, &Good::id);
    return found == goods.end() ? -1 : found->price;
}

Routine buy(const Shop& shop, Good good) {
    Purchase purchase{items[good.item].name, shop.currency, good.price, good.left, [=, kind = shop.kind] { return priceNow(kind, good.id); }, shop.words};
    int count = co_await HowMany(purchase);
    co_await net().ask<BuyGood>({good.id, count, shop.kind, 0});
    purchase.Record(count);
    net().ask<ShopList>({shop.kind}, Wait::quiet);      // fewer are left
}

class ShopLayer : public GameBase {
public:
    explicit ShopLayer(const ShopList::Reply& list) {
        finishSound = "Sound/UI/Shop";
        auto& here = shop(list.shop);
        auto say = [&here](auto& good) {
            auto& item = items[good.item];
            Text left = good.left == Purchase::unlimited ? Text() : here.left(good.left);
            return Text{"{0}，{1}{2}，{3}", "{0}, {1}{2}, {3}"}(item.name, here.words.price(Money(here.currency, good.price)), left, item.about);
        };
        elements.List({"商品", "Goods"}, [&here]() -> auto& { return home<Shelves>().goods[here.kind]; }, &Good::id, say,
                      [&here](const Good& good) { return buy(here, good); });
        elements.Plain([&here] {
            i64 has = Balance(here.currency);
            return Text{"您当前拥有{0}{1}", "You currently possess {2}"}(NameOf(here.currency), has, Money(here.currency, has));
        });
    }
};

// A purchase is answered with three currencies by name and a last one: what this shop takes, where that is none of them, or medals.
Currency toldLast(const Shop& shop) {
    bool isOther = shop.currency == Currency::experience || shop.currency == Currency::battleContribution;
    return isOther ? shop.currency : Currency::medals;
}

void OnBuyHomeShopItem(const BuyGood::Reply& now) {
    SetBalance(Currency::spiritStones, now.spiritStones);
    SetBalance(Currency::immortalStones, now.immortalStones);
    SetBalance(Currency::coins, now.coins);
    std::vector<HomeBagInfoItem> stacks;
    for (auto& stack : now.stacks) stacks.push_back({stack.uuid, stack.item, stack.free, stack.limited});
    home<Bag>().SetBagItemNum(stacks);
    auto& where = shop(now.shop);
    SetBalance(toldLast(where), now.last);
    Msg(where.words.done, false);
    PlayAudio("Voice/Wine/goumaichenggong", {.voice = true});
}

// The practice world's shops

std::string bought(const Shop& shop, const Ware& ware) { return shop.name + " " + std::to_string(ware.item); }

ShopList::Reply goods(const ShopList::Request& asked, Role& role) {
    auto& here = shop(asked.shop);
    ShopList::Reply list{here.kind, {}, i32(Balance(Currency::battleContribution, role))};
    for (auto& ware : here.wares) {
        int left = std::max(0, ware.aDay - role.get<Limits>().today(bought(here, ware)));
        list.goods.push_back({ware.item, ware.item, u8(left), u8(here.currency), i32(PriceOf(ware.item, here.currency))});
    }
    return list;
}

BuyGood::Reply sold(const BuyGood::Request& asked, Role& role) {
    auto& here = shop(asked.shop);
    auto ware = std::ranges::find(here.wares, asked.good, &Ware::item);
    if (ware == here.wares.end() || asked.count < 1) throw Refusal{{"没有这件商品", "This isn't sold here"}};
    int& today = role.get<Limits>().today(bought(here, *ware));
    if (asked.count > ware->aDay - today) throw Refusal{{"今天卖完了", "That is more than is left for today"}};
    Pay(role, here.currency, asked.count * PriceOf(ware->item, here.currency));
    today += asked.count;
    auto got = role.get<Bag>().Give(ware->item, asked.count, true);
    auto has = [&](Currency currency) { return i32(Balance(currency, role)); };
    return {has(Currency::spiritStones), has(Currency::immortalStones), has(Currency::coins), here.kind, has(toldLast(here)),
            {{got.ItemUUID, got.ItemID, got.ItemNum, got.ItemLimitNum, 0, 0, 0}}};
}
}

void oneCurrencyShops(Feature& f) {
    f.screen<ShopLayer, ShopList>("Shop");
    for (auto& shop : shops) {
        f.door(shop.name, [&shop](auto&) { open("Shop", shop.kind); });
        f.offer(shop.keeper, shop.offer, shop.name);
    }
    f.on<ShopList>([](auto& list) {
        home<Shelves>().goods[list.shop] = list.goods;
        if (list.shop == 10) SetBalance(Currency::battleContribution, list.points);
    });
    f.on<BuyGood>(OnBuyHomeShopItem);
    f.practice<ShopList>(goods);
    f.practice<BuyGood>(sold);
}
