#include "client.hpp"
#include "common/gain.hpp"
#include "common/strength.hpp"
#include "companions/pets.hpp"
#include "economy/purse.hpp"
#include "growth/talents.hpp"
#include "items/companion_gear.hpp"
#include "items/workshop.hpp"
#include "player.hpp"

#include <gtest/gtest.h>

namespace {
struct Recasting {                                         // as the server tells a result
    static constexpr int id = 2303;
    struct Reply { i32 coins; Rows<StackLeft, u8> left; i32 equip; SevenValues values; i16 talent; };
};

struct WorkshopTest : testing::Test {                   // somebody in the world
    Client client{{.language = GamePrefs::System::chinese}};
    Role& role = entering();

    Role& entering() {
        client.heard("# role: level 50, coins 900000, 10111 9, 10121 9, 10205 1\nclock 2030-03-01T12:30+08:00\nopen Guest\nwait 0.5");
        return practice().roles.at(home().RoleId);
    }
    std::string last(const std::string& lines) {
        auto all = split(client.heard(lines), "\n");
        return all.size() < 2 ? "" : all[all.size() - 2];
    }
    EquipmentInfo& worn(int slot) { return *home<Gear>().FindEquipByType(ownGear, slot); }
};
constexpr int sword = 105, collar = 2103, attackStone = 10002, manaStone = 10004, sealStone = 10014;
}

TEST_F(WorkshopTest, RefiningIsTheSameForAll) {
    struct Level { float bonus; int chance, sureAfter; i64 souls, petsSouls, coins, partnersCoins; };
    const Level levels[] = {                            // of a sword that takes 2 souls for each level, and a collar that takes 1
        {0, 90, 1, 2, 1, 5'000, 95'000}, {2.5, 80, 1, 4, 1, 10'000, 190'000}, {7.5, 70, 1, 6, 2, 15'000, 285'000}, {15, 60, 2, 8, 2, 20'000, 380'000},
        {25, 50, 2, 10, 3, 25'000, 475'000}, {37.5, 40, 2, 12, 4, 30'000, 570'000}, {52.5, 30, 3, 14, 4, 35'000, 665'000},
        {70, 20, 5, 16, 5, 40'000, 760'000}, {90, 10, 10, 18, 6, 45'000, 855'000}, {112.5, 6, 17, 20, 6, 50'000, 950'000},
        {137.5, 4, 25, 22, 7, 55'000, 1'045'000}, {165, 2, 50, 24, 8, 60'000, 1'140'000}, {195, 0, 0, 26, 8, 65'000, 1'235'000},
    };
    for (u8 level = 0; level <= REFINE_LEVEL_MAX; ++level) {
        SCOPED_TRACE(int(level));
        auto& is = levels[level];
        EXPECT_EQ(RefineBonus(level), is.bonus);
        EXPECT_EQ(RefineShare(1000, level), int(1000 * is.bonus / 100));
        EXPECT_EQ(RefineChance(level), is.chance);
        EXPECT_EQ(SureAfter(level), is.sureAfter);
        EXPECT_EQ(RefineCost({.id = sword, .refineLv = level}).count, is.souls);
        EXPECT_EQ(RefineCost({.id = collar, .refineLv = level}).count, is.petsSouls);
        EXPECT_EQ(RefineCost({.id = sword, .refineLv = level}).coins, is.coins);
        EXPECT_EQ(InCoins(RefineCost({.id = sword, .refineLv = level})).coins, is.partnersCoins);
    }
}

TEST_F(WorkshopTest, AConvertedStoneCostsALevel) {
    using Stones = std::vector<SengokuInfo>;
    struct Case { Stones before; int from, to; Stones after; int level; };
    const Case cases[] = {
        {{{attackStone, 1}}, attackStone, manaStone, {{manaStone, 1}}, 1},
        {{{attackStone, 4}}, attackStone, manaStone, {{manaStone, 3}}, 3},
        {{{attackStone, 3}, {manaStone, 2}}, attackStone, manaStone, {{manaStone, 4}}, 4},
        {{{attackStone, 1}, {manaStone, 1}, {sealStone, 2}}, manaStone, sealStone, {{attackStone, 1}, {sealStone, 2}}, 3},
    };
    for (auto& [before, from, to, after, level] : cases) {
        EquipmentInfo piece{.id = sword, .sengoku = before};
        Convert(piece, from, to);
        EXPECT_EQ(piece.setLevel, level);
        ASSERT_EQ(piece.sengoku.size(), after.size());
        for (size_t i = 0; i < after.size(); ++i) EXPECT_EQ(std::pair(piece.sengoku[i].id, piece.sengoku[i].level), std::pair(after[i].id, after[i].level));
    }
}

TEST_F(WorkshopTest, OfSeveralStonesOneHearsWhatEachAdds) {               // a server's piece may have them
    worn(1).sengoku = role.get<Gear>().worn[ownGear].front().sengoku = {{attackStone, 3}, {sealStone, 2}};
    client.heard("open Equipment\nkey Up\nfind 镶嵌\nkey Up\nfind 转换魂石\nkey Up\nwait 0.2");
    EXPECT_EQ(last("key Right"), "3级攻击魂石,增加攻击24、确定可进行转换");
    EXPECT_EQ(last("key Right"), "2级封印魂石,增加封印和抗封印百分之1.2、确定可进行转换");
    EXPECT_EQ(last("key Up\nwait 0.2\nkey Right\nkey Up\nwait 0.2"), "转换魂石后镶嵌等级减1，你确定要将初学剑上的2级封印魂石转换为攻击魂石吗？");
}

TEST_F(WorkshopTest, AResultBelongsToThePieceThatTheServerNames) {
    constexpr int ring = 701, belt = 601, unknown = 9999;
    std::erase_if(home<Gear>().worn[ownGear], [](auto& piece) { return piece.id == belt; });
    auto before = worn(1).values;
    for (auto [equip, isShown] : {std::pair(ring, true), std::pair(belt, false), std::pair(unknown, false), std::pair(0, false)}) {
        client.heard("open Equipment\nwait 0.1");         // where the weapon is spoken
        role.tell<Recasting>({899'000 + equip, {{"10101", equip, 0}}, equip, {{6, 0, 0, 9}}, 0});
        EXPECT_EQ(client.heard("wait 0.5").find("重铸后属性") != std::string::npos, isShown) << equip;
        if (isShown) client.heard("find 暂不决定\nkey Up\nwait 0.1");
        EXPECT_EQ(worn(1).values, before);
        EXPECT_EQ(std::pair(home<Purse>().HomeCoin, home<Bag>().GetBagItemNum(10101)), std::pair(i64(899'000 + equip), i64(equip))) << "it is paid in any case";
    }
}

TEST_F(WorkshopTest, NobodyHearsThatAResultWasSavedWhichTheServerHasNoMore) {
    role.tell<Recasting>({899'000, {}, sword, {{6, 0, 0, 9}}, 0});
    client.heard("wait 0.5\nfind 保存\nkey Up\nfind 确定\nkey Up\nfind 银行密码\nkey Up\ntype 888888\nkey Return\nfind 确定\nkey Up");
    EXPECT_NE(client.heard("wait 1").find("已保留原来的属性"), std::string::npos);
}

TEST_F(WorkshopTest, WhatIsUsedUpOrGoneByTheTimeOfTheAnswerChangesNothing) {
    client.heard("open Equipment 10111\nwait 0.1\nkey PageDown\nkey Up\nkey Right\nkey Up\nfind 银行密码\nkey Up\ntype 888888\nkey Return\nfind 确定\nkey Up\nwait 1");
    i64 coins = role.get<Purse>().HomeCoin;
    int level = worn(1).refineLv;
    client.heard("key Up");
    role.get<Bag>().BagItemList.clear();
    EXPECT_EQ(last("key Right\nkey Up\nwait 1"), "还差2个装备之魂，药商有卖");
    EXPECT_EQ(std::pair(role.get<Purse>().HomeCoin, int(worn(1).refineLv)), std::pair(coins, level));

    client.heard("key Up");
    home<Gear>().worn[ownGear].clear();
    EXPECT_EQ(last("key Down\nwait 0.2"), "装备列表空");
    role.get<Gear>().worn[ownGear].clear();
    EXPECT_EQ(last("open Equipment\nkey Up"), "装备列表空");
}

TEST_F(WorkshopTest, RunesLastADayAndBlessingsThirty) {
    auto& sword = role.get<Gear>().worn[ownGear].front();
    auto now = std::chrono::floor<std::chrono::seconds>(platform().now());
    int attack = StrengthOf(role).Attack;
    sword.enchanting = {{3, 20, now}};
    sword.skill = {100005, now};
    struct Case { const char* clock; int attack; size_t skills; };
    for (auto& [clock, more, skills] : {Case{"2030-03-02T12:29+08:00", 20, 3}, Case{"2030-03-02T12:31+08:00", 0, 3}, Case{"2030-03-31T12:31+08:00", 0, 2}}) {
        client.heard(std::string("clock ") + clock);
        EXPECT_EQ(StrengthOf(role).Attack, attack + more) << clock;
        EXPECT_EQ(SpecialSkills(role).size(), skills) << clock;
    }
}

TEST_F(WorkshopTest, WhatIsWornIsToldWhole) {
    auto& worn = role.get<Gear>().worn[ownGear];
    auto now = std::chrono::floor<std::chrono::seconds>(platform().now());
    auto& sword = worn.front();
    sword.refineLv = 7, sword.refineNum = 2, sword.talent = 103;
    sword.skill = {100005, now};
    sword.enchanting = {{2, 900, now}, {5, 12, now}};
    Inlay(sword, attackStone);
    EnterWorld();
    client.heard("wait 0.5");
    EXPECT_EQ(home<Gear>().worn[ownGear].size(), 9u);
    EXPECT_EQ(body(Told(home<Gear>().worn[ownGear])), body(Told(worn)));
}

TEST_F(WorkshopTest, ACloaksTalentAndInsightStonesWork) {
    auto& cloak = role.get<Gear>().worn[ownGear].back();
    int before = StrengthOf(role).Power;
    cloak.talent = SpecialTalents().front();
    EXPECT_GT(StrengthOf(role).Power, before);

    cloak.sengoku = {{10016, 5}};                       // 12 percent
    EnterWorld();
    client.heard("wait 0.5");
    int exp = role.exp;
    GiveReward(role, 13404);
    EXPECT_EQ(client.heard("wait 0.5"), "角色经验1120\n");
    EXPECT_EQ(role.exp, exp + 1120);
}

TEST(Workshop, WhatWorkedIsToldSoThoughTheGearIsKnownBeforeTheAnswer) {
    Client client{{.language = GamePrefs::System::chinese}, R"({"disturbances": "delay 2302 12"})"};
    client.heard("# role: level 50, coins 900000, 10111 9\nopen Guest\nwait 0.5\nopen Equipment\nwait 0.5\nkey Up\nfind 精炼\nkey Up\nkey PageDown");
    client.heard("key Up\nkey Right\nkey Up\nwait 0.1\nfind 银行密码\nkey Up\ntype 888888\nkey Return\nkey Up");
    EXPECT_NE(client.heard("wait 15").find("精炼成功"), std::string::npos);
}

// Whoever has waited in vain and looks again knows by then what the answer tells.
TEST(Workshop, WhatIsKnownBeforeItsAnswerIsntDoneTwice) {
    const struct { const char* what; int message; u8 stones; std::string asks; } cases[] = {
        {"inlaid", 2621, 2, "find Inlay\nkey Right\nkey Up\nwait 0.2\nkey Right\nkey Up"},
        {"converted", 2622, 3, "find Convert\nkey Up\nwait 0.2\nkey Right\nkey Up"},
        {"passed on", 2620, 0, "find Pass On\nkey Up\nwait 0.2\nkey Right\nkey Up"},
    };
    for (auto& [what, message, stones, asks] : cases) {
        Client client{{.language = GamePrefs::System::english}, R"({"disturbances": "delay )" + std::to_string(message) + R"( 12"})"};
        client.heard("# role: level 60, coins 900000, 10002 9, 10111 9\nopen Login\nopen Guest\nwait 0.5");
        home().BankPwd = "known";
        auto& role = practice().roles.at(home().RoleId);
        std::string one = home<Pets>().PetList[0].uuid, other = GivePet(role, role.get<Pets>().PetList[0].id).uuid;
        auto& worn = GearOfCompanion(role, one)[0];
        worn.id = collar, worn.refineLv = 6, worn.setLevel = stones, worn.sengoku = {{attackStone, stones}};
        AskForPets();
        client.heard("wait 0.5\nopen PetEquipment " + one + "\nwait 0.5\nkey Up\n" + asks + "\nwait 0.2\nfind Confirm\nkey Up\nwait 7.5");
        for (auto& who : {other, one}) client.heard("open PetEquipment " + who + "\nwait 0.5");
        client.heard("wait 6");
        for (auto& who : {one, other}) {
            auto &known = home<Gear>().worn[who][0], &is = GearOfCompanion(role, who)[0];
            EXPECT_EQ(std::tuple(known.refineLv, known.setLevel, known.sengoku.size()), std::tuple(is.refineLv, is.setLevel, is.sengoku.size())) << what;
        }
    }
}
