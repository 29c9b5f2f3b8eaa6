#include "client.hpp"
#include "common/daily.hpp"
#include "common/role_level.hpp"
#include "growth/souls.hpp"
#include "growth/titles.hpp"
#include "growth/war_spirits.hpp"
#include "player.hpp"
#include "practice/limits.hpp"
#include "town/vows.hpp"

#include <gtest/gtest.h>

namespace {
struct Self : testing::Test {
    Client client{{.language = GamePrefs::System::chinese}};
    Self() { client.heard("# role: level 82, coins 5000, 20113 3\nopen Guest\nwait 1"); }
    Role& role() { return *practice().visits.back().role; }
    void look() {                                       // at the sheet: servers don't tell it
        client.game.routines.start(LearnRoleInfo());
        client.heard("wait 0.5");
    }
    template <class M> std::string told(const typename M::Reply& reply) {
        serverSays<M>(reply);
        return client.heard("wait 0.5");
    }
};
struct ScrollRead {                                     // as the server tells it
    static constexpr int id = 1568;
    struct Reply { i32 gain, merit; u8 realm, count; };
};
}

TEST_F(Self, TitlesOfBondsStandInFrontThenTheOneThatIsWorn) {
    home().myRole = 2;                                  // a woman
    home<Bonds>() = {.SpouseName = "秦墨", .SpouseRoleId = 4, .MarryTitleStyle = 3, .TeacherPupilTitle = "P唐豆豆;柯安", .JieyiTitle = "听雨三友"};
    home<Titles>() = {{{3}, {5}, {9}}, 5};
    std::string all;
    for (auto& title : InOrder(home<Titles>(), home<Bonds>())) all += std::to_string(title.id) + " ";
    EXPECT_EQ(all, "255 2540 2541 253 5 3 9 ");
    for (auto& [id, name] : {std::pair(255, "秦墨的娘子"), {2540, "唐豆豆的师父"}, {2541, "柯安的师父"}, {2542, "唐豆豆的师父"}, {253, "听雨三友"}, {254, "某人的徒弟"}, {1, "首席弟子"}, {250, "第250号"}, {0, ""}})
        EXPECT_EQ(GetTitleName(id).zh, name) << id;
    home<Bonds>().TeacherPupilTitle = "T魏百岁";
    EXPECT_EQ(GetTitleName(254).zh, "魏百岁的徒弟");
}

TEST(Bonds, TiedInOneLanguageAreCalledInTheOther) {
    Client client;
    client.heard("open Guest\nwait 1");
    practice().visits.back().role->get<Bonds>() = {.SpouseName = "沈青禾", .SpouseRoleId = 900'002, .TeacherPupilTitle = "P唐豆豆;柯安"};
    client.game.routines.start(Fetch<MarriageInfo>());
    client.game.routines.start(Fetch<BondTitles>());
    client.heard("wait 0.5");
    EXPECT_EQ(home<Bonds>().SpouseName, "Shen Qinghe");
    EXPECT_EQ(home<Bonds>().TeacherPupilTitle, "PTang Doudou;Ke An");
}

TEST_F(Self, WhoeverTeachesWhileHeLearnsIsKnownForBothInTurn) {
    auto talk = [this] { std::ranges::find(practice().offers, std::string("拜师"), [](auto& offer) { return offer.words.zh; })->act(role()); };
    role().get<Vows>().master = 900'010;
    role().get<Bonds>().TeacherPupilTitle = "P柯安";        // as games were saved that knew one bond only
    client.heard("open MyWorld\nwait 3");
    talk();
    EXPECT_NE(client.heard("wait 0.5").find("你跟魏百岁学得够久了"), std::string::npos);
    net().ask<ResponseTeacher>({900'029, true}, [](auto&) {});
    client.heard("key Down\nwait 1");
    EXPECT_EQ(home<Bonds>().TeacherPupilTitle, "T魏百岁");
    talk();
    client.heard("wait 0.5\nfind 解除师徒\nkey Up\nwait 1");
    EXPECT_EQ(home<Bonds>().TeacherPupilTitle, "P唐豆豆");
}

TEST_F(Self, WhoLacksCommandHearsItBeforeAnythingIsAsked) {
    home<WarSpirits>() = {.all = {{.id = 1, .uuid = "s", .star = 1, .type = 1, .cost = 30}}, .WarSpiritCapacityMAX = 12};
    EXPECT_EQ(client.heard("open WarSpiritLayer\nwait 1\nfind 未上阵\nkey Up\nkey Up\nfind 上阵\nkey Up\nwait 1").find("是否装备"), std::string::npos);
    EXPECT_NE(client.out.str().find("你当前统御度不足"), std::string::npos);
}

TEST_F(Self, ATitleLastsAsLongAsItSays) {
    GiveTitle(role(), 1, 7);
    GiveTitle(role(), 137);
    client.heard("clock 2030-03-01T14:30+08:00");
    GiveTitle(role(), 2, 4);
    client.heard("wait 0.5\nopen Role\nwait 0.5\nopen Title\nwait 0.2\nkey Up");
    auto about = [&](const char* title) { return client.heard(std::string("find ") + title + "\nkey Up\nkey Down"); };
    EXPECT_NE(about("百战之师").find("有效时间：3月5日"), std::string::npos);
    EXPECT_NE(about("挖土工").find("有效时间：永久"), std::string::npos);
    client.heard("clock 2030-03-06T14:30+08:00");
    GiveTitle(role(), 3);
    screens().find("Role")->close();
    client.heard("wait 0.1\nopen Role\nwait 0.5");
    std::string left;
    for (auto& title : home<Titles>().TitleList) left += std::to_string(title.id) + " ";
    EXPECT_EQ(left, "3 137 169 ");
}

TEST_F(Self, ASpiritGrowsInTheServersSteps) {
    for (auto& [base, level, value] : {std::tuple(90, 1, 90), {90, 4, 116}, {60, 11, 120}, {10, 2, 11}, {0, 5, 0}}) EXPECT_EQ(SpiritValue(base, level), value) << base << " at " << level;
    WarSpirit spirit = NewSpirit(37);
    EXPECT_EQ(spirit.Worth(), 1);
    spirit.star = 2, spirit.lv = 3, spirit.exp = 5;
    EXPECT_EQ(spirit.Worth(), 4 + 5 + 12 + 14);         // its grade, and what it has learned
}

TEST_F(Self, OnlyTheSpiritThatWasNamedDisappears) {
    for (int kind : {37, 38, 39}) GiveWarSpirit(role(), kind);
    client.heard("wait 0.5");
    auto names = [] {
        std::string all;
        for (auto& spirit : home<WarSpirits>().all) all += spirit.uuid + (spirit.isEquiped ? "+ " : " ");
        return all;
    };
    using Change = ChangeWarSpirit;
    auto grown = home<WarSpirits>().all[0];
    grown.lv = 2;
    EXPECT_EQ(told<Change>({Change::devour, 0, grown, {}}), "吞噬成功，火星子升级到了2级，基础属性攻击提高了2\n");
    EXPECT_EQ(names(), "1 2 3 ") << "nobody asked for it";
    auto stranger = grown;
    stranger.uuid = "99";
    EXPECT_EQ(told<Change>({Change::equip, 0, stranger, {}}), "你没有这个战灵\n");
    EXPECT_EQ(told<Change>({Change::devourMany, 0, grown, {"2", "77"}}), "吞噬成功\n");
    EXPECT_EQ(names(), "1 3 ");

    auto rival = grown;
    grown.isEquiped = true;
    told<Change>({Change::equip, 0, grown, {}});
    rival.uuid = "4", rival.id = 999;                   // of a kind that nobody knows
    EXPECT_NE(told<Change>({Change::obtained, 3, rival, {}}).find("再开启3个战灵秘宝"), std::string::npos);
    rival.isEquiped = true;
    told<Change>({Change::equip, 0, rival, {}});
    EXPECT_EQ(names(), "1 3 4+ ") << "one of each element";
    EXPECT_EQ(home<WarSpirits>().WarSpiritCapacity(), grown.cost);
}

TEST_F(Self, SoulsStandInTheirGridsHoweverOddTheAnswer) {
    home().ClientUI = 0;                                // or the screen would ask again
    told<GetFlyUpInfo>({3, 100, 20, {{1, 4}, {3, 777}, {11, 5}, {0, 6}}});
    EXPECT_EQ(client.heard("open Soul\nkey Up\nkey Right\nkey Right\nkey Right"),
        "命魂格栏共10项\n当康1级、增加血气200、点击可卸下命魂\n命魂格为空\n第14877号道具、点击可卸下命魂\n未解锁\n");
    told<GetFlyUpInfo>({3, 100, 20, {}});
    EXPECT_EQ(client.heard("key PageUp"), "命魂格为空\n");
}

TEST_F(Self, WhatIsWornIsFeltAtOnce) {
    int hp = home<Attributes>().HP;
    Rise(role());
    client.heard("wait 0.5\nopen Soul\nfind 命魂道具栏\nkey Up\nkey Up\nkey Up\nfind 装备\nkey Up\nwait 1");
    EXPECT_EQ(home<Attributes>().HP, hp + 200);
    role().get<Purse>().Merits = 0;
    GainMerits(role(), 35'000);                         // two realms on
    EXPECT_EQ(client.heard("wait 5"), "忘言境界，命魂格3个\n");
    EXPECT_EQ(home<Purse>().Merits, 5'000);
}

TEST_F(Self, MeritMakesUpForEvilThenLeadsOn) {
    role().tell<ScrollRead>({10, 10, 1, 1});            // the first realm, too
    EXPECT_EQ(client.heard("wait 5"), "使用了1个功德簿，获得10功德\n听风境界，命魂格1个\n");
    home<Souls>() = {};
    GainEvil(role(), 30);                               // nobody counts yet
    Rise(role());
    struct Case { int evil, merits, evilLeft, meritsNow; };
    for (auto& [evil, merits, evilLeft, meritsNow] : {Case{30, 20, 10, 0}, {0, 50, 0, 40}, {0, 5, 0, 45}}) {
        GainEvil(role(), evil);
        GainMerits(role(), merits);
        look();
        EXPECT_EQ(std::pair(home<Attributes>().EvilValue, home<Purse>().Merits), std::pair(evilLeft, i64(meritsNow)));
    }
    role().tell<ScrollRead>({1000, 7, 2, 1});           // says by itself which realm that has led to
    EXPECT_EQ(client.heard("wait 5"), "使用了1个功德簿，获得1000功德\n观水境界，命魂格2个\n");
}

TEST_F(Self, AnActiveDayBringsVitalityToWhoHasRisen) {
    for (int vitality : {0, 100}) {
        role().get<Limits>().today("activity rewards") = 0;
        ActivityToday(role()) = 60;
        practice().claims[202](role());
        look();
        EXPECT_EQ(home<Attributes>().VitalityValue, vitality);
        Rise(role());
    }
}
