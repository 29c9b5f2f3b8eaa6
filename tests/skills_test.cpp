#include "client.hpp"
#include "common/gain.hpp"
#include "common/messages.hpp"
#include "growth/inner_force.hpp"
#include "growth/skills.hpp"
#include "player.hpp"

#include <gtest/gtest.h>

namespace {
struct ToldPlans {                                      // as the server has them
    static constexpr int id = 1569;
    struct Reply { u8 active; Run<Run<i32>> plans; };
};
}

TEST(Skills, AnInnerForceGrowsAsFarAsLevelAndCoinsAllow) {
    Client client{{.language = GamePrefs::System::chinese}};
    struct Case { int inner, level; i64 coins; int most, to; i64 price; const char* obstacle; };
    const Case cases[] = {
        {1001, 5, 1000, 150, 1005, 51 + 54 + 59 + 66, "角色等级不足"},         // the role's own level
        {1001, 50, 51 + 54 + 59, 150, 1004, 51 + 54 + 59, "仙币不足"},         // to the last coin
        {1001, 50, 50, 150, 1001, 0, "仙币不足"},
        {1149, 200, 1'000'000, 150, 1150, 22'251, "已达最高等级"},
        {1001, 200, 9'000'000'000, 150, 1150, 1'121'225, "已达最高等级"},
        {1001, 50, 1000, 1, 1002, 51, ""},                                      // one level
        {999, 50, 1000, 150, 999, 0, "已达最高等级"},                           // nobody knows it
    };
    for (auto& [inner, level, coins, most, to, price, obstacle] : cases) {
        auto how = HowFar(inner, level, coins, most);
        EXPECT_EQ(how.to, to) << inner << " at level " << level;
        EXPECT_EQ(how.price, price) << inner << " at level " << level;
        EXPECT_TRUE(how.obstacle.zh.starts_with(obstacle) && how.obstacle.zh.empty() == !*obstacle) << how.obstacle.zh;
    }
}

TEST(Skills, ABreakthroughEndsAtItsHour) {
    Client client{{.language = GamePrefs::System::chinese}};
    client.heard("clock 2030-03-01T10:00+08:00\nopen Guest\nwait 1");
    auto& ends = home<Skills>().PracticeList.emplace(home<Skills>().PracticeList.begin(), HomeSkill{131, true})->endTime;
    client.heard("open Skill\nfind 修炼技能\nkey Up");
    using std::chrono::year, std::chrono::sys_days;
    const struct { std::chrono::sys_seconds ends; const char *clock, *level; } cases[] = {
        {sys_days(year(2030) / 3 / 1) + std::chrono::hours(3), "10:59", "等级31"},
        {sys_days(year(2030) / 3 / 1) + std::chrono::hours(3), "11:00", "等级30"},
        {{}, "11:01", "等级31"},                        // a server may let it last
        {sys_days(year(1) / 1 / 1), "11:02", "等级31"},
        {sys_days(year(2020) / 12 / 31), "11:03", "等级31"},
    };
    for (auto& row : cases) {
        ends = row.ends;
        client.heard("clock 2030-03-01T" + std::string(row.clock) + "+08:00");
        EXPECT_NE(client.heard("key PageUp").find(row.level), std::string::npos) << row.clock;
    }
}

TEST(Skills, ARefusedChangeOfTheMainTrainingLeavesItAsItWas) {
    Client client{{.language = GamePrefs::System::chinese}, R"({"disturbances": "refuse 1560"})"};
    client.heard("open Guest\nwait 1\nopen Skill\nfind 修炼技能\nkey Up\nkey Up\nfind 优先学习\nkey Up\nwait 0.5");
    EXPECT_FALSE(home<Skills>().PracticeList[0].isOnState);
    EXPECT_TRUE(home<Skills>().PracticeList[1].isOnState);
}

TEST(Skills, APlanThatWasChangedBackAsksNothing) {
    Client client{{.language = GamePrefs::System::chinese}};
    client.heard("open Guest\nwait 1\nopen SkillPlanLayer\nwait 0.2\nkey Up\nkey Up\nkey Up\nfind 飞剑\nkey Up\nwait 0.1");
    EXPECT_NE(client.heard("find 激活\nkey Up\nwait 0.1").find("是否保存"), std::string::npos);
    client.heard("key Down\nfind 清空\nkey Up\nwait 2");
    EXPECT_EQ(client.heard("find 激活\nkey Up\nwait 0.1").find("是否保存"), std::string::npos);
}

TEST(Skills, APlaceOfAPlanThatTheServerLeavesEmptySaysSo) {
    Client client{{.language = GamePrefs::System::chinese}};
    client.heard("open Guest\nwait 1\nopen SkillPlanLayer\nwait 0.2");
    serverSays<ToldPlans>({0, {{100001, 0, 100001}}});
    EXPECT_EQ(client.heard("wait 0.1\nkey Up\nkey Up\nkey Right"), "方案1,未激活\n当前顺序1,技能斩铁\n当前顺序2,技能空\n");
}

TEST(Skills, WhoJoinsAnotherSchoolHasPlansThatCanBeSaved) {
    Client client{{.language = GamePrefs::System::chinese}};
    client.heard("open Guest\nwait 1\nopen SkillPlanLayer\nwait 0.2\nkey Up\nkey Up\nkey Up\nfind 飞剑\nkey Up\nwait 0.1\nfind 保存\nkey Up\nwait 2");
    Gain(*practice().visits.back().role, Currency::immortalStones, 100);
    net().ask<ChangeSchool>({2});
    client.heard("wait 2");
    EXPECT_NE(client.heard("find 当前顺序1\nwait 0.1").find("技能空"), std::string::npos);        // on the screen that is still open
    EXPECT_NE(client.heard("find 保存\nkey Up\nwait 1").find("方案保存成功"), std::string::npos);
}

TEST(Skills, NobodyGrowsPastTheLevelsThatHaveOpened) {
    Client client{{.language = GamePrefs::System::chinese}};
    client.heard("open Guest\nwait 1");
    auto& role = *practice().visits.back().role;
    role.level = 59;
    Gain(role, Currency::experience, 1'000'000);
    EXPECT_EQ(role.level, 60);                          // what the sheet says is open on the first day
    EXPECT_GT(role.exp, 900'000);                       // and waits
}
