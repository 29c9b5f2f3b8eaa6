#pragma once
#include "data/table.hpp"
#include "economy/purse.hpp"
#include "net/message.hpp"

// What the trading house and those who trade there tell each other.
struct MarketRefresh {
    static constexpr int id = 2800;
    enum How { opening, paid, free };
    struct Request { i32 how; static constexpr Keys keys{"IsRefresh"}; };
    struct Reply { i16 limit; Ticks since; i32 stones; };                       // since when one waits for the next free one
};
struct OwnSales {
    static constexpr int id = 2801;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Sale { std::string uuid; i32 item; std::string since; i32 count, price; };
    struct Reply { Rows<Sale> sales; u8 limit, today; };
};
struct Consign {
    static constexpr int id = 2802;
    struct Request { i32 role; std::string stack; i32 item, count, price; static constexpr Keys keys{"UserId", "ItemUuid", "ItemId", "Num", "Price"}; };
    struct Reply { std::string sale, since, stack; i32 free, limited; };
};
struct TakeBack {
    static constexpr int id = 2803;
    struct Request { std::string sale; static constexpr Keys keys{"SellUUID"}; };
    struct Reply { std::string stack; i32 item, free, limited; u8 today; };
};
struct BuyListing {
    static constexpr int id = 2804;
    struct Request { std::string listing; i32 count; static constexpr Keys keys{"SellUUId", "BuyNum"}; };
    struct Reply { std::string stack; i32 item, free, limited, coins; };
};
struct RaiseLimit {
    static constexpr int id = 2805;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { i16 limit; i32 stones; };
};
struct Listings {
    static constexpr int id = 2806;
    enum Kind { props, drugs, foods };
    struct Request { u8 kind; };
    struct Listing {
        std::string uuid;
        i32 item;
        u16 count;
        i32 price;
        u8 told;                                        // here 1 is food, and 2 are drugs
        Kind kind() const { return told == 1 ? foods : told == 2 ? drugs : props; }
    };
    struct Reply { Rows<Listing> listings; };
};

constexpr auto refreshRest = std::chrono::minutes(20);
constexpr auto saleLasts = std::chrono::days(3);
constexpr int refreshCost = 50, limitCost = 50, highestLimit = 20, lowestPrice = 100;       // the first two in immortal stones

struct PriceLimit { int item, highest; };
inline Table<PriceLimit> priceLimits{"Item", {"ItemId", "PriceLimit"}};
inline int HighestPrice(int item) { return priceLimits[item].highest; }        // 0: it isn't traded there
