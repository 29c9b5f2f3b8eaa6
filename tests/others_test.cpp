#include "client.hpp"
#include "common/people.hpp"
#include "common/travel.hpp"
#include "core/prefs.hpp"
#include "platform/sound_file.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "world/fly.hpp"
#include "world/players.hpp"
#include "world/positions.hpp"
#include "world/team.hpp"
#include "world/team_messages.hpp"
#include "world/world.hpp"

#include <gtest/gtest.h>

// The role stands at (100, 100) on map 2, alone but for those whom a test brings.
struct Others : testing::Test {
    Client client{{.language = GamePrefs::System::chinese}, R"({"disturbances": "delay 2554 60"})"};
    Role& role;

    Others() : role(entered()) {
        role.map = 2;
        change({2, {100, 100}});
        client.heard("wait 4");
    }
    Role& entered() {
        prefs().IsSpeakRegion = false;
        client.heard("open MyWorld\nwait 0.5");
        return *practice().visits.back().role;
    }
    void come(u32 id, const std::string& name, Place at, u16 mount = 0) {
        role.tell<PlayersHere>({{{id, name, 1, sent(at), mount}}});
        client.heard("wait 0.05");
    }
    static Positions::Seen seen(u32 id, Place at, int speed = 0, bool fights = false) {
        auto [x, z] = sent(at);
        return {.player = id, .motion = u16(speed << 9 | fights << 13), .place = u64(z) << 28 | u64(x)};
    }
    int count(const std::string& lines, const std::string& what) {
        client.heard(lines);
        int found = 0;
        std::string all = client.out.str();
        for (size_t at = 0; (at = all.find(what, at)) != all.npos; ++at) ++found;
        return found;
    }
    std::string around() {
        std::string names;
        for (auto& player : home<Players>().items()) names += player.roleName.str() + ";";
        return names;
    }
};

TEST_F(Others, NamesAreHeardWithoutTheirMarks) {
    const char* table[][3] = {                          // sent, heard, gang
        {"林雨", "林雨", ""},
        {"@青云_林雨", "青云_林雨", "青云"},
        {"$林雨", "林雨", ""},
        {"林雨\n437", "林雨，当前地图不能进行此操作", ""},
        {"\n437", "\n437", ""},
        {"__", "__", ""},
        {"@", "", ""},
    };
    for (auto& [sent, name, gang] : table) {
        come(77, sent, {90, 100});
        EXPECT_EQ(around(), std::string(name) + ";") << sent;
        EXPECT_EQ(home<Players>().playerList[77].gang, gang) << sent;
    }
}

TEST_F(Others, PlacesAreToldOnlyWhenTheyChangeAndTenTimesASecond) {
    change({3, {100, 100}});
    change({2, {100, 100}});
    EXPECT_EQ(count("wait 2", "send 2500"), 1);         // where it has been put
    EXPECT_EQ(count("hold Q 0.5", "send 2500"), 0);     // it only turns
    home().heading = 0;
    EXPECT_GE(count("hold S 0.5", " B4 10\n"), 3);      // at 8 to the south, though it looks north
    int told = count("hold W 2\nwait 1", "send 2500");
    EXPECT_GE(told, 16);
    EXPECT_LE(told, 21);
    EXPECT_EQ(home<Players>().playerList.size(), 0u);
    EXPECT_NEAR(role.at.x, home().at.x, 0.1);           // the last report says where it stopped
    EXPECT_NEAR(role.at.z, home().at.z, 0.1);
}

TEST_F(Others, EachHidingModeShowsWhomItSays) {
    home<Team>().TeamMemberList = {{.id = 1001, .isCaptain = true}, {.id = 1002}};
    for (u32 id : {1001, 1002, 1003}) come(id, std::to_string(id), {90, 100});
    const char* modes[] = {"1001;1002;1003;", "1001;1002;", "1001;", "", "1001;1003;"};
    for (int mode = 0; mode < 5; ++mode) {
        prefs().IsHidePlayer = mode;
        EXPECT_EQ(around(), modes[mode]) << mode;
    }
    prefs().IsHidePlayer = 0;
    role.tell<Positions>({.seen = {seen(1003, {91, 100})}});
    client.heard("wait 0.05");
    EXPECT_EQ(around(), "1003;");                       // whom the server doesn't name is out of sight
}

TEST_F(Others, WhoWalkedThroughThemWhenTheyLeftIsNotLeftInSilence) {
    for (auto* key : {"Right", "Left", "Up"}) {
        come(1001, "林雨", {90, 100});
        client.heard("find 周围玩家\nkey Up");
        role.tell<PlayerLeft>({1001});
        client.heard("wait 0.1");
        EXPECT_EQ(client.heard(std::string("key ") + key), "周围玩家列表空\n") << key;
    }
}

TEST_F(Others, WhateverTheServerSaysOfPlacesTheClientGoesOn) {
    come(1001, "林雨", {90, 100});
    Positions::Reply frame{.frame = ~u64(0), .seen = {seen(1001, {20'000, 20'000}, 15), seen(4'000'000'000, {1, 1}), seen(home().RoleId, {5, 5})}};
    Bytes whole = body(frame);
    auto cutAt = [&](size_t length) {
        role.visit->send({.id = Positions::id, .body = Bytes(whole.begin(), whole.begin() + long(length))});
    };
    for (size_t length = 0; length < whole.size(); ++length) cutAt(length);
    role.visit->send({.id = Positions::id, .body = {1, 0, 0, 0, 0, 0}});
    EXPECT_EQ(client.heard("wait 3"), "");
    EXPECT_EQ(around(), "林雨;");
    cutAt(whole.size());
    role.visit->send({.id = PlayersHere::id, .body = {0xff, 0xff, 1, 2, 3}});
    role.tell<PlayerLeft>({12345});
    EXPECT_EQ(client.heard("wait 2"), "");
    EXPECT_EQ(around(), "林雨;");
    auto at = home<Players>().playerList[1001].at;
    EXPECT_LE(at.x, 1000);
    EXPECT_LE(at.z, 1000);
    EXPECT_EQ(home().at.x, 100);

    client.game.isInBattle = true;                      // in its order: a change of map may be waiting, too
    role.tell<Positions>({.corrects = true, .at = sent({104, 100})});
    client.heard("wait 0.1");
    EXPECT_EQ(home().at.x, 100);
    client.game.isInBattle = false;
    client.heard("wait 0.1");
    EXPECT_EQ(home().at.x, 104);
    EXPECT_EQ(around(), "");                            // until the next list
}

TEST_F(Others, ACrowdIsHeardAsAFewWhoWalk) {
    for (u32 id = 1; id <= 100; ++id) come(id + 1000, std::to_string(id), {100 + float(id % 10) * 2, 100 + float(id) / 5});
    int steps = 0;
    for (int tenth = 0; tenth < 50; ++tenth) {
        Positions::Reply frame;
        for (u32 id = 1; id <= 100; ++id)
            frame.seen.push_back(seen(id + 1000, {100 + float(id % 10) * 2 + float(tenth) * 0.6f, 100 + float(id) / 5}, 6));
        role.tell<Positions>(frame);
        steps += count("wait 0.1", "sound Sound/Pace/");
    }
    EXPECT_GT(steps, 10);
    EXPECT_LT(steps, 5 * 15);                           // in five seconds
}

TEST_F(Others, ThirtyThousandAtOnceAreACrowd) {
    PlayersHere::Reply here;
    for (u32 id = 1; id <= 30'000; ++id) here.all.push_back({id + 1000, std::to_string(id), 1, sent({100, 100}), 0});
    role.tell<PlayersHere>(here);
    client.heard("wait 0.1");
    EXPECT_EQ(home<Players>().items().size(), 500u);
    EXPECT_TRUE(home<Players>().inSight(5000)) << "who leads the role, say";
}

TEST_F(Others, WhoWasFarAwayAmongHundredsIsStillKnownWhenHeComes) {
    for (u32 first : {1000, 1300}) {
        PlayersHere::Reply here;
        for (u32 id = first; id < first + 300; ++id) here.all.push_back({id, std::to_string(id), 1, sent({100, 100}), 0});
        role.tell<PlayersHere>(here);
        role.tell<Positions>({.seen = {seen(first, {100, 100}, 0)}});
        client.heard("wait 0.1");
    }
    role.tell<Positions>({.seen = {seen(1100, {100, 100}, 0)}});
    client.heard("wait 0.1");
    EXPECT_EQ(home<Players>().items().size(), 1u);
}

TEST_F(Others, WhoRunsIntoAFightingOpponentIsToldOnce) {
    home().GangName = "青云";
    struct {
        const char *name, *said;
        bool fights;
    } table[] = {{"@赤焰_林雨", "对方正在战斗中\n", true}, {"@赤焰_林雨", "", false}, {"@青云_林雨", "", true}, {"赤焰_林雨", "", true}};
    for (auto& [name, said, fights] : table) {
        come(1001, name, {90, 100});
        std::string heard;
        for (Place at : {Place{100, 100.5f}, Place{100, 100.6f}, Place{90, 100}}) {
            role.tell<Positions>({.seen = {seen(1001, at, 0, fights)}});
            heard += client.heard("wait 1");
        }
        EXPECT_EQ(heard, said) << name << fights;
    }
}

TEST_F(Others, EachLineOfAMapHasItsOwnPlayers) {
    role.map = 6;
    role.at = {300, 300};
    change({6, {300, 300}});
    client.heard("wait 0.5");
    EXPECT_NE(around().find("陆行舟;"), std::string::npos);
    std::string last = "key Shift+Right\n";             // the lines are the last of what one wants to know
    for (int i = 0; i < 4; ++i) last += last;
    EXPECT_TRUE(client.heard(last).ends_with("分线列表，共1项\n"));
    EXPECT_EQ(client.heard("key Shift+Up"), "2线\n");
    EXPECT_EQ(client.heard("key Shift+Up\nwait 0.5"), "主城，2线\n");
    EXPECT_EQ(client.heard("key Shift+Up\nwait 0.5"), "1线\n");      // one press too many only says what is there now
    EXPECT_EQ(around(), "顾长风;");
    EXPECT_EQ(home().mapLineList, std::vector<u8>{1});
    client.heard("key Shift+Down\nkey Shift+Alt+Left");
    EXPECT_EQ(client.heard("key Shift+Left"), "主城，2线\n");
    home().CurMapId = 101;
    EXPECT_EQ(client.heard(last).find("分线"), std::string::npos);
}

TEST_F(Others, ChangesOfTheTeamAreTold) {
    using Member = OwnTeam::Member;
    u32 me = home().RoleId;
    auto one = [](u32 id, const char* name, u8 presence) { return Member{id, 30, name, presence, 1, 4, 2}; };
    Member own = one(me, "我", 2), ownCaptain = one(me, "我", 18);
    struct {
        std::vector<Member> team;
        std::string said;
    } table[] = {
        {{own, one(5, "李明", 18)}, "组队成功\n"},
        {{own, one(5, "李明", 17)}, "队伍成员李明已托管\n"},
        {{own, one(5, "李明", 18)}, "队伍成员李明已上线\n"},
        {{own, one(5, "李明", 18), one(6, "李明明", 2), one(7, "周舟", 0)}, "李明明周舟加入队伍\n"},
        {{own, one(5, "李明", 0), one(6, "李明明", 18), one(7, "周舟", 0)}, "队伍成员李明已离线\n李明明成为队长\n"},
        {{own, one(6, "李明明", 18), one(7, "周舟", 0)}, ""},
        {{ownCaptain}, ""},
        {{}, "你已经离开队伍\n"},
    };
    for (auto& [members, said] : table) {
        OwnTeam::Reply team{.team = "t"};
        team.members.assign(members.begin(), members.end());
        role.tell<OwnTeam>(team);
        EXPECT_EQ(client.heard("wait 1.2"), said);
        if (!members.empty()) EXPECT_EQ(home<Team>().TeamMemberList[0].isCaptain, true);
    }
}

TEST_F(Others, OneJoinsTheCaptainWhereThatCanBe) {
    const Text apart{"你和队长不在同一地图类型，无法传送"}, question{"你和队长不在同一个地图，是否传送到队长所在地图"};
    struct {
        int type, map, captainsType, captainsMap;
        bool forced;
        std::string heard;
    } table[] = {
        {4, 2, 4, 2, false, "send 2554 01"},
        {1, 0, 1, 55, false, "send 2554 01"},
        {1, 7, 1, 55, false, apart.zh},
        {4, 2, 2, 3, true, apart.zh},                   // into a dungeon
        {2, 3, 4, 2, true, apart.zh},
        {4, 2, 4, 4, false, question.zh},
        {4, 2, 4, 4, true, "send 2499 0D 00 00 00"},
        {4, 2, 4, 77, true, "没有这个传送点"},          // nobody flies there
    };
    for (auto& row : table) {
        home<Team>().TeamMemberList = {{.id = 5, .mapType = row.captainsType, .mapID = row.captainsMap, .isCaptain = true},
                                      {.id = home().RoleId, .mapType = row.type, .mapID = row.map}};
        screens().doors["Join"] = [&](auto&) { AutoFollowTeam(row.forced); };
        EXPECT_GE(count("open Join\nwait 1", row.heard), 1) << row.heard << " " << row.captainsMap;
        if (row.heard == question.zh)                   // it is asked once, and waits for its answer
            client.heard("open Join\nkey Down\nfind 取消\nkey Up");
    }
    EXPECT_EQ(client.heard("wait 25"), "");             // and nothing is said twice
}

TEST_F(Others, WhoIsLedHearsWhereHeIsOnceTheCaptainRests) {
    prefs().IsSpeakPos = true;
    prefs().IsSpeakDir = false;
    home<Team>().TeamMemberList = {{.id = 77, .isCaptain = true}, {.id = home().RoleId, .isFollow = true}};
    come(77, "林雨", {100, 100});
    role.tell<Positions>({.seen = {seen(77, {109, 100}, 8)}});
    EXPECT_EQ(client.heard("wait 3"), "");
    role.tell<Positions>({.seen = {seen(77, {115, 100})}});
    EXPECT_TRUE(client.heard("wait 3").ends_with("113 ， 100\n"));
}

TEST_F(Others, OneOfThemIsFollowedUntilTheRoleIsMovedByHand) {
    Place there{120, 100}, back{100, 100};
    screens().doors["Follow"] = [](auto&) { FollowPlayer(78); };
    EXPECT_EQ(client.heard("open Follow"), "你距离目标太远了\n");
    come(77, "林雨", there);
    FollowPlayer(77);
    client.heard("wait 4");
    EXPECT_LE(distance(home().at, there), 2.1);
    home<Players>().playerList.at(77).at = back;
    client.heard("wait 1\nhold W 1\nwait 3");
    EXPECT_GT(distance(home().at, back), 5);
    FollowPlayer(77);
    client.heard("wait 1");
    home<Players>().HideAllPlayer();
    client.heard("wait 0.5");
    EXPECT_FALSE(world().role.isAutoMoving());
}

TEST_F(Others, WhoFollowsSomebodyWhoWalksOnCanStopByHand) {
    come(77, "林雨", {60, 100});
    FollowPlayer(77);
    game().routines.start([](Others& test) -> Routine {
        for (float x = 60;; x += 0.8f) {
            test.role.tell<Positions>({.seen = {test.seen(77, {x, 100}, 8)}});
            co_await wait(0.1);
        }
    }(*this));
    client.heard("wait 3");
    EXPECT_TRUE(world().role.isAutoMoving());
    client.heard("hold S 0.5\nwait 1");
    EXPECT_FALSE(world().role.isAutoMoving());
}

TEST_F(Others, WhoMountsOnTheWayStillFollows) {
    come(77, "林雨", {100, 140});
    FollowPlayer(77);
    client.heard("wait 1");
    home().HorseId = 1;
    std::string heard = client.heard("wait 6");
    EXPECT_LE(distance(home().at, {100, 140}), 2.1) << heard;
    home<Players>().playerList.at(77).at = home<Players>().playerList.at(77).to = {100, 100};
    client.heard("wait 1");
    world().role.SetRolePos({100, 130}, 0);
    heard = client.heard("wait 6");
    EXPECT_LE(distance(home().at, {100, 100}), 2.1) << heard;
}

TEST(Team, AFingerThatSpeaksToItWalksNobody) {
    auto words = std::filesystem::temp_directory_path() / "driftmoor-said.wav";
    writeSound(words, {1, 16000, std::vector<short>(160'000, 99)});
    Client client{{}, R"({"microphone": ")" + words.string() + "\"}"};
    client.heard("open MyWorld\nwait 0.5");
    change({2, {100, 100}});
    client.heard("wait 4");
    home<Team>().TeamMemberList = {{.id = 5, .isCaptain = true}, {.id = home().RoleId}};
    prefs().IsTouchTts = false;
    StartAutomove({130, 100});
    client.heard("wait 1\ntouch 1 640 450\nwait 0.3\ntouch 1 640 465\nwait 1");
    EXPECT_TRUE(IsRecordingVoice()) << client.out.str();
    EXPECT_TRUE(world().role.isAutoMoving());
    client.heard("touch 1 640 510\nwait 0.2");         // so far away it is no longer meant
    EXPECT_FALSE(world().role.isAutoMoving());
    std::filesystem::remove(words);
}

TEST(Team, WhoLeftItForAWhileIsLedBackWhenTheCaptainCalls) {
    Client client{{.language = GamePrefs::System::chinese}, R"({"practice_team": 1})"};
    prefs().IsSpeakRegion = false;
    client.heard("open MyWorld\nwait 2");
    EXPECT_TRUE(IsFollowTeam());
    net().ask<FollowTeam>({2}, [](auto&) {});
    client.heard("wait 0.5");
    EXPECT_FALSE(IsFollowTeam());
    GoFlyTo(12);
    client.heard("wait 4");
    EXPECT_EQ(home().CurMapId, 3);
    practice().visits.back().role->tell<CallBackTeam>({4, 6});
    practice().visits.back().role->tell<CallBackTeam>({4, 6});         // who calls again asks once
    EXPECT_EQ(client.heard("wait 1"), "队长召唤你回到队伍，是否马上回到队伍？\n");
    EXPECT_EQ(client.heard("wait 18"), "你跟着陆行舟走\n");
    EXPECT_EQ(home().CurMapId, 6);
    EXPECT_TRUE(IsFollowTeam());
}

TEST_F(Others, WhetherToGoToTheCaptainIsAskedWhenItIsHeard) {
    client.transcript.takesTime = true;
    screens().doors["Join"] = [&](auto&) {
        game().routines.start([](Others& test) -> Routine {            // nothing that the player has done
            co_await wait(2);
            Msg({"今天晚上八点在主城广场有一场盛大的庙会"});
            co_await wait(2);
            home<Team>().isSendTeamChat = true;
            test.role.tell<OwnTeam>({.members = {{5, 40, "苏", 18, 1, MapType::openWorld, 4}, {test.role.id, 40, "我", 2, 1, MapType::openWorld, 2}}, .team = "t"});
        }(*this));
    };
    client.heard("open Join\nwait 4.5");
    EXPECT_EQ(count("key Right\nkey Up\nwait 0.5", "send 2499"), 0);
    EXPECT_EQ(count("wait 9\nfind 确定\nkey Up\nwait 0.5", "send 2499"), 1);
}

TEST(Team, WhereItsCaptainIsWaitsForTheBattlesEnd) {
    Client client;
    client.heard("open MyWorld\nwait 2\nopen PracticeBattle\nwait 1");
    practice().visits.back().role->tell<OwnTeam>({.members = {{5, 40, "Su", 18, 1, MapType::openWorld, 3}, {home().RoleId, 40, "I", 2, 1, MapType::openWorld, 6}}, .team = "t"});
    client.heard("wait 1");
    EXPECT_EQ(screens().Top()->name, "Battle");
}
