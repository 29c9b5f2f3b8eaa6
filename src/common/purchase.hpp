#pragma once
#include "core/routine.hpp"
#include "economy/purse.hpp"

// What somebody is about to buy, and in which words. A shop, a stall or a guild says what it sells, then a purchase is straight lines:
//     Purchase purchase{items[good.item].name, Currency::coins, good.price, good.limit, [=] { return priceNow(good.id); }};
//     int count = co_await HowMany(purchase);
//     co_await net().ask<BuyGood>({good.id, count});
//     purchase.Record(count);
struct Purchase {
    struct Wording {                                    // {0} is what it costs, {1} how many, {2} the thing
        Text question, record;
        bool isExchange = false;
        int done = 739;                                 // of the table Language
        Text none = {};                                 // said to numbers below 1, if not the usual
    };
    static const Wording buying, exchanging;

    Text thing;
    Currency currency;
    i64 price;                                          // of one, as the player has heard it
    int most = 0;                                       // that is offered where one types how many; 0: nothing is
    std::function<i64()> priceNow = {};                 // −1: it is no longer sold
    const Wording& words = buying;

    Text question(int count) const;
    void Record(int count) const;                       // in the system's chat, once the server has agreed
};

// Asks how many, checks the purse, asks whether that is really wanted, then for the bank password. What follows is only reached when
// the player agreed and can still pay the price that was named.
RoutineFor<int> HowMany(Purchase purchase);

// The same in two steps, where something else is asked between them.
RoutineFor<int> Quantity(Purchase purchase);
Routine Agree(Purchase purchase, int count, Text question);
