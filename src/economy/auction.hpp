#pragma once
#include "economy/purse.hpp"

#include <algorithm>

// Lots are bid for in immortal stones. A bid names how many steps it lies above the base.
struct AuctionLots {
    static constexpr int id = 3400;
    struct Request {};
    struct Lot {
        std::string uuid;
        u8 type;
        u16 item;
        u32 base;
        u16 steps;                                      // of the highest bid
        std::string since;
        bool isBidding;                                 // that bid is the player's
        u32 ceiling;                                    // up to which the server goes on bidding for the player; 0: it doesn't

        i64 step() const { return std::max(1u, base / 20); }
        i64 price(i64 steps) const { return base + steps * step(); }
    };
    struct Reply { Run<Lot> lots; };
};
struct BidAnswer { std::string lot; u16 steps; i32 stones; bool isBidding; u32 ceiling; };
struct Bid {
    static constexpr int id = 3401;
    struct Request { std::string lot; u16 steps; };
    using Reply = BidAnswer;
};
struct AutoBid {                                        // steps: the highest that the server may bid
    static constexpr int id = 3402;
    struct Request { std::string lot; u16 steps; };
    using Reply = BidAnswer;
};
