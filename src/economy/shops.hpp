#pragma once
#include "common/purchase.hpp"
#include "data/table.hpp"
#include "net/message.hpp"

class ScreenElement;
struct Role;

// A good as the player meets it.
struct Good {
    static constexpr int unlimited = std::numeric_limits<int>::max();

    i32 id, item;                                       // by which it is bought · what one gets
    int limit;                                          // how many can still be bought; for the farm, the home's level
    Currency currency;
    i64 price;
    int sort = 0;                                       // on which shelf of the main shop it lies
};

enum ShopKind { seeds = 1, potions, immortalStoneShop, spiritStoneShop, coinShop, medalShop, seasonShop, experienceShop, treasures, battleShop,
    gangFood = 101, gangGoods };                        // these have messages of their own

// A shop is a row in shops.cpp.
struct Shop {
    int kind;                                           // by which the server knows it
    std::string screen;                                 // by which it is opened; several can share one. None: it is a page of another one, see AddShop
    Text name;                                          // of its list of goods
    std::vector<Currency> takes;                        // where there are several, each good says which; for the farm it may be another
    const Purchase::Wording& words;
    Text limit;                                         // what a good's limit says
    enum Most { none, left, affordable } most = none;    // that is offered where one types how many: affordable ones of what is left
    int shown = 0;                                      // how many of them lie there today; 0: all
    bool isWeekly = false;                              // what is sold out comes back on Mondays, not at midnight
    struct Keeper { int npc; Text words; int level = 1; };
    std::vector<Keeper> keepers = {};                   // who offers it on the maps, in which words, and from which level on

    bool isForFarms() const { return kind == seeds || kind == potions; }       // what it sells is limited by the home's level alone
};
extern const std::vector<Shop> shops;
const Shop& FindShop(int kind);
void AddShop(ScreenElement& to, int kind);              // its goods
Currency Taken(const Shop& shop, int told);             // for a good of which the server tells this currency

struct ShopList {
    static constexpr int id = 1201;
    struct Request { u8 shop; };
    struct Sold { i32 id, item; u8 limit, currency; i32 price; };
    struct Reply {
        u8 shop;
        Rows<Sold> goods;
        i32 points;                                     // of the Ice-Fire Battle, which only its own shop tells
        void wire(auto& io) {
            io(shop, goods);
            if (shop == battleShop) io(points);
        }
    };
};
struct BuyGood {
    static constexpr int id = 1202;
    struct Request { i32 good, count; u8 shop; i32 friendId; };                // a friend gets it as a gift; 0: oneself
    struct Stack { std::string uuid; i32 item, free, limited; u8 type, currency; i32 price; };
    struct Reply { i32 spiritStones, immortalStones, coins; u8 shop; i32 last; Rows<Stack> stacks; };
};
Currency ToldLast(const Shop& shop);                    // the purchase's answer names three currencies, and this one without its name

struct GangGoodsList {
    static constexpr int id = 2934;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Sold { i32 item; u16 left; i32 price; };
    struct Reply { Rows<Sold> goods; };
};
struct BuyGangGood {
    static constexpr int id = 2935;
    struct Request { i32 item, count; static constexpr Keys keys{"ItemId", "ItemNum"}; };
    struct Stack { std::string uuid; i32 free, limited; };
    struct Reply { i32 item, count, contribution; Rows<Stack> stacks; };
};
struct GangFoodList {
    static constexpr int id = 2946;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Sold { i16 food; u8 left; };
    struct Reply { Rows<Sold> foods; };
};
struct BuyGangFood {
    static constexpr int id = 2947;
    struct Request { u16 food; u8 count; static constexpr Keys keys{"MedicineId", "Num"}; };
    struct Reply { i16 food; u8 count; i32 item; std::string uuid; i32 free, limited; u32 contribution; };
};
struct GangFood { int id, price, item; };
inline Table<GangFood> gangFoods{"GuildFood", {"ID", "GuildMoney", "ItemID"}};
