#include "client.hpp"
#include "common/travel.hpp"
#include "player.hpp"
#include "world/orientation.hpp"
#include "world/travel.hpp"
#include "world/world.hpp"

#include <gtest/gtest.h>

// A yard of 100 × 100: a house, a fence across all of it with a gate, and a closed room in the north-east.
constexpr auto yard = R"(map 1 0,0,100,100
region yard 0,0,100,100 gravel | 院子 | Yard
region pond 20,10,20,10 water | 池塘 | Pond
region planks 4,4,4,4 dirt
wall house 40,20,20,10 | 药铺 | Pharmacy
wall west 0,60,80,2
wall east 90,60,10,2
gate door 80,60,10,2 | 大门 | Gate
wall room1 80,80,20,2
wall room2 80,82,2,18
npc 7 50,33,2 nav | 药商 | Medicine merchant
npc 8 95,95,2 nav | 囚徒 | Prisoner
)";

struct Walking : testing::Test {
    Client client{{.language = GamePrefs::System::chinese}};

    Walking() {
        std::filesystem::create_directories(client.folder / "Patch/Maps");
        std::ofstream(client.folder / "Patch/Maps/m1.txt") << yard;
        client.heard("open MyWorld\nwait 0.1");
        change({1, {50, 50}});
        client.heard("wait 0.1");
    }
    std::string after(const std::string& lines) {                               // where the role stands then
        client.heard(lines);
        return Text("{0},{1}")(int(std::lround(home().at.x)), int(std::lround(home().at.z))).en;
    }
    std::string sounds(const std::string& lines) {
        client.heard(lines);
        std::string all;
        std::istringstream heard(client.out.str());
        for (std::string time, line; heard >> time && std::getline(heard, line);)
            if (line.starts_with(" sound ")) all += line.substr(7) + "\n";
        return all;
    }
};

TEST_F(Walking, WallsStopTheRoleButNothingKeepsIt) {
    struct {
        const char* what;
        Place from;
        float heading;
        const char *keys, *to;
    } table[] = {
        {"straight on", {10, 10}, 90, "hold W 1", "18,10"},
        {"backwards and to the left", {20, 30}, 0, "hold S+A 1", "14,24"},
        {"forwards wins", {10, 10}, 0, "hold W+S+A+D 1", "4,16"},
        {"against a wall", {50, 15}, 0, "hold W 2", "50,20"},
        {"along it", {50, 18}, 45, "hold W 2", "61,21"},
        {"to the edge of the map", {95, 10}, 90, "hold W 2", "100,10"},
        {"out of a wall", {50, 25}, 270, "hold W 2", "34,25"},
        {"back from nowhere", {110, 10}, 270, "hold W 2", "94,10"},
    };
    for (auto& row : table) {
        change({0, row.from, row.heading});
        EXPECT_EQ(after(row.keys), row.to) << row.what;
    }
}

TEST_F(Walking, WhateverIsLiftedOrLostStopsTheRole) {
    const char* table[][2] = {                  // it walks or turns, then it doesn't
        {"hold W 1", ""},
        {"touch 1 640 100\nwait 0.6\ntouch 1 640 150\nwait 0.5", "lift 1"},
        {"touch 2 640 100\nwait 0.6\ntouch 2 640 150\nwait 0.5", "focus off\nfocus on"},
        {"key Ctrl+Q\ntouch 3 100 100\nwait 0.1\ntouch 3 100 150\nwait 0.5", "lift 3"},        // touch browsing, from here on
        {"touch 4 100 100\nwait 0.1\ntouch 4 100 150\nwait 0.5", "pause\nresume"},
        {"touch 5 100 100\nwait 0.1\ntouch 5 100 150\nwait 0.5", "open Setting\nkey Down"},
        {"touch 6 1000 100\nwait 0.1\ntouch 6 1010 100\nwait 0.5", "focus off\nfocus on"},
    };
    for (auto& [begin, end] : table) {
        change({0, {10, 10}});
        std::string moved = after(begin);
        EXPECT_TRUE(moved != "10,10" || home().heading) << begin;
        std::string stopped = after(std::string(end) + "\nwait 0.1");
        float heading = home().heading;
        EXPECT_EQ(after("wait 1"), stopped) << begin << "\n" << end;
        EXPECT_EQ(home().heading, heading) << begin << "\n" << end;
    }
}

TEST_F(Walking, WaysLeadRoundWallsOrASentenceTellsWhyNot) {
    struct {
        const char *what, *to, *at, *said;
        std::function<void()> meanwhile = {};
    } table[] = {
        {"round the house", "(0,50,10)", "49,11", ""},
        {"into the house", "(0,50,25)", "50,18", ""},
        {"through the gate", "(0,50,90)", "51,89", ""},
        {"out of the map", "(0,50,5000)", "50,98", ""},
        {"into a closed room", "(0,95,95)", "50,98", "走不到那里\n"},
        {"the gate shuts on the way", "(0,50,10)", "80,62", "走不到那里\n", [] { world().map.shut("door", true); }},
        {"nowhere", "(0,a,10)", "80,62", "找不到目的地\n"},
    };
    for (auto* setting : {&prefs().IsSpeakDir, &prefs().IsSpeakRegion}) *setting = false;
    for (auto& row : table) {
        std::string said = client.heard(std::string("open StartTraceNpc ") + row.to + "\nwait 1");
        if (row.meanwhile) row.meanwhile();
        EXPECT_EQ(said + client.heard("wait 29"), row.said) << row.what;
        EXPECT_EQ(after(""), row.at) << row.what;
    }
}

TEST_F(Walking, HeadingsAreSaidAsEightOrBetweenThem) {
    const std::pair<float, const char*> words[] = {
        {357, "北"}, {354, "北偏西"}, {355, "北偏西"}, {40, "北偏东"}, {44, "东北"}, {50, "东偏北"}, {180, "南"}};
    for (auto& [heading, word] : words) {
        home().heading = heading;
        EXPECT_EQ(GetDirectionTts(true).zh, word) << heading;
    }
    const float turns[][3] = {
        {0, 315, 45}, {44.6f, 0, 90}, {22.5f, 0, 45}, {314.6f, 270, 0}, {359.9f, 315, 45}, {100, 90, 135}};      // left, right
    for (auto& [from, left, right] : turns) {
        home().heading = from;
        TurnLeft();
        EXPECT_EQ(home().heading, left) << from;
        home().heading = from;
        TurnRight();
        EXPECT_EQ(home().heading, right) << from;
    }
}

TEST_F(Walking, WhatLiesAheadIsNamedWithItsDistance) {
    struct {
        Place from;
        float heading;
        const char* said;
    } table[] = {
        {{50, 10}, 0, "药铺10米北"},
        {{10, 15}, 90, "池塘10米东"},
        {{25, 15}, 90, "院子15米东"},                                            // out of the pond; the house isn't in the way
        {{2, 6}, 90, "东"},                                                       // planks without a name, then nothing for 50
        {{50, 45}, 180, "药商10米南"},
        {{50, 33}, 180, "药铺3米南"},                                            // one stands with him
        {{85, 55}, 0, "障碍物25米北"},                                           // through the open gate
        {{50, 64}, 0, "障碍物36米北"},                                           // the end of the map
        {{50, 62}, 270, "障碍物50米西"},
    };
    for (auto& row : table) {
        change({0, row.from, row.heading});
        client.heard("wait 0.1");
        EXPECT_EQ(client.heard("key R"), std::string(row.said) + "\n");
    }
}

TEST_F(Walking, ATargetOnAnotherMapIsFlownTo) {
    struct {
        int here;
        const char *target, *heard;
    } table[] = {
        {3, "[6,300,250]", "send 2499 0F 00 00 00"},
        {3, "(6,529,0)", "send 2499 03 00 00 00"},
        {3, "(2,10,10)", "send 2499 0B 00 00 00"},
        {3, "(9,10,10)", "send 2499 07 00 00 00"},
        {3, "(12,10,10)", "目标地图不支持任务追踪"},
        {3, "(6,10)", "找不到目的地"},
        {11, "(6,10,10)", "当前地图不支持任务追踪"},
        {150, "(0,10,10)", "当前地图不支持任务追踪"},
        {255, "(6,10,10)", "send 2530 C0 C6 2D 00 C0 C6 2D 00 00 00 06"},
    };
    for (auto& row : table) {
        home().CurMapId = row.here;
        client.heard(std::string("open StartTraceNpc ") + row.target);
        EXPECT_TRUE(client.transcript.heard(row.heard)) << row.here << " " << row.target;
        client.heard("key Q\nwait 0.5\nhold Q 0.1");                            // whoever moves the role wants something else
        EXPECT_EQ(world().role.TraceNpcData, "") << row.here;
    }
    home().CurMapId = 1;
    client.heard("open StartTraceNpc (6,300,340)\nwait 25");
    EXPECT_EQ(after(""), "301,338");
}

TEST_F(Walking, ABattleInterruptsWalksAndKeepsMapChangesWaiting) {
    StartAutomove({50, 10});
    std::string before = after("wait 1.5");
    client.game.isInBattle = true;
    EXPECT_EQ(after("wait 2"), before);
    client.game.isInBattle = false;
    EXPECT_EQ(after("wait 0.9"), before);
    before = after("wait 9");                                                   // then the walk goes on
    EXPECT_EQ(before, "49,11");

    client.game.isInBattle = true;
    std::string order;
    change({2, {100, 100}, 0, {}, [&] { order += "2"; }});
    change({3, {1e9, NAN}, 0, {}, [&] { order += "3"; }});
    EXPECT_EQ(after("hold W 2"), before);
    EXPECT_EQ(std::pair(home().CurMapId, order), std::pair(3, std::string()));
    client.game.isInBattle = false;
    client.heard("wait 0.1");
    EXPECT_EQ(order, "23");
    EXPECT_TRUE(world().map.file.area.holds(home().at));
}

TEST_F(Walking, StepsMountAndPetAreHeard) {
    change({0, {10, 40}, 0});
    client.heard("wait 5");                             // whoever came by has been heard
    EXPECT_EQ(sounds("hold W 0.4"), "Sound/Pace/gravel1\nSound/Pace/gravel2\n");
    home().HorseId = 1;
    EXPECT_EQ(sounds("wait 0.1\nhold W 0.2"), "Sound/Surround/horse\nSound/Pace/hoof1\n");
    home().HorseId = 0;
    home().BattlePet = 1;
    prefs().IsPetFollow = true;
    client.heard("wait 0.1");
    std::string steps = sounds("hold S 2");
    EXPECT_NE(steps.find("Sound/Pace/pawgravel1 @10,4"), steps.npos) << steps;       // it sets out once the role is five units away
    prefs().IsPetFollow = false;
    EXPECT_EQ(sounds("hold S 1").find("@"), steps.npos);
}

TEST_F(Walking, WhoeverTurnsHearsWhereToAsLongAsTheKeyIsDown) {
    client.transcript.takesTime = true;
    client.heard("wait 9");
    Say("今天晚上八点在玉虚山下有一场大比武，请各位侠士准时参加，带好金创药和凝神露", Saying::news);
    client.heard("wait 2");
    EXPECT_EQ(client.heard("hold E 2.5\nwait 0.5"), "东北\n东\n东南\n南\n西南\n西\n西北\n障碍物10米北偏西\n");
}

TEST_F(Walking, WhoeverStopsAndTurnsHearsWhatLiesAheadAtOnce) {
    client.transcript.takesTime = true;
    prefs().IsSpeakPos = true;
    client.heard("wait 9");
    EXPECT_EQ(client.heard("hold W 0.5\nhold W+E 0.2\nhold E 0.3\nwait 0.1"), "院子50 ， 55\n东北\n障碍物12米东偏北\n");
}

TEST_F(Walking, WhoeverWalksHearsHisFriends) {
    client.transcript.takesTime = true;
    client.heard("wait 9");
    Say("小雨说：你在哪里？", Saying::chat, Channel::chat);
    EXPECT_NE(client.heard("hold W 6").find("小雨"), std::string::npos);
}

TEST_F(Walking, WhereOneHasComeIsHeardAfterAllThatHasLedThere) {
    client.transcript.takesTime = true;
    game().routines.start([]() -> Routine {
        co_await wait(9);
        Msg({"探险结束，获得30冒险积分，兑换成3枚冒险勋章，获得1782经验，宠物获得702经验，获得22950仙币", ""});
        change({2, {100, 100}});
    }());
    EXPECT_TRUE(client.heard("wait 30").ends_with("仙币\n月华林，渡音坪\n")) << client.out.str();
}
