// What a server may say or ask for otherwise than the practice world does.
#include "client.hpp"
#include "common/letters.hpp"
#include "common/payment.hpp"
#include "companions/horse_messages.hpp"
#include "companions/horses.hpp"
#include "companions/pets.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "economy/welfare.hpp"
#include "games/cards.hpp"
#include "home/farm_messages.hpp"
#include "honour/rankings.hpp"
#include "player.hpp"
#include "social/bonds.hpp"
#include "social/chat.hpp"
#include "social/messages.hpp"

#include <gtest/gtest.h>

namespace {
struct Player : Client {
    explicit Player(const std::string& settings = "{}") : Client({.language = GamePrefs::System::chinese}, settings) {
        heard("# role: level 60, coins 900000\nopen Guest\nopen MyWorld\nwait 1");
        home().BankPwd = "known";
    }
    Role& role() { return *practice().visits.back().role; }
    bool has(const std::string& line) const { return out.str().find(line) != std::string::npos; }
};
}

TEST(OtherServers, WriteLettersAndLinesByNumber) {
    Player client;
    for (auto [words, heard] : {std::pair("741|30", "恭喜你升到了30级"), std::pair("9|30", "9|30"), std::pair("|30", "|30")}) {
        SendLetter(client.role(), {"苏大娘", "信", words});
        EXPECT_NE(client.heard("wait 0.2\nopen Mail\nwait 0.2\nkey Up\nkey Up\nwait 0.2").find(heard), std::string::npos) << words;
        screens().find("Mail")->close();
    }
    for (auto [who, type] : {std::pair(7, ChatInfo::chatPacket), std::pair(0, ChatInfo::recruits), std::pair(7, ChatInfo::recruits), std::pair(0, ChatInfo::text)}) {
        serverSays<GangMessage>({who, "741,30", "", 0, "", type});
        client.heard("wait 0.2");
        EXPECT_EQ(home<Chat>()[ChatChannel::gang].front().msg, "恭喜你升到了30级") << who << " " << type;
    }
}

TEST(OtherServers, MayChangeWhoCarriesTheRoleWithTheMap) {
    Player client;
    GiveMount(client.role(), 1);
    client.role().tell<MoveSpeed>({12.5});
    client.heard("wait 0.2");
    EXPECT_EQ(home().MoveSpeed, 12.5);
    client.role().get<Stable>().HorseList.at(0).isRide = false;
    net().ask<EnterWorldMap>({{3000000, 3000000}, 0, 1}, [](auto&) {});
    client.heard("wait 2");
    ASSERT_EQ(home<Stable>().HorseList.size(), 1u);
    EXPECT_FALSE(home<Stable>().Ridden());
}

namespace {
struct CouplesQuestion {
    static constexpr int id = 3051;
    struct Reply { u8 number, question, husbands, wifes, alike, seconds; };
};
struct CouplesAnswer {
    static constexpr int id = 3052;
    enum : u8 { over, own, others };
    struct Reply { u8 type, answer; };
};
}

TEST(OtherServers, MayEndTheCouplesTestAtOnce) {
    Player client;
    client.role().tell<CouplesQuestion>({10, 1, 0, 0, 7, 47});
    client.heard("wait 0.5");
    for (auto [type, answer] : {std::pair(CouplesAnswer::own, 2), std::pair(CouplesAnswer::others, 2), std::pair(CouplesAnswer::over, 0)})
        client.role().tell<CouplesAnswer>({type, u8(answer)});
    std::string said = client.heard("wait 4");
    EXPECT_NE(said.find("默契考验结束，默契度8"), std::string::npos) << said;
}
TEST(OtherServers, MaySendAQuestionOfTheCouplesTestTogetherWithItsAnswer) {              // once a line goes on that stood still
    Player client;
    client.role().tell<CouplesQuestion>({9, 2, 0, 0, 7, 47});
    client.heard("wait 0.5");
    client.role().tell<CouplesQuestion>({10, 1, 0, 0, 7, 47});
    client.role().tell<CouplesAnswer>({CouplesAnswer::others, 2});
    client.heard("wait 3");
    client.role().tell<CouplesAnswer>({CouplesAnswer::own, 2});
    EXPECT_NE(client.heard("wait 4").find("默契考验结束，默契度8"), std::string::npos) << client.out.str();
}
TEST(OtherServers, MayRefuseAnAnswerWhichCanBeGivenOnceMore) {
    for (std::string refused : {"3052", "2031"}) {      // in the couple's test, at the examination
        Player client(R"({"disturbances": "refuse )" + refused + R"("})");
        if (refused == "3052") client.role().tell<CouplesQuestion>({1, 1, 0, 0, 0, 47});
        else client.heard("clock 2030-03-03T20:01+08:00\nopen Question");
        client.heard("wait 0.5\nkey Right");
        for (int time : {1, 2}) EXPECT_EQ(client.heard("key Up\nwait 0.5"), "练习服务器拒绝了这个请求\n") << refused << ", " << time;
    }
}
TEST(OtherServers, MayJudgeAnAnswerLate) {
    Player client(R"({"disturbances": "delay 2031 9"})");
    client.heard("clock 2030-03-03T20:01+08:00\nopen Question\nwait 0.5\nkey Right");
    std::string said = client.heard("key Up\nwait 10\nkey Up\nwait 0.5");
    EXPECT_TRUE(said.starts_with("服务器没有回应\n回答")) << said;
    EXPECT_NE(said.find("？"), said.npos) << "the next question comes: " << said;
}

namespace {
struct BossRanking {
    static constexpr int id = 3110;
    struct Row { std::string name; double contribution; };
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { Rows<Row> rows; double own; };
};
struct TotemsBlessing {
    static constexpr int id = 2962;
    struct Reply { i16 blessing; i32 contribution, spiritStones; };
};
BossRanking::Reply ranked(int others) {                 // before the player
    BossRanking::Reply told{{}, 1};
    for (int each = 0; each < others; ++each) told.rows.push_back({"", 1000.0 - each});
    told.rows.push_back({"$", 1});
    return told;
}
}

// What each of these means, the practice world never shows: an end that is none, a row without a place, places that nobody has explained,
// pets and things that are younger than the tables.
TEST(OtherServers, SayWhatThePracticeWorldNeverDoes) {
    const std::chrono::sys_seconds tomorrow = std::chrono::sys_days(std::chrono::year(2030) / 3 / 2) + std::chrono::hours(12);
    auto signingIn = [](Ticks end) {
        ActivityInfo::Reply told{};
        told.signedDays = 0, told.signEnd = end;
        return [=] { practice().answer<ActivityInfo>([=](auto&, Role&) { return told; }); };
    };
    auto bestOf = [](int others) { return [=] { practice().answer<BossRanking>([=](auto&, Role&) { return ranked(others); }); }; };
    auto pays = [](int exp, int levels = 0) {            // 780 by the table, while experience counts twice
        return [=] {
            home<States>().UpdateBuff(States::doubled, 30);
            home().CurExp = 5'000;
            CurrencyReward::Reply paid{};
            paid.payment = 1, paid.exp = 5'000 + exp - levels * roleGrowth[home().RoleLv].exp, paid.level = home().RoleLv + levels;
            serverSays<CurrencyReward>(paid);
        };
    };
    auto ranks = [](int kind) { return [=] { practice().answer<GetRankList>([=](auto& asked, Role&) { return GetRankList::Reply{asked.type, {{"甲", "", kind, 5, 7}}}; }); }; };
    CurrencyReward::Reply surprises{}, grows{};
    surprises.payment = 1, surprises.isSurprised = true, surprises.surprise = 99999;
    grows.payment = CurrencyReward::unnamed, grows.pet = "young", grows.petLevel = 5;
    auto paysAnew = [] {
        CurrencyReward::Reply paid{};
        paid.payment = 9999, paid.exp = i32(home().CurExp) + 500, paid.level = home().RoleLv, paid.coins = i32(home<Purse>().HomeCoin) + 300;
        paid.stacks = {{"99999", 99999, 2}};
        serverSays<CurrencyReward>(paid);
    };
    CardStep start, falls;
    start.a = 1, start.b = 2, falls.kind = CardStep::change;
    const struct { std::function<void()> says; const char *keys, *heard, *unheard = "nothing"; } cases[] = {
        {signingIn(tomorrow), "open Fuli\nwait 0.2\nfind 限时签到\nkey Up\nkey PageUp\nkey Right", "活动结束时间：3月2日"},
        {signingIn({}), "open Fuli\nwait 0.2\nfind 限时签到\nkey Up\nkey PageUp\nkey Right", "签到按钮", "1970"},
        {bestOf(49), "open WorldBossRank\nwait 0.2\nkey Right", "当前排名：50"},
        {bestOf(50), "open WorldBossRank\nwait 0.2\nkey Right", "当前排名：未上榜"},
        {[] { serverSays<AllLandPlant>({}); }, "wait 0.2", "没有可以种植的田园", "种植成功"},
        {[=] { serverSays<CardGame>({{start, falls}}); }, "wait 9", "你选择了", "失败"},
        {pays(780), "wait 2", "角色经验780"},
        {pays(1000), "wait 2", "角色经验1000"},
        {pays(1560, 1), "wait 2", "角色经验1560"},
        {ranks(99), "open Rank\nfind 宠物战力排行榜\nkey Up\nwait 0.2\nkey Up", "宠物类型:第99号,战力:5"},
        {[=] { home<Pets>().PetList.push_back({.uuid = "young", .id = 99}), serverSays<CurrencyReward>(grows); }, "wait 2", "你的宠物第99号升到5级了"},
        {[=] { serverSays<CurrencyReward>(surprises); }, "wait 2", "随机道具第99999号道具1个"},
        {paysAnew, "wait 2", "角色经验500，仙币300，第99999号道具2个"},
        {[] { serverSays<TotemsBlessing>({99, 0, 0}); }, "wait 0.2", "增益效果：第99号"},
        {[] {}, "open OnFaction\nwait 0.2\nfind 创建帮派\nkey Up\nwait 0.2\nfind 帮派名称\nkey Up\ntype 灯下\nkey Return\nkey Up\nwait 0.2", "确定创建帮派灯下吗？", "仙石"},
    };
    for (auto& row : cases) {
        Player client;
        client.heard("clock 2030-03-01T10:00+08:00");
        home().ServerId = 1;
        row.says();
        std::string said = client.heard(row.keys);
        EXPECT_NE(said.find(row.heard), said.npos) << row.heard << ": " << said;
        EXPECT_EQ(said.find(row.unheard), said.npos) << row.heard << ": " << said;
    }
}
