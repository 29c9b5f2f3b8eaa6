// What tables and words promise, held against the rules.
#include "battle/arena.hpp"
#include "battle/rules.hpp"
#include "client.hpp"
#include "common/messages.hpp"
#include "economy/shops.hpp"
#include "growth/crafts.hpp"
#include "growth/skills.hpp"
#include "growth/war_spirits.hpp"
#include "items/gear.hpp"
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

TEST(Worth, WhatCantBeDoneTheServerSays) {
    struct Case { const char *what, *role, *step, *said; };
    const Case cases[] = {
        {"a level that is missing", "level 15, coins 900000, 10101 99", "锻造", "山行剑需要20级才能穿戴\n"},
        {"material", "level 50, coins 900000", "精炼", "还差1个装备之魂，药商有卖\n"},
        {"money", "level 50, 10121 9", "开光", "仙币不足2000，当前仙币0\n"},
    };
    for (auto& [what, role, step, said] : cases) {
        Client client{{.language = GamePrefs::System::chinese}};
        client.heard(std::string("# role: ") + role + "\nopen Guest\nwait 0.5");
        home().BankPwd = "known";
        client.heard(std::string("open Equipment\nkey Up\nfind ") + step + "\nkey Up\nkey PageDown\nkey Up\nwait 0.2\nkey Right");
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

TEST(Worth, EachFigureOfASheetDoesWhatItSays) {
    Attributes one{}, other{};
    one.Dexterity = 1000;
    auto blow = [&](bool arePlayers = false) { return BlowOf(one, other, 100, 1, arePlayers); };
    float before = blow();
    struct { const char* what; i32 Attributes::*basic; i16 Attributes::*special; float more; } const table[] = {
        {"attack: 1% for each 10", &Attributes::Attack, nullptr, 0.1f}, {"metal strength: 2% for each 10", nullptr, &Attributes::JinStrengthen, 0.2f},
        {"wood strength is for wood", nullptr, &Attributes::MuStrengthen, 0}, {"boldness is for players", nullptr, &Attributes::QiPo, 0},
    };
    for (auto& [what, basic, special, more] : table) {
        one = other = {};
        one.Dexterity = 1000;
        if (basic) one.*basic = 100;
        else one.*special = 100;
        EXPECT_NEAR(blow() / before, 1 + more, 0.001) << what;
    }
    EXPECT_GT(blow(true), blow());
    one = {}, one.Dexterity = 1000, other.Defense = 10;
    EXPECT_NEAR(blow() / before, 0.99, 0.001);
}

TEST(Worth, FightsAreNeitherWalksNorWalls) {
    Client client;
    client.heard("# role: level 40\nopen Guest\nwait 0.5");
    auto& role = practice().roles.at(home().RoleId);
    auto forge = [&role] {                              // and learn, as one has after two months
        for (auto& piece : role.get<Gear>().worn[ownGear]) piece.values = equipKinds[piece.id += 4].values(), piece.refineLv = 3;
        for (auto& force : role.get<Skills>().InnerList) force.id += 38;
    };
    struct { const char* what; Opponents opponents; int fewest, most, rounds; bool hasForged = false; } const table[] = {          // won by plain strikes, in percent; rounds that it lasts at least
        {"an errand", {0, {4, 7}}, 100, 100, 2}, {"an adventure", {0, {8, 9, 10}, 100, anAdventure}, 55, 95, 4}, {"the world boss", {0, {13}, 100, aBeast}, 0, 0, 4},
        {"an adventure in good gear", {0, {9, 8}, 100, anAdventure}, 70, 97, 5, true},
    };
    for (auto& [what, opponents, fewest, most, rounds, hasForged] : table) {
        if (hasForged && role.get<Gear>().worn[ownGear][0].refineLv == 0) forge();
        constexpr int tries = 40;
        int won = 0, lasted = 0;
        for (int i = 0; i < tries; ++i) {
            Arena arena(role, std::to_string(i), opponents);
            for (; !arena.winner; ++lasted) {
                auto pack = arena.start();
                auto foe = std::ranges::find_if(pack.roleList, [](auto& each) { return each.role.posId >> 4 == 2; });
                arena.play({1, "8001", foe->role.posId}, {1, "120000", foe->role.posId});          // who can't do that strikes plainly
            }
            won += arena.winner == 1;
        }
        EXPECT_GE(won * 100 / tries, fewest) << what;
        EXPECT_LE(won * 100 / tries, most) << what;
        EXPECT_GE(lasted / tries, rounds) << what;
    }
}

TEST(Worth, APressInTheTickOfTheAnswerBuysNothingMore) {
    Client client;
    client.heard("open Guest\nwait 0.5");
    int pressed = 0;
    screens().add(std::make_unique<ElementsLayer>([&](auto& elements) {
        elements.Button({"领取", "Claim"}, [&] {
            ++pressed;
            net().ask<HidePlayers>({0, 6}, [](auto&) {});
        });
    }));
    client.heard("key Up\nkey Up");
    EXPECT_EQ(pressed, 1);
    client.heard("key Up");
    EXPECT_EQ(pressed, 2);
}

TEST(Worth, WhatCantBeUsedIsntTaken) {
    constexpr int soulStone = 10002, homingCharm = 10403, lock = 13389, salve = 11001;
    for (int item : {soulStone, homingCharm, lock, salve}) {
        Client client;
        client.heard("# role: level 60, " + std::to_string(item) + " 2\nopen Guest\nwait 0.5");
        auto& role = practice().roles.at(home().RoleId);
        role.map = 201;                                 // out of the ghost realm one has to walk
        net().ask<UseItem>({std::to_string(item), 1, 0}, [](auto&) {});
        EXPECT_NE(client.heard("wait 0.3"), "") << item;
        EXPECT_EQ(role.get<Bag>().GetBagItemNum(item), 2) << item;
    }
}

TEST(Worth, NothingIsWorthMoreShutThanOpen) {
    constexpr int many = 400;
    for (int item : {12201, 12223, 12420, 12421, 13201, 13317}) {
        Client client;
        client.heard("# role: level 60, " + std::to_string(item) + " " + std::to_string(many) + "\nopen Guest\nwait 0.5");
        auto& role = practice().roles.at(home().RoleId);
        net().ask<UseItem>({std::to_string(item), many, 0}, [](auto&) {});
        client.heard("wait 0.5");
        i64 held = Balance(Currency::coins, role);
        for (auto& stack : role.get<Bag>().BagItemList) held += PriceOf(stack.ItemID, Currency::coins) * stack.all();
        EXPECT_GE(held, many * PriceOf(item, Currency::coins) * 9 / 10) << items[item].name.en;
    }
}
