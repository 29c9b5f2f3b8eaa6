#include "client.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "quests/dungeon.hpp"
#include "quests/opening_hours.hpp"
#include "quests/quests.hpp"
#include "quests/schedule.hpp"
#include "world/team.hpp"

#include <gtest/gtest.h>

TEST(Quests, MapsAndBountiesComeFirstAndTheStoryLast) {
    Client client;
    client.heard("open Guest\nwait 0.5");
    QuestList::Reply told;
    for (u8 kind : {4, 0, 6, 7, 6}) told.quests.push_back({.kind = kind, .id = 7000 + i32(told.quests.size()), .state = 1});
    for (auto& visit : practice().visits) visit.tell<QuestList>(told);
    client.heard("wait 0.1");
    std::vector<int> order;
    for (auto& quest : home<Quests>().taken()) order.push_back(quest.id);
    EXPECT_EQ(order, (std::vector{7003, 7002, 7004, 7001, 7000}));
}

TEST(Schedule, HoursAreThoseOfThePlayersClock) {
    struct { std::string hours; int ahead; const char *zh, *en; } const table[] = {
        {"20:00-21:00@6&7", 0, "开启时间：每周六、日：20点0分到21点0分", "Open: every Saturday, Sunday, 8 PM to 9 PM"},
        {"10:30-12:00", -8 * 60, "开启时间：每日2点30分到4点0分", "Open: 2:30 AM to 4 AM"},
        {"1:15@1", -11 * 60, "开启时间：每周日：14点15分", "Open: every Sunday, 2:15 PM"},                 // there it is still the day before
        {"20:00@7", 5 * 60, "开启时间：每周一：1点0分", "Open: every Monday, 1 AM"},
        {"9", -2 * 60 - 30, "开启时间：每小时39分", "Open: every hour at 39 minutes"},
        {"", 0, "", ""},
    };
    for (auto& [hours, ahead, zh, en] : table) EXPECT_EQ(OpeningHours(hours, ahead), Text(zh, en)) << hours;
}

TEST(Schedule, LimitsDependOnTheDayAndTheLevel) {
    Client client;
    struct { int activity, level, weekday, most; } const table[] = {
        {103, 50, 3, 5}, {103, 50, 4, 0}, {117, 50, 6, 5}, {104, 50, 5, 1}, {111, 50, 1, 0}, {23, 69, 1, 0}, {23, 84, 1, 1}, {23, 85, 1, 2}, {23, 160, 1, 6},
    };
    for (auto& [activity, level, weekday, most] : table) EXPECT_EQ(Today().Most(activity, level, weekday), most) << activity << " at " << level;
}

// Somebody who stands in a dungeon of the practice world, and what its server says there by itself.
struct Delver : Client {
    explicit Delver(int dungeon) { heard("open Guest\nopen MyWorld\nwait 1\nopen SelectFuben " + std::to_string(dungeon) + "\nwait 2"); }
    template <class M> void told(const typename M::Reply& reply) {
        for (auto& visit : practice().visits) visit.tell<M>(reply);
    }
    bool has(const std::string& line) const { return out.str().find(line) != std::string::npos; }         // since the last script
    std::optional<Place> placeOf(const std::string& sound) const {                                        // where it was heard last
        std::string all = out.str();
        size_t at = all.rfind(sound), place = all.find('@', at);
        if (at == all.npos || place > all.find('\n', at)) return {};
        return Place{std::stof(all.substr(place + 1)), std::stof(all.substr(all.find(',', place) + 1))};
    }
};

TEST(EightGates, WhoRunsToThreeRingsWins) {
    Delver client(4);
    client.told<StartGame>({StartGame::ringHunt});
    client.heard("wait 0.2");
    for (int ring = 0; ring < 3; ++ring) {
        auto place = client.placeOf("Surround/ring");
        ASSERT_TRUE(place) << ring;
        home().at = *place;
        EXPECT_TRUE(client.heard("wait 0.1").ends_with("Ring found, 5 points\n"));
    }
    EXPECT_TRUE(client.has("send 2505 31 75 02 10")) << client.out.str();
    client.told<StartGame>({StartGame::ringHunt});
    EXPECT_EQ(client.heard("wait 50\nkey Right\nkey Down").substr(0, 8), "Run into");
    client.heard("wait 11");
    EXPECT_TRUE(client.has("send 2505 31 75 02 00")) << "the time is up";
}

TEST(EightGates, WhoShootsWhenStepsAreStraightAheadWins) {
    Delver client(4);
    Place before = home().at;
    client.told<StartGame>({StartGame::shooting});
    for (int tick = 0; tick < 600 && !client.has("send 2505"); ++tick) {
        auto steps = client.placeOf("Pace/gravel");
        client.heard(steps && steps->x > 52 && steps->x < 55 ? "key Up\nwait 0.5" : "wait 0.1");
    }
    EXPECT_TRUE(client.has("send 2505 31 75 01 10")) << client.out.str();
    EXPECT_EQ(distance(home().at, before), 0);
}

TEST(Dungeons, OnlyWhoNeitherLeadsNorFollowsIsAsked) {
    struct { bool leads, follows; const char *keys, *sent; } const table[] = {
        {true, false, "", "02"}, {false, true, "", "02"}, {false, false, "key Right\nkey Up", "02"}, {false, false, "key Right\nkey Right\nkey Up", "01"}, {false, false, "key Down", ""},
    };
    for (auto& [leads, follows, keys, sent] : table) {
        Client client;
        client.heard("open Guest\nopen MyWorld\nwait 1");
        TeamInfo captain{.id = 900001, .isCaptain = true}, me{.id = home().RoleId, .isCaptain = leads, .isFollow = follows};
        home<Team>().TeamMemberList = leads ? std::vector{me} : std::vector{captain, me};
        for (auto& visit : practice().visits) visit.tell<ChooseDungeon>({"x", 1, 30, 0});
        std::string said = client.heard(std::string("wait 0.2\n") + keys + "\nwait 0.2"), all = client.out.str();
        EXPECT_EQ(said.find("Do you agree") != said.npos, !leads && !follows) << said;
        std::string answer = "send 2508 01 00 00 00 01 78 ";
        EXPECT_EQ(all.find(answer + sent) != all.npos, *sent != 0) << all;
    }
}

TEST(Dungeons, ARefusalOfOthersClosesTheQuestion) {
    Client client;
    client.heard("open Guest\nopen MyWorld\nwait 1");
    for (auto& visit : practice().visits) visit.tell<ChooseDungeon>({"x", 1, 30, 0});
    client.heard("wait 0.2");
    for (auto& visit : practice().visits) visit.tell<AgreeToDungeon>({"Yun He says no"});
    client.heard("wait 0.2");
    EXPECT_EQ(screens().Top()->name, "MyWorld");
    EXPECT_FALSE(client.out.str().find("send 2508") != std::string::npos);
}
