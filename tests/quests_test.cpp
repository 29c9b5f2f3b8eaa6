#include "client.hpp"
#include "common/daily.hpp"
#include "common/hours.hpp"
#include "common/travel.hpp"
#include "game/feature.hpp"
#include "growth/skills.hpp"
#include "player.hpp"
#include "practice/newcomer.hpp"
#include "quests/quests.hpp"
#include "quests/schedule.hpp"

#include <gtest/gtest.h>

TEST(Quests, MapsAndBountiesComeFirstAndTheStoryLast) {
    Client client;
    client.heard("open Guest\nwait 0.5");
    QuestList::Reply told;
    for (u8 kind : {4, 0, 6, 7, 6}) told.quests.push_back({.kind = kind, .id = 10001 + i32(told.quests.size()), .state = 1});
    told.quests.push_back({.id = 999, .state = 1});     // the tables don't know it
    serverSays<QuestList>(told);
    client.heard("wait 0.1");
    std::vector<int> order;
    for (auto& quest : home<Quests>().taken()) order.push_back(quest.id);
    EXPECT_EQ(order, (std::vector{10004, 10003, 10005, 10002, 10001}));
}

TEST(Quests, WhatIsGivenUpIsGoneWhateverIsOfferedInItsPlace) {
    for (auto [offered, open] : {std::pair(7001, 1u), std::pair(3001, 1u), std::pair(999, 0u), std::pair(0, 0u)}) {
        Client client;
        client.heard("open Guest\nwait 0.5");
        practice().answer<QuestList>([](auto&, Role&) { return QuestList::Reply{{{.kind = 7, .id = 7001, .state = 1}}}; });
        practice().answer<GiveUpQuest>([offered](auto&, Role&) { return QuestState{.kind = 7, .id = offered}; });
        client.heard("open Renwu\nwait 0.5\nkey Up\nkey Up\nfind Give up\nkey Up\nwait 0.1\nkey Right\nkey Up\nwait 0.5");
        EXPECT_EQ(std::pair(home<Quests>().taken().size(), home<Quests>().open().size()), std::pair(size_t(0), size_t(open))) << offered << client.out.str();
    }
}

namespace {
struct Paid {                                           // for a quest, with training experience alone
    static constexpr int id = 2400;
    struct Reply { i32 exp, expChange, level, coins, coinsChange, training, trainingExp; u8 type; i32 trainingChange, stones; i16 stonesChange; u8 things, pets; };
};
}

TEST(Quests, TellWhichTrainingHasRisen) {
    Client client;
    client.heard("open Guest\nopen MyWorld\nwait 1");
    i32 training = home<Skills>().PracticeList.at(0).id;
    for (auto heard : {"Got 50 HP Training experience. Your HP Training has reached level 2\n", "Got 50 HP Training experience\n"}) {
        serverSays<Paid>({0, 0, 0, 0, 0, training + 1, 10, 0, 50, 0, 0, 0, 0});
        EXPECT_EQ(client.heard("wait 1"), heard);
    }
}

TEST(Quests, TellWhenTheDaysExperienceIsUsedUp) {
    Client client;
    client.heard("open Guest\nopen MyWorld\nwait 1");
    constexpr int exorcism = 2001, almostAll = 6900;
    auto& role = *practice().visits.back().role;
    EarnsToday(role, almostAll);
    for (auto heard : {"Got 600 Immortal Coins. Got 100 experience. Your pet Fire Fox got 40 experience\n"
                       "Daily quests and dungeons bring no more experience today\n", "Got 600 Immortal Coins\n"}) {
        PayQuest(role, exorcism, 1);
        EXPECT_EQ(client.heard("wait 0.5"), heard);         // with the reward: who goes on at once hears it, too
    }
}

TEST(Schedule, HoursAreThoseOfThePlayersClock) {
    struct { std::string hours; int ahead; const char *zh, *en; } const table[] = {
        {"20:00-21:00@6&7", 0, "开启时间：每周六、日：20点0分到21点0分", "Open: every Saturday and Sunday, 8 PM to 9 PM"},
        {"10:30-12:00", -8 * 60, "开启时间：每日2点30分到4点0分", "Open: 2:30 AM to 4 AM"},
        {"1:15@1", -11 * 60, "开启时间：每周日：14点15分", "Open: every Sunday, 2:15 PM"},                 // there it is still the day before
        {"20:00@7", 5 * 60, "开启时间：每周一：1点0分", "Open: every Monday, 1 AM"},
        {"9", -2 * 60 - 30, "开启时间：每小时39分", "Open: at minute 39 of every hour"},
        {"12:00-60:00@3", 0, "开启时间：每周三：12点0分到周五12点0分", "Open: every Wednesday, noon to noon on Friday"},
        {"12:00-60:00@3", -13 * 60, "开启时间：每周二：23点0分到周四23点0分", "Open: every Tuesday, 11 PM to 11 PM on Thursday"},
        {"", 0, "", ""},
    };
    for (auto& [hours, ahead, zh, en] : table) EXPECT_EQ(OpeningHours(hours, ahead), Text(zh, en)) << hours;
    EXPECT_EQ(OpeningHours("13:00-13:30&23:00-23:30@7", -13 * 60, false),          // within a sentence, in New York
        Text("每周日0点到0点半和10点到10点半", "every Sunday from midnight to 12:30 AM and from 10 AM to 10:30 AM"));
}

TEST(Schedule, TellsWhenSomethingOpensNext) {
    constexpr int hour = 60, day = 24 * hour, friday = 4 * day, inChina = 0, inLondon = -8 * hour;
    struct { std::string hours; int now, ahead; std::string zh, en; } const table[] = {
        {"20:00-21:00", friday + 19 * hour, inChina, "今天20点", "8 PM today"},
        {"20:00-21:00", friday + 20 * hour - 10, inChina, "", ""},                       // one may be early
        {"20:00-21:00", friday + 21 * hour, inChina, "明天20点", "8 PM tomorrow"},
        {"12:00-13:00&20:00-21:00", friday + 13 * hour, inChina, "今天20点", "8 PM today"},
        {"19:30-20:30@1&4", friday + 20 * hour, inChina, "周一19点半", "7:30 PM on Monday"},
        {"19:30-20:30@5", friday + 21 * hour, inChina, "周五19点半", "7:30 PM on Friday"},
        {"6:00-7:00", friday + 23 * hour, inLondon, "今天22点", "10 PM today"},       // there it is still Friday afternoon
        {"12:00-60:00@3", friday + 12 * hour - 1, inChina, "", ""},                      // on since Wednesday
        {"12:00-60:00@3", friday + 12 * hour, inChina, "周三12点", "noon on Wednesday"},
        {"30", friday, inChina, "", ""},
        {"", friday, inChina, "", ""},
    };
    for (auto& [hours, now, ahead, zh, en] : table) EXPECT_EQ(OpensNext(hours, now, ahead), Text(zh, en)) << hours;
}

TEST(Schedule, LimitsDependOnTheDayAndTheLevel) {
    Client client;
    struct { int activity, level, weekday, most; } const table[] = {
        {103, 50, 3, 5}, {103, 50, 4, 0}, {117, 50, 6, 5}, {104, 50, 5, 1}, {111, 50, 1, 0}, {23, 69, 1, 0}, {23, 84, 1, 1}, {23, 85, 1, 2}, {23, 160, 1, 6},
    };
    for (auto& [activity, level, weekday, most] : table) EXPECT_EQ(Today().Most(activity, level, weekday), most) << activity << " at " << level;
}

TEST(Schedule, ActivityIsRewardedOnce) {
    Client client;
    client.heard("open Guest\nopen MyWorld\nwait 1");
    ActivityToday(*practice().visits.front().role) = 65;
    std::string said = client.heard("open Schedule\nwait 1\nfind Activity Rewards\nkey Up\nfind Level 2\nkey Up\nwait 1\nkey Up\nwait 1\nkey Right\nkey Up\nwait 1");
    EXPECT_NE(said.find("Rewards for your activity are waiting"), said.npos) << said;
    EXPECT_NE(said.find("1 Training Pill. Claimed"), said.npos) << said;
    EXPECT_NE(said.find("Already claimed"), said.npos) << said;
    EXPECT_NE(said.find("That takes 90 activity"), said.npos) << said;
}

// Whoever presses a row of the day's list is never met by silence, whatever his level. Who is asked for what he can't do yet says from
// which level on, and for what isn't on now when that is.
TEST(Schedule, EachRowLeadsToAnAnswer) {
    const char* tabs[] = {"日常任务 | Daily", "限时活动 | Limited", "帮派活动 | Gang", "休闲活动 | Leisure"};
    for (auto language : {GamePrefs::System::chinese, GamePrefs::System::english})
        for (int level : {1, 9, 20, 45, 82}) {
            Client client{{.language = language}};
            client.heard("clock 2030-03-04T12:10+08:00");           // a Monday, and the world boss is awake
            Become(NextGuest(), "line 1, map 6, tale.quest 10151, level " + std::to_string(level));
            TimesToday(NextGuest(), Hours::merit) = 1;  // else it isn't listed
            client.heard("open Guest\nopen MyWorld\nwait 1");
            std::string way;                            // that is walked
            screens().doors["StartTraceNpc"] = [&](const std::string& place) { way = place; };
            for (auto& row : activities.all()) {
                if (row.id >= Hours::auction) break;    // in no list
                way.clear();
                client.heard(std::string("open Schedule\nwait 0.5\nfind ") + tabs[row.id / 100] + "\nkey Up\nfind " + row.title.str());
                std::string heard = client.heard("key Up\nwait 0.1");
                int map, x, z;
                if (std::sscanf(way.c_str(), "(%d,%d,%d)", &map, &x, &z) == 3) {
                    change({map, {float(x), float(z)}});
                    client.heard("wait 2");
                    heard = client.heard("key F\nwait 1");
                    for (std::string last, next; (next = client.heard("key Right")) != last; last = next) heard += next;
                }
                EXPECT_NE(heard, "") << row.title.en << " at level " << level;
                if (row.level >= 20 && row.id != Hours::merit) EXPECT_NE(row.about.str().find(Text{"{0}级起", "from level {0} on"}(row.level).str()), heard.npos) << row.title.en;
                constexpr int people = 10;              // in front of them stand places with a talk of their own
                Text when = level < row.level ? Text{"{0}级起", "from level {0} on"}(row.level) : OpensNext(Hours::Row(row.id));
                if (row.where >= people || row.id == Hours::worldBoss) EXPECT_NE(heard.find(when.str()), heard.npos) << row.title.en << " at level " << level << ": " << heard;
                while (screens().Top()->name != "MyWorld") client.heard("key Down\nwait 0.1");
            }
        }
}
