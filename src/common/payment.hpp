#pragma once
#include "data/table.hpp"
#include "items/bag.hpp"
#include "net/wire.hpp"
#include "world/states.hpp"

// A row of the table CurrencyReward, as the practice world pays it and the player hears it.
struct Amount {                                         // as it stands, or for each level of the role
    int value, isByLevel;
    i64 at(int level) const { return i64(value) * (isByLevel ? level : 1); }
};
inline int ExpTimes(const States& states) { return states.left(States::doubled) ? 2 : 1; }
struct Payment {
    int id, exp, expType, petExp, petExpType, training, trainingType, coins, coinsType, pet, mount;
    int item1, count1, item2, count2, item3, count3;
    struct Things { int item, count; };
    std::array<Things, 3> things() const { return {{{item1, count1}, {item2, count2}, {item3, count3}}}; }
};
inline Table<Payment> payments{"CurrencyReward",
    {"RewardID", "PlayerExp", "PlayerExpType", "PetExp", "PetExpType", "ResearchExp", "ResearchExpType", "Money", "MoneyType", "PetID",
        "MountID", "RewardItemIDOne", "ItemOneNumber", "RewardItemIDTwo", "ItemTwoNumber", "RewardItemIDThree", "ItemThreeNumber"}};

// What the role has now. The row of the table tells what was paid, the flags which of its things were.
struct CurrencyReward {
    static constexpr int id = 1233;
    static constexpr i16 unnamed = -1;                  // a payment of which others tell
    struct Reply {
        i16 payment;                                    // 0: nothing more today
        i32 exp, level;
        std::string pet;
        i32 petExp, petLevel, training, trainingExp, trainingLevel, coins;
        bool isBagFull;
        std::array<bool, 3> things;
        bool isSurprised;
        i32 surprise;
        Rows<HomeBagInfoItem> stacks;
        void wire(auto& io) {
            io(payment, exp, level, pet, petExp, petLevel, training, trainingExp, trainingLevel, coins, isBagFull);
            io(things[0], things[1], things[2], isSurprised, surprise, stacks);
        }
    };
};
