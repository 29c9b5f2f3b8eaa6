#pragma once
#include "core/text.hpp"
#include "net/wire.hpp"

#include <functional>

struct Role;

// All that something can cost. The first four have the server's own numbers.
enum class Currency : u8 { coins = 1, immortalStones, spiritStones, diamonds, gold, contribution, battleContribution, medals, merit, experience, bubbles };

constexpr int bubbleItem = 10505;                       // bubbles lie in the bag, as experience belongs to the role

// What a role can pay with. Both the player's and the practice world's.
struct Purse {
    i64 HomeCoin = 0;                                   // immortal coins
    i64 Xianshi = 0, Lingshi = 0;                       // immortal stones, spirit stones
    i64 Gold = 0, BankGold = 0, Ingot = 0, Diamond = 0;
    i64 BangGong = 0, BangZhanScore = 0;                // contribution to the gang, and to its Ice-Fire Battle
    i64 AdventureMedal = 0, Merits = 0;

    i64& operator[](Currency currency);                 // of those that lie in it
    static constexpr i64 most = std::numeric_limits<i32>::max();        // of each: more can't be told
    static Purse first(const Role& role);               // what everybody begins with in the practice world
};

Text NameOf(Currency currency);                         // "仙币", "Immortal Coins"
Text Money(Currency currency, i64 amount);              // "300仙币", "300 Immortal Coins"
Text InShort(i64 amount);                               // 15000 is "1.5万", "15k"

i64 Balance(Currency currency);                         // what the player has
void SetBalance(Currency currency, i64 now);            // as a reply tells it
// For an answer that tells what was won or paid, but not what the player has then:
//     ask<M>({…}, [book = Booking()](auto& now) { book(Currency::coins, now.coins); })
// Nothing is added or taken off that the answer to a later question, or the server by itself, has told meanwhile.
std::function<void(Currency, i64 change)> Booking();
std::function<void()> Paying(Currency currency, i64 price);            // the same where the price is known before: [paid = Paying(currency, price)](auto&) { paid(); }
Text TooLittle(Currency currency, i64 wanted);          // empty if the player can pay it

// The practice world's half
i32 Balance(Currency currency, const Role& role);       // as messages tell it
i32 Pay(Role& role, Currency currency, i64 amount);     // gives what is left; refused where there is too little. common/gain.hpp: what it earns
i64 PriceOf(int item, Currency currency);               // what everybody asks for a thing
void TellStones(const Role& role);                      // how many immortal stones it has now, silently

// What the server tells of it by itself; −1: as it was.
struct SetResource {
    static constexpr int id = 5001;
    struct Reply { i32 diamond, ingot; i64 bank, gold; };
};
