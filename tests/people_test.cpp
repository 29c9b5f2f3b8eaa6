#include "client.hpp"
#include "player.hpp"
#include "world/talks.hpp"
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
            if (line.starts_with(" send ")) all.push_back(line.substr(6));
        return all;
    }
};

TEST_F(People, SayWhatTheServerMeans) {
    const Rows<NpcTalk::Option, u8> yes{{"好", 7}, {"不", u16(-1)}};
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
        {"a numbered text", {.npc = 602, .words = "129"}, "key Down", "你还没有加入帮派\n对话按钮\n"},
        {"nothing", {.npc = 602, .words = "99", .options = yes}, "wait 0.1", ""},
        {"a group without lines", {.npc = 602, .line = 999}, "wait 0.1", ""},
        {"a talk of three lines, the last with answers", {.npc = 1001, .options = yes, .kind = NpcTalk::conversation, .line = 4},
            "key Up\nkey Up\nkey Right\nkey Up\nwait 0.1",
            "摆渡人：夜里别往江心去，水底下有人唱歌。\n访客：唱的什么？\n摆渡人：唱的是每个人的名字。昨晚唱到了你。\n好\n", {7}},
        {"a question that can't be heard yet", {.npc = 602, .options = yes, .kind = NpcTalk::question}, "wait 0.1", "尚未开放\n"},
        {"a screen", {.npc = 602, .words = "#Help"}, "key Down", "第一步\n对话按钮\n"},
    };
    client.heard("find 对话");
    for (auto& [what, talk, keys, heard, answered] : table) {
        answers.clear();
        says(talk);
        EXPECT_EQ(client.heard(std::string("key F\nwait 0.1\n") + keys), heard) << what;
        std::vector<int> commands;
        for (auto& answer : answers) commands.push_back(answer.command);
        EXPECT_EQ(commands, answered) << what;
    }
}

TEST_F(People, ComeAndGoAsTheServerWants) {
    auto names = [] {
        std::string all;
        for (auto& npc : world().map.people)
            if (npc.id >= 2000 && npc.id < 3000) all += npc.name.zh + " ";
        return all;
    };
    auto tell = [this](int id, Bytes body) {
        for (auto& visit : practice().visits) visit.send({.id = id, .body = body});
        client.heard("wait 0.1");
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
    EXPECT_EQ(client.heard("key F\nwait 0.1"), "") << "nobody is left to talk to";
}

TEST_F(People, TheWayHomeLeadsFromWhereOneMayLeave) {
    struct {
        int map;
        const char* heard;
        std::vector<std::string> sent;
    } table[] = {
        {12, "当前地图不能进行此操作\n", {}},
        {101, "", {"2966", "2512 01 00 00 00 20 A1 07 00 20 A1 07 00 00"}},
        {255, "", {"2530 C0 C6 2D 00 C0 C6 2D 00 00 00 06"}},
    };
    practice().emptyAnswer(2512);
    for (auto& [map, heard, expected] : table) {
        client.heard("wait 0.1");                                           // there one hears where one is
        home().CurMapId = map;
        EXPECT_EQ(client.heard("open OnHomeBtn"), heard) << map;
        home().CurMapId = map;
        auto all = sent("open OnHomeBtn");
        all.resize(std::min(all.size(), expected.size()));                  // then the role tells where it stands
        EXPECT_EQ(all, expected) << map;
    }
}

TEST_F(People, TheGuideLetsNobodyBeStuck) {
    home().guide.process = GuideProcess::nav;
    client.heard("find 角色列表");
    EXPECT_EQ(client.heard("key Up"), "请将焦点移动到主城导航列表，再按上光标确定\n");
    game().routines.start([]() -> Routine { co_await CreateMakeSure({"重新连接吗？", "Reconnect?"}, true); }());
    EXPECT_EQ(client.heard("wait 0.1\nkey Right\nkey Up"), "确定\n");
    EXPECT_EQ(screens().Top()->name, "MyWorld") << "a question can be answered";

    home().guide = {GuideProcess::task};
    says({.npc = 602, .words = "你好"});
    EXPECT_EQ(client.heard("key F\nwait 0.1\nkey Down"), "你好\n角色列表\n") << "a talk that leads nowhere can be left";
    says({.npc = 602, .words = "你好", .options = {{"走吧", 1}, {"不", 2}}});
    EXPECT_EQ(client.heard("key F\nwait 0.1\nkey Down\nkey Right\nkey Right\nkey Up"),
        "你好\n正在进行新手引导\n走吧\n不\n请把焦点左右滑动切换到主线任务选项\n");
    EXPECT_TRUE(answers.empty());
}
