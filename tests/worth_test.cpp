// What tables and words promise, held against the rules.
#include "client.hpp"
#include "economy/shops.hpp"
#include "growth/crafts.hpp"
#include "growth/war_spirits.hpp"
#include "items/workshop.hpp"
#include "player.hpp"

#include <gtest/gtest.h>

TEST(Worth, EverySuitOfWarSpiritsCanBeWorn) {
    Client client;
    for (auto& suit : warSpiritSuits.all()) {
        WarSpirits his{.WarSpiritCapacityMAX = WarSpirits::mostCommand};
        for (auto* each : {&suit.spirit1, &suit.spirit2, &suit.spirit3, &suit.spirit4, &suit.spirit5, &suit.spirit6}) {
            if (*each == "0") continue;
            auto& spirit = his.all.emplace_back(NewSpirit(wholeNumber(*each).value_or(0)));
            spirit.uuid = *each;
            if (his.CanEquip(spirit)) his.Equip(*each, true);
        }
        EXPECT_TRUE(his.IsActive(suit.id)) << suit.name.en;
    }
}

TEST(Worth, AHigherCraftMakesAllThatALowerOneDoes) {
    Client client;
    for (auto& craft : craftLevels.all()) {
        if (craft.isLast || !craft.level) continue;
        auto& next = craftLevels[craft.id + 1].makes;
        for (int product : craft.makes) EXPECT_TRUE(std::ranges::count(next, product)) << craft.id << " " << product;
    }
}

TEST(Worth, WhatCantBeDoneIsSaidInPlaceOfTheQuestion) {
    struct Case { const char *what, *role, *step, *said; int sword = 101; };
    const Case cases[] = {
        {"the highest piece", "level 80, coins 900000, 10101 99", "锻造", "揽星剑已经不能再锻造了\n", 106},
        {"a level that is missing", "level 15, coins 900000, 10101 99", "锻造", "山行剑需要20级才能穿戴\n"},
        {"material", "level 50, coins 900000", "精炼", "还差1个装备之魂\n"},
        {"money", "level 50, 10121 9", "开光", "仙币不足2000，当前仙币0\n"},
    };
    for (auto& [what, role, step, said, sword] : cases) {
        Client client{{.language = GamePrefs::System::chinese}};
        client.heard(std::string("# role: ") + role + "\nopen Guest\nwait 0.5");
        home<Gear>().worn[ownGear].front().id = sword;
        client.heard(std::string("open Equipment\nkey Up\nfind ") + step + "\nkey Up\nkey PageDown");
        EXPECT_EQ(client.heard("key Up\nwait 0.2"), said) << what;
    }
}

TEST(Worth, AFarmsPriceIsInTheServersCurrency) {
    Client client;
    struct { ShopKind shop; int told; Currency taken; } const table[] = {
        {seeds, 3, Currency::spiritStones}, {potions, 4, Currency::diamonds}, {seeds, 99, Currency::immortalStones},
        {treasures, 2, Currency::immortalStones}, {treasures, 1, Currency::spiritStones}, {coinShop, 2, Currency::coins},
    };
    for (auto& [shop, told, taken] : table) EXPECT_EQ(Taken(FindShop(shop), told), taken) << shop << " " << told;
}
