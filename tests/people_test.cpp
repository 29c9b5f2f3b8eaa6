#include "client.hpp"
#include "common/travel.hpp"
#include "core/prefs.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "world/guide.hpp"
#include "world/npcs.hpp"
#include "world/talks.hpp"
#include "world/team.hpp"
#include "world/world.hpp"

#include <gtest/gtest.h>

// Somebody stands beside the merchant of the town, and the server says what the test wants.
struct People : testing::Test {
    Client client{{.language = GamePrefs::System::chinese}};
    std::vector<AnswerNpc::Request> answers;

    People() {
        client.heard("open MyWorld\nwait 1");
        home().at = {331, 330};
        client.heard("wait 0.1");
        practice().answer<AnswerNpc>([this](auto& answer, Role&) { answers.push_back(answer); });
    }
    void says(const NpcTalk& talk) {
        practice().answer<MeetNpc>([talk](auto&, Role&) { return talk; });
    }
    std::vector<std::string> sent(const std::string& lines) {
        client.heard(lines);
        std::vector<std::string> all;
        std::istringstream heard(client.out.str());
        for (std::string time, line; heard >> time && std::getline(heard, line);)
            if (line.starts_with(" send ") && !line.starts_with(" send 2500")) all.push_back(line.substr(6));       // but for where one stands
        return all;
    }
    std::vector<std::string> tell(int id, const Bytes& body) {          // gives what the client sends then
        for (auto& visit : practice().visits) visit.send({.id = id, .body = body});
        return sent("wait 0.1");
    }
};

TEST_F(People, SayWhatTheServerMeans) {
    const Rows<NpcTalk::Option, u8> yes{{"<color=yellow>好</color>", 7}, {"不", u16(-1)}};
    struct {
        const char* what;
        NpcTalk talk;
        const char *keys, *heard;
        std::vector<int> answered = {};
    } table[] = {
        {"a sentence, and its answer", {.npc = 602, .words = "你好", .state = 2, .options = yes}, "key Right\nkey Up\nwait 0.1",
            "你好\n好\n", {7}},
        {"an answer that ends the talk", {.npc = 602, .words = "你好", .options = yes}, "key Right\nkey Right\nkey Up\nwait 0.1",
            "你好\n好\n不\n对话按钮\n"},
        {"a line of a group, where each answer counts", {.npc = 1303, .options = yes, .line = 40}, "key Right\nkey Right\nkey Up\nwait 0.1",
            "江声回来了。你听，它在叫下一个人的名字。\n好\n不\n", {65535}},
        {"a number that has no text", {.npc = 602, .words = "424242", .kind = NpcTalk::raw}, "key Down", "424242\n对话按钮\n"},
        {"a numbered text", {.npc = 602, .words = "129"}, "key Down", "你还没有加入帮派\n对话按钮\n"},
        {"nothing", {.npc = 602, .words = "99", .options = yes}, "wait 0.1", ""},
        {"a group without lines", {.npc = 602, .line = 999}, "wait 0.1", ""},
        {"a talk of three lines, the last with answers", {.npc = 1001, .options = yes, .kind = NpcTalk::conversation, .line = 1001},
            "key Up\nkey Up\nkey Right\nkey Up\nwait 0.1",
            "摆渡人：夜里别往江心去，水底下有人唱歌。\n访客：唱的什么？\n摆渡人：唱的是每个人的名字。昨晚唱到了你。\n好\n", {7}},
        {"a question that can't be heard yet", {.npc = 602, .options = yes, .kind = NpcTalk::question}, "wait 0.1", "尚未开放\n"},
        {"a screen", {.npc = 602, .words = "#Help"}, "key Down", "第一步\n对话按钮\n"},
    };
    client.heard("# closed: AudioQuestion\nfind 对话");
    for (auto& [what, talk, keys, heard, answered] : table) {
        answers.clear();
        says(talk);
        EXPECT_EQ(client.heard(std::string("key F\nwait 0.1\n") + keys), heard) << what;
        std::vector<int> commands;
        for (auto& answer : answers) commands.push_back(answer.command);
        EXPECT_EQ(commands, answered) << what;
    }
}

TEST_F(People, LetThroughWhoComesFromAfarToBeSentOn) {
    says({.npc = 603, .words = "去哪儿？", .options = {{"玉虚山", 7}}});
    for (auto* setting : {&prefs().IsSpeakRegion, &prefs().IsSpeakDir}) *setting = false;
    for (auto [from, heard, answered] : {std::tuple(2, "", 1), {6, "去哪儿？\n", 0}}) {
        answers.clear();
        ::change({from, {100, 100}});
        client.heard("wait 1.5");
        EXPECT_EQ(client.heard("open StartTraceNpc (6,270,300)\nwait 60"), heard) << from;
        EXPECT_EQ(int(answers.size()), answered) << from;
    }
}

TEST_F(People, HearNoAnswerFromWhoHasBeenTakenElsewhere) {
    says({.npc = 602, .options = {{"", 7}}, .kind = NpcTalk::question, .line = 2});
    for (bool stays : {true, false}) {
        answers.clear();
        client.heard("key F\nwait 0.2");
        if (!stays) ::change({2, {100, 100}});
        client.heard("wait 20");
        EXPECT_EQ(answers.size(), size_t(stays));
    }
}

TEST_F(People, EndNoConversationOfOthers) {
    auto& role = practice().roles.at(home().RoleId);
    role.tell<MeetNpc>({.npc = 1001, .options = {{"好", 7}}, .kind = NpcTalk::conversation, .line = 1001});
    client.heard("wait 0.1\nkey Up\nwait 0.1");
    role.tell<MeetNpc>({.npc = 602, .words = "你好", .state = 2});
    EXPECT_EQ(client.heard("wait 0.1\nkey Up\nwait 0.5\nkey Right\nkey Up\nwait 0.5"), "摆渡人：唱的是每个人的名字。昨晚唱到了你。\n好\n你好\n");
}

TEST_F(People, AreAnsweredOnceThoughTheServerSaysItTwice) {
    auto& role = practice().roles.at(home().RoleId);
    for (u16 command : {7, 8}) role.tell<MeetNpc>({.npc = 602, .words = "你好", .options = {{"好", command}}});
    EXPECT_EQ(client.heard("wait 0.1\nkey Right\nkey Up\nwait 0.5"), "你好\n好\n");
    role.tell<MeetNpc>({.npc = 602, .words = "你好", .options = {{"好", 9}}});
    EXPECT_EQ(client.heard("wait 0.1"), "你好\n") << "later it is a talk of its own";
}

TEST_F(People, ComeAndGoAsTheServerWants) {
    auto names = [] {
        std::string all;
        for (auto& npc : world().map.people)
            if (npc.id == 2001 || npc.id == 2003) all += npc.name.zh + " ";
        return all;
    };
    auto change = [](std::vector<std::pair<i16, u8>> npcs, std::vector<u8> kinds) {
        struct State {
            i16 npc;
            u8 state;
        };
        struct Check {
            u8 kind;
            u16 key;
        };
        struct Told {
            Rows<State, u16> npcs;
            Rows<Check, u8> checks;
        } told;
        for (auto& [npc, state] : npcs) told.npcs.push_back({npc, state});
        for (u8 kind : kinds) told.checks.push_back({kind, 0xFFFE});
        return body(told);
    };
    home<Npcs>().checkList.clear();
    tell(2522, change({{2001, 1}, {2003, 1}}, {}));
    EXPECT_EQ(names(), "守台弟子 迷路书生 ");
    home().at = {520, 337};
    EXPECT_TRUE(sent("wait 0.1").empty()) << "without a key for their kind nothing is told of them";
    tell(2536, change({{2003, 1}}, {1}));
    EXPECT_EQ(names(), "迷路书生 ") << "a new key names all who stay";
    says({.kind = NpcTalk::silence});
    EXPECT_EQ(sent("key F\nwait 0.1").at(0).substr(29), "D3 07 02 01 00 00 00 FE FF FF FF");
    tell(2522, change({{2003, 0}}, {}));
    EXPECT_EQ(names(), "");
    EXPECT_EQ(client.heard("key F\nwait 0.1"), "附近没有人可以对话\n") << "nobody is left to talk to";
    tell(2522, change({{2003, 1}}, {}));
    tell(2522, change({{2001, 1}}, {}));
    EXPECT_EQ(names(), "迷路书生 守台弟子 ") << "who comes back stands last in the list";
}

TEST_F(People, WhoHasLeftWhileTheLineWasLostIsGoneAndTheOthersNoticeNothing) {
    struct Told { ::Run<MapNpc, u8> npcs; };
    const MapNpc stays{20001, 2003, 331, 332}, leaves{20002, 2003, 331, 332};
    tell(2543, body(Told{{{stays, leaves}}}));
    auto before = world().map.people;
    home().isEntering = true;
    ::change({MapId::town, home().at, 0, {stays}});
    client.heard("wait 2");
    EXPECT_EQ(client.out.str().find("Sound/Game/duihua"), std::string::npos) << "nobody is met anew";
    std::erase_if(before, [](auto& npc) { return npc.id == 20002; });
    EXPECT_TRUE(std::ranges::equal(world().map.people, before, {}, &Npc::id, &Npc::id));
}

TEST_F(People, WhoGoesElsewhereIsFollowed) {
    auto stands = [this](i16 x, i16 z) {
        struct Told { ::Run<MapNpc, u8> npcs; };
        tell(2544, body(MapNpc{20001}));
        tell(2543, body(Told{{{{20001, 2003, x, z}}}}));
    };
    says({.npc = 2003, .words = "你好"});
    stands(340, 322);
    client.heard("key G\nfind 迷路书生\nkey Up\nwait 0.5");
    stands(322, 322);
    EXPECT_EQ(client.heard("wait 4\nkey Down"), "你好\n迷路书生\n");
    stands(340, 322);
    client.heard("key Up\nwait 0.5");
    tell(2544, body(MapNpc{20001}));
    EXPECT_EQ(client.heard("wait 4"), "迷路书生已经离开了\n");
}

TEST_F(People, OfADungeonAreMetAsItsTableSays) {
    struct Person { i16 npc; i32 x, z; std::string model; u8 type; };
    struct Created { Rows<Person> people; };
    struct State { i16 npc; u8 state; };
    struct Check { u8 kind; u16 key; };
    struct Told { Rows<State, u16> npcs; Rows<Check, u8> checks; };
    auto listed = [] {
        std::string all;
        for (auto& npc : world().map.people)
            if (npc.inList && npc.id < 10) all += npc.name.zh + " ";
        return all;
    };
    auto met = [](int npc) { return std::vector{"2503 4B 01 00 00 40 01 00 00 0" + std::to_string(npc) + " 00 01 00 00 00 00 00"}; };
    practice().emptyAnswer(2503);
    home().at = {331, 320};
    client.heard("wait 0.2");
    EXPECT_EQ(tell(2506, body(Created{{{{1, 331, 320, "13", 0x41}, {2, 331, 320, "13", 0x12}, {3, 331, 320, "13", 1}, {4, 331, 320, "13", 3}}}})), met(3));
    EXPECT_EQ(listed(), "漏下的光 ");
    EXPECT_EQ(tell(2517, body(Told{{{{2, 1}, {3, 0}}}, {}})), std::vector<std::string>());
    EXPECT_EQ(listed(), "台角的脚步 ");
    EXPECT_EQ(sent("key F\nkey Right\nkey Up\nwait 0.1"), met(1));
    EXPECT_EQ(tell(2517, body(Told{{{{1, 3}, {2, 3}, {3, 1}}}, {}})), met(3));
    EXPECT_EQ(listed(), "漏下的光 ");
    tell(2506, body(Created{{{{9, 331, 320, "13", 1}}}}));
    EXPECT_EQ(listed(), "漏下的光 人物9 ") << "whom only newer tables know";
}

TEST(Offers, BringSomebodyToTownWhoThenLeadsThere) {
    Client client{{.language = GamePrefs::System::chinese}};
    practice().offers.clear();                          // whoever else has something
    Feature f;
    f.offer(2102, {"看帮助", "See the help"}, "Help", 31);
    f.offer(2102, {"问天上的事", "Ask about the sky"}, "NobodyHasBuiltThis");
    f.offer(2001, {"上台", "Go up"}, "Help", 10);
    f.offer(2003, {"进门", "Go in"}, "Help", 40);
    client.heard("open MyWorld\nwait 1");
    auto come = [&](int level) {
        practice().visits.back().role->level = level;
        client.heard("wait 0.3");
        std::string all;
        for (auto& npc : world().map.people)
            if (npc.id > 2000 && npc.id < 3000) all += npc.name.zh + " ";
        return all;
    };
    EXPECT_EQ(come(9), "");
    EXPECT_EQ(come(30), "守台弟子 ");
    EXPECT_EQ(come(31), "守台弟子 马倌 ");
    EXPECT_EQ(client.heard("wait 10"), "马倌在找你。\n");
    EXPECT_EQ(come(40), "马倌 迷路书生 ") << "who takes the other's place";
    home().at = {188, 115};
    client.heard("wait 0.2\nkey F\nwait 0.2");
    EXPECT_EQ(client.heard("key Right\nkey Right\nkey Up\nwait 0.2"), "主线任务：去见苏大娘\n看帮助\n第一步\n");
}

TEST_F(People, GiveOneFightAtATime) {
    client.heard("open PracticeBattle\nwait 1\nopen PracticeBattle\nwait 1");          // else nobody would answer the first one's commands
    client.heard("key Ctrl+Down\nwait 20");
    EXPECT_NE(client.out.str().find("第2回合"), std::string::npos);
}

TEST_F(People, TheWayHomeLeadsFromWhereOneMayLeave) {
    struct {
        int map;
        const char* heard;
        std::vector<std::string> sent;
    } table[] = {
        {12, "当前地图不能进行此操作\n", {}},
        {101, "", {"2512 01 00 00 00 20 A1 07 00 20 A1 07 00 00"}},
        {255, "", {"2530 C0 C6 2D 00 C0 C6 2D 00 00 00 06"}},
    };
    practice().emptyAnswer(2512);
    for (auto& [map, heard, expected] : table) {
        auto stand = [&] {                                                  // on the guild's land that is where it is blessed
            client.heard("wait 0.1");
            change({map, {115, 120}});
            client.heard("wait 0.1");
        };
        stand();
        EXPECT_EQ(client.heard("open OnHomeBtn"), heard) << map;
        stand();
        auto all = sent("open OnHomeBtn");
        all.resize(std::min(all.size(), expected.size()));                  // then the role tells where it stands
        EXPECT_EQ(all, expected) << map;
    }
    client.heard("wait 0.1");
    home<Team>().TeamMemberList = {{.id = 99, .isCaptain = true}, {.id = home().RoleId, .isFollow = true}};
    EXPECT_EQ(client.heard("open OnHomeBtn"), "请先暂离或离开队伍\n");
}

namespace {
struct GetFlyUpInfo {
    static constexpr int id = 3254;
    struct Request {};
    struct Reply { i32 realm, merits, power; };
};
}

TEST_F(People, AShutDoorSaysWhy) {
    home().ClientUI = 4;                                // the server has life souls, and this role has none
    home().IsCrossServer = true;
    practice().answer<GetFlyUpInfo>([](auto&, Role&) { return GetFlyUpInfo::Reply{}; });
    for (auto& [group, door, heard] : {std::tuple{"角色列表", "命魂", "70级后前往主城武曲星君处可开启命魂\n"},
                                       {"功能列表", "排行榜", "跨服状态不能进行此操作\n"}}) {
        client.heard(std::string("key PageUp\nfind ") + group + "\nkey Up\nfind " + door);
        EXPECT_EQ(client.heard("key Up\nwait 0.2"), heard);
        client.heard("key Down");
    }
}

TEST(Lesson, WhatHasBeenLearntIsntAskedForAgain) {
    Client client{{.language = GamePrefs::System::chinese}};
    client.transcript.takesTime = true;                 // an instruction that was cut off would be told once more
    client.heard("open Guest");
    home<Guide>().process = GuideProcess::start;
    client.heard("open MyWorld\nwait 4\nswipe right\nwait 0.2\nhold W 3.1\nwait 3");
    EXPECT_EQ(client.heard("hold S 3.1\nwait 12").find("请按住W键"), std::string::npos);
}

TEST_F(People, TheGuideLetsNobodyBeStuck) {
    home<Guide>().process = GuideProcess::nav;
    client.heard("find 角色列表");
    EXPECT_EQ(client.heard("key Up"), "请将焦点移动到主城导航列表，再按上光标确定\n");
    game().routines.start([]() -> Routine { co_await CreateMakeSure({"重新连接吗？", "Reconnect?"}, true); }());
    EXPECT_EQ(client.heard("wait 0.1\nkey Right\nkey Up"), "重新连接吗？\n确定\n");
    EXPECT_EQ(screens().Top()->name, "MyWorld") << "a question can be answered";

    home<Guide>() = {GuideProcess::task};
    says({.npc = 602, .words = "你好"});
    EXPECT_EQ(client.heard("key F\nwait 0.1\nkey Down"), "你好\n角色列表\n") << "a talk that leads nowhere can be left";
    says({.npc = 602, .words = "你好", .options = {{"走吧", 1}, {"不", 2}}});
    EXPECT_EQ(client.heard("key F\nwait 0.1\nkey Down\nkey Right\nkey Right\nkey Up"),
        "你好\n正在进行新手引导\n走吧\n不\n请把焦点左右滑动切换到主线任务选项\n");
    EXPECT_TRUE(answers.empty());
}
