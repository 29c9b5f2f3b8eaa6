#include "client.hpp"
#include "common/map_messages.hpp"
#include "data/check.hpp"
#include "game/feature.hpp"

#include <gtest/gtest.h>

TEST(Features, WhatARoutineRefusesIsHeardAndEndsWhoeverAsked) {
    Client client;
    auto price = [](int coins) -> RoutineFor<int> {
        co_await nextTick();
        if (coins < 3) co_await Refuse({"仙币不足", "Not enough coins"});
        co_return 3;
    };
    int paid = 0;
    auto buy = [&](int coins) -> Routine { paid += co_await price(coins); };
    client.game.routines.start(buy(2));
    client.game.routines.start(buy(5));
    EXPECT_EQ(client.heard("wait 0.1"), "Not enough coins\n");
    EXPECT_EQ(paid, 3);
}

TEST(Features, ARoutineCanEndAllOfItsOwnerAndBeginAnew) {
    for (bool isAttempted : {false, true}) {
        Client client;
        std::string done;
        Routines map;
        auto note = [&](char what) -> Routine {
            co_await nextTick();
            done += what;
        };
        auto leave = [&]() -> Routine {
            co_await nextTick();
            map.clear();
            map.start(note('c'));
            co_await note('x');
            done += 'y';
        };
        map.start(note('a'));
        map.start(isAttempted ? [](Until attempted) -> Routine { co_await attempted; }(attempt(leave())) : leave());
        map.start(note('b'));
        for (int i = 0; i < 5; ++i) client.game.Update(), map.tick();
        EXPECT_EQ(done, "ac");
    }
}

TEST(Features, FindWhatTheyPromiseInTheTables) {
    Client client;
    for (auto& check : Check::every) EXPECT_EQ(check(), "");
}

TEST(Features, TwoOfOneNameAreNoticed) {
    Client client;
    Feature f;
    EXPECT_THROW(f.door("Bag", [](auto&) {}), std::logic_error);
    EXPECT_THROW(f.practice<EnterWorldMap>([](auto&, Role&) { return EnterWorldMap::Reply{}; }), std::logic_error);
}
