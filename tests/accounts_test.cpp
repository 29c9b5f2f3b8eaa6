#include "account/cross_zone.hpp"
#include "account/entering.hpp"
#include "account/saved_accounts.hpp"
#include "battle/messages.hpp"
#include "battle/practice_battle.hpp"
#include "client.hpp"
#include "common/letters.hpp"
#include "common/messages.hpp"
#include "common/travel.hpp"
#include "core/digest.hpp"
#include "economy/purse.hpp"
#include "home/homestead.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "practice/newcomer.hpp"
#include "social/bonds.hpp"
#include "social/chat.hpp"
#include "world/team.hpp"
#include "world/team_messages.hpp"

#include <gtest/gtest.h>

namespace {
const std::string digest = "e10adc3949ba59abbe56e057f20f883e";          // of 123456
const std::string login = "open Login\nwait 0.1\n", press = "find 登录\nkey Up\nwait 0.1\n", roles = login + press, enter = "key Up\nkey Up\nwait 0.1\n",
                  world = roles + enter, story = "open CreateRole\nfind 角色名\nkey Up\ntype 风\nkey Return\nkey Up\nwait 1\n";

// A practice world with an account that has a role, and whose password is saved here.
struct Accounts : Client {
    Accounts(const std::string& settings = "{}") : Client({.language = GamePrefs::System::chinese}, settings) {
        saveAccount("bob", digest);
        practice().accounts[4001] = {.id = 4001, .name = "bob", .password = {digest}, .bankPassword = {EncryptData("888888")}};
        practice().roles[70001] = {.id = 70001, .name = "云", .account = 4001, .map = 6};
    }
    void disconnect() {
        for (auto& visit : practice().visits) visit.close();
    }
};
using Step = std::function<void(Accounts&)>;

template <class M> Step refuses(int code, const Text& why = {}) {
    return [=](auto&) { practice().answer<M>([=](auto&, Visit&) -> typename M::Reply { throw Refusal{why, code}; }); };
}
Step notice(int code) {
    return [=](auto&) { practice().roles.at(70001).tell<ServerNotice>({code}); };
}
Step then(const Step& one, const Step& other) {
    return [=](auto& world) { one(world), other(world); };
}
void cut(Accounts& world) { world.disconnect(); }
void onGangLand(Accounts& world) {
    practice().roles.at(70001).map = MapId::guildLand;
    change({MapId::guildLand, {75, 75}});
    world.heard("wait 1");
}
void elsewhere(Accounts&) {                             // the role is played on another server, which refuses it
    practice().answer<EnterRole>([isThere = false](auto&, Visit&) mutable -> EnterRole::Reply {
        if (std::exchange(isThere, true)) throw Refusal{"服务器已满"};
        return {.port = 2, .address = "practice", .role = 70001};
    });
}
void atHome(Accounts&) { practice().roles.at(70001).map = MapId::aHome; }
void deaf(Accounts&) {
    net().dial = [](auto&) {
        static std::unique_ptr<Line> there;             // never reads what comes
        auto lines = joinedLines();
        there = std::move(lines.second);
        return std::move(lines.first);
    };
}
Step silent(int times) {                                // the server that all zones share, so often
    return [=](auto&) {
        net().dial = [left = times](auto& address) mutable {
            bool isThere = address == "practice:2";
            practice().roles.at(70001).get<Abroad>() = {isThere};
            return isThere && left-- > 0 ? std::move(joinedLines().first) : practice().call();
        };
    };
}
void shut(Accounts&) {                                  // the role's map, but not the town
    practice().roles.at(70001).map = 8;
    practice().answer<EnterWorldMap>([](auto& asked, Visit&) -> EnterWorldMap::Reply {
        if (asked.map != MapId::town) throw Refusal{"地图维护中"};
        return {0, asked.map, asked.at, {}};
    });
}
void malformedKey(Accounts&) {
    practice().answer<LogIn>([](auto&, Visit&) { return LogIn::Reply{.signKey = "%8"}; });
}
}

TEST(Accounts, WhateverTheServerSaysSomebodyTellsAndNobodyIsStuck) {
    struct {
        const char* what;
        std::string before;
        Step happens;
        std::string after, said, screen;
    } table[] = {
        {"a wrong password", login, refuses<LogIn>(1, "密码错误"), press, "密码错误\n", "Login"},
        {"a silent refusal", login, refuses<LogIn>(99), press, "", "Login"},
        {"a number without a text", login, refuses<LogIn>(8888), press, "错误8888\n", "Login"},
        {"an account in use", login, refuses<LogIn>(502), press, "该账号已在线，是否强制登录？\n", ""},
        {"a number that no refusal has", login, refuses<LogIn>(10001), press, "无法连接服务器，请重试\n", "Login"},
        {"a key that can't be read", login, malformedKey, press, "无法连接服务器，请重试\n", "Login"},
        {"a server that says nothing", login, deaf, press + "wait 36", "正在登录\n还在等服务器回应\n还在等服务器回应\n还在等服务器回应\n还在等服务器回应\n无法连接服务器，请重试\n", "Login"},
        {"a blocked role", roles, refuses<EnterRole>(7, "角色已被封停"), enter, "进入游戏按钮\n角色已被封停\n", "SelectRole"},
        {"a server that sends on to a full one", roles, elsewhere, enter + "key Right", "进入游戏按钮\n服务器已满\n删除角色按钮\n", "SelectRole"},
        {"a loss among the roles", roles, cut, "wait 0.1", "与服务器连接断开\n登录按钮\n", "Login"},
        {"a loss during the opening story", roles + story, cut, "wait 0.1", "与服务器连接断开\n登录按钮\n", "Login"},
        {"a notice", world, notice(737), "wait 0.1", "系统\n", "MyWorld"},
        {"a loss in the world", world, cut, "wait 0.2", "", "MyWorld"},
        {"a loss on the gang's land", world, then(onGangLand, cut), "wait 0.2", "刚才断线了，你被带到了别处\n无暇坛\n", "MyWorld"},
        {"a journey from the gang's land", world, onGangLand, "open EnterCrossZone\nwait 0.2", "你正处于跨服状态，可通过传送界面回到原服\n无暇坛\n", "MyWorld"},
        {"a journey on a bad line", world, silent(2), "open EnterCrossZone\nwait 2", "你正处于跨服状态，可通过传送界面回到原服\n", "MyWorld"},
        {"a journey to where nobody answers", world, silent(9), "open EnterCrossZone\nwait 8", "那边没有回应，你还在原地\n主城导航列表，共18项\n", "MyWorld"},
        {"a loss in a home that is shut now", world, then(then(atHome, refuses<VisitHome>(1, "主人不在家")), cut), "wait 3\nkey Right", "刚才断线了，你被带到了别处\n主人不在家\n周围玩家列表，共4项\n", "MyWorld"},
        {"somebody else logs in", world, notice(509), "wait 0.1", "你的账号已在其他设备登录，确定要重新登录吗？\n", ""},
        {"the server ends it", world, notice(510), "wait 0.1", "服务器已断开你的连接，确定要重新登录吗？\n", ""},
        {"a login refused in the world", world, then(refuses<LogIn>(1, "服务器已满"), cut), "wait 0.2", "服务器已满\n登录按钮\n", "Login"},
        {"a login refused in silence", world, then(refuses<LogIn>(99), cut), "wait 0.2", "与服务器连接断开\n登录按钮\n", "Login"},
        {"a role refused in the world", world, then(refuses<EnterRole>(1, "角色已被封停"), cut), "wait 0.2", "角色已被封停\n登录按钮\n", "Login"},
        {"a role without a name", roles, [](auto&) { practice().roles.at(70001).name.clear(); }, "key Up\nkey Up\nwait 0.02", "进入游戏按钮\n", "MyWorld"},
        {"a map refused at entry", roles, refuses<EnterWorldMap>(1, "地图维护中"), enter, "进入游戏按钮\n地图维护中\n登录按钮\n", "Login"},
        {"the role's map is shut", roles, shut, enter, "进入游戏按钮\n地图维护中\n主城导航列表，共18项\n无暇坛\n", "MyWorld"},
    };
    for (auto& [what, before, happens, after, said, screen] : table) {
        Accounts client;
        client.heard(before);
        happens(client);
        EXPECT_EQ(client.heard(after), said) << what;
        EXPECT_EQ(screens().Top()->name, screen) << what;
    }
}

TEST(Accounts, WhoIsAskedWhetherToLogInAllTheSameCanAnswerThoughTheServerHangsUp) {
    Accounts client;
    client.heard(world + "wait 11");
    refuses<LogIn>(502)(client);
    client.disconnect();
    EXPECT_EQ(client.heard("wait 0.2"), "该账号已在线，是否强制登录？\n");
    client.disconnect();
    EXPECT_EQ(client.heard("wait 2"), "");
}

TEST(Accounts, WhoComesBackHearsItOnceHeStandsThere) {
    Accounts client(R"({"disturbances": "delay 2530 2"})");
    client.heard(world + "wait 15");
    notice(509)(client);
    EXPECT_EQ(client.heard("wait 0.2\nkey Right\nkey Up\nwait 1.5").find("已重新连接"), std::string::npos);
    EXPECT_EQ(client.heard("wait 1"), "已重新连接\n主城导航列表，共18项\n");
}

TEST(Accounts, WhoLogsOutLooksForNobodyAnyMore) {
    for (auto [leaves, finds] : {std::pair("open Setting\nfind 注销登录\nkey Up\nkey Right\nkey Up\nwait 0.1\n" + press + enter, false), {"open Setting\nfind 查看延时\nkey Up\n", true}}) {
        Accounts client(R"({"disturbances": "cut 1038"})");
        practice().roles.at(70001).level = 30;
        client.heard(world + "wait 9");
        net().ask<MatchTeam>({1, 2}, [](auto&) {});
        client.heard(leaves + "wait 30");
        EXPECT_EQ(!home<Team>().TeamMemberList.empty(), finds);
    }
}

TEST(Accounts, AnotherSchoolIsOfferedOnceThoughTheServerSaysItTwice) {
    Accounts client;
    client.heard(world + "wait 15");
    auto& role = practice().roles.at(70001);
    role.tell<ChangeSchool>({100, -1, 2}), role.tell<ChangeSchool>({100, -1, 2});
    EXPECT_EQ(client.heard("wait 1"), "更换为月华林需要100仙石，确定更换门派吗？\n");
    client.heard("key Down\nwait 1");
    EXPECT_EQ(screens().Top()->name, "MyWorld");
}

TEST(Accounts, WhereverTheGameWasLeftOneComesBack) {
    for (int map : {1, 6, 11, 101, 102, 201, 205, MapId::dungeon, MapId::aHome}) {
        Accounts client;
        auto& role = practice().roles.at(70001);
        role.level = 60, role.map = map, role.at = {100, 100};
        client.heard(world + "wait 2");
        int before = home().CurMapId;
        EXPECT_EQ(screens().Top()->name, "MyWorld") << map;
        client.disconnect();
        client.heard("wait 2");
        EXPECT_EQ(std::pair(screens().Top()->name, home().CurMapId), std::pair(std::string("MyWorld"), before)) << map;
    }
}

TEST(Accounts, TheServersSilenceIsntToldAgainOnceItHasAnswered) {
    Accounts client(R"({"disturbances": "delay 1038 9"})");
    client.heard(world + "wait 9\nopen Setting\nfind 查看延时");
    client.transcript.takesTime = true;
    std::string heard = client.heard("key Up\nwait 7.3\nkey Right");
    EXPECT_NE(heard.find("服务器没有回应"), std::string::npos) << heard;
    heard = client.heard("wait 12");
    EXPECT_NE(heard.find("延时9"), std::string::npos) << heard;
    EXPECT_EQ(heard.find("服务器"), std::string::npos) << heard;
}

TEST(Accounts, WhatIsRenewedAfterALostAnswerIsAskedForInSilenceUntilItIsThere) {
    Accounts client(R"({"disturbances": "lose 1038, refuse 1234 5"})");
    std::string heard = client.heard(world + "wait 5\nopen Setting\nfind 查看延时\nkey Up\nwait 12");
    EXPECT_NE(heard.find("服务器没有回应"), std::string::npos) << heard;
    EXPECT_EQ(heard.find("拒绝"), std::string::npos) << heard;
    EXPECT_FALSE(net().isCaughtUp());
}

TEST(Accounts, ASlowServerIsntFloodedWithWhatItHasYetToAnswer) {
    Accounts client(R"({"disturbances": "delay 1203 20, lose 1038"})");
    practice().roles[70001].get<Bag>().SetBagItemNum({{"map", 13402, 5}});
    client.heard(world + "wait 20\nopen Setting\nfind 查看延时\nkey Up\nwait 200");
    int times = 0;
    std::string out = client.out.str();
    for (std::size_t at = 0; (at = out.find("send 1203", at)) != out.npos; ++at) ++times;
    EXPECT_GT(times, 0);
    EXPECT_LT(times, 20);
    EXPECT_TRUE(net().isCaughtUp());
}

TEST(Accounts, WhoIsInTheChatIsStillThereAfterABreak) {
    Accounts client;
    client.heard(world + "wait 1\nopen ChatKq\nwait 1");
    client.disconnect();
    client.heard("wait 3");
    EXPECT_TRUE(net().isCaughtUp());
    EXPECT_EQ(screens().Top()->name, "ChatKq");
}

TEST(Accounts, WhatIsBeingWrittenOutlivesAShortBreak) {
    Accounts client;
    client.heard(world + "wait 1\nopen Feedback\nwait 0.5\nfind 反馈内容\nkey Up\ntype 船夫不见了");
    client.disconnect();
    std::string heard = client.heard("wait 3\ntype ！\nkey Return");
    EXPECT_TRUE(heard.ends_with("反馈内容输入框已输入船夫不见了！，点击输入\n")) << heard;

    screens().find("Feedback")->close();
    client.heard("wait 10\nopen BindPhone\nkey Up\ntype 13800138000\nkey Return");             // and is away to read the code
    client.disconnect();
    heard = client.heard("wait 3\nkey Left");
    EXPECT_TRUE(heard.ends_with("手机号输入框已输入13800138000，点击输入\n")) << heard;
}

TEST(Accounts, ALoginIsTheBytesThatServersKnow) {
    Accounts client;
    std::unique_ptr<Line> server;
    net().dial = [&](auto&) {
        auto [here, there] = joinedLines();
        server = std::move(there);
        return std::move(here);
    };
    forgetAccount("bob");
    client.heard("open Login\nfind 账号\nkey Up\ntype  bob\nkey Return\nfind 密码\nkey Up\ntype 123456\nkey Return\nkey Up");
    Bytes sent;
    server->receive(sent);
    std::string hex;
    for (u8 byte : sent) hex += Text("{0} ")(byte).en;
    EXPECT_EQ(sent.size(), 93u);
    EXPECT_TRUE(hex.starts_with("89 0 0 0 9 0 0 0 8 1 16 234 7 26 0 32 0 3 98 111 98 32 101 49 48 97 ")) << hex;
    EXPECT_EQ(sent.back(), 0);
}

TEST(Accounts, WhoWasPlayedLastComesFirst) {
    Accounts client;
    client.heard(roles + story + "key Down\nfind 确定\nkey Up\nwait 0.2");
    std::string said = client.heard(roles);
    EXPECT_TRUE(said.ends_with("登录成功\n风，1级，玉虚山，男\n")) << said;
}

TEST(Accounts, WhoLogsOutOfABattleFindsTheNextWorldAwake) {
    Accounts client;
    practice().roles[70002] = {.id = 70002, .name = "风", .account = 4001, .map = 6};
    client.heard(world + "open PracticeBattle\nwait 1\n" + login);
    EXPECT_EQ(GetBgMusicName(), "login");
    client.heard(press + "find 风\n" + enter + "wait 1");
    EXPECT_EQ(client.heard("key X"), "无暇坛300 ， 300\n");
}

TEST(Accounts, ABattleThatComesDuringTheOpeningStoryBeginsBehindIt) {
    Accounts client;
    client.heard(roles + story);
    BeginPracticeBattle(practice().roles.rbegin()->second);
    client.heard("wait 1\nkey Down\nfind 确定\nkey Up\nwait 1");
    EXPECT_EQ(screens().Top()->name, "Battle");
    EXPECT_TRUE(client.heard("key Ctrl+Down\nwait 60").ends_with("请按住W键前进\n")) << "the world is awake again";
}

TEST(Accounts, AReviewThatWasCutOffHidesNoBattle) {
    Accounts client;
    client.heard(world + "wait 1");
    practice().roles.at(70001).tell<BattleReview>({0});
    client.heard("wait 0.1");
    client.disconnect();
    client.heard("wait 1\nopen PracticeBattle\nwait 1");
    EXPECT_EQ(screens().Top()->name, "Battle");
}

TEST(Accounts, OnlyWhoWasToldSomethingHearsItLater) {
    for (auto [name, hearsIt] : {std::pair("云", true), {"风", false}}) {
        Accounts client;
        practice().roles[70002] = {.id = 70002, .name = "风", .account = 4001, .map = 6};
        client.heard(login + press + "find 云\n" + enter + "wait 9");
        client.transcript.takesTime = true;
        AddChat(ChatChannel::personal, {.senderId = 900'005, .senderName = "白小满", .msg = "我们做朋友吧"});
        std::string heard = client.heard(login + press + "find " + name + "\n" + enter + "wait 20");
        EXPECT_EQ(heard.find("我们做朋友吧") != heard.npos, hearsIt) << heard;
    }
}

TEST(Accounts, WhoHasLeftTheWorldIsntToldWhereHeStood) {
    Accounts client;
    client.transcript.takesTime = true;
    client.heard(login + press + enter);
    for (int moments = 0; moments < 50 && client.heard("wait 0.1") != "无暇坛\n";) ++moments;
    EXPECT_EQ(client.heard("wait 0.3\nopen Login\nwait 9"), "登录按钮\n");
}

TEST(Accounts, WhatWaitsIsToldOnceThoughTheLineBreaksMeanwhile) {
    Accounts client;
    SendLetter(practice().roles.at(70001), {"苏大娘", "信", "来吃饭"});
    client.heard(world);
    client.disconnect();
    EXPECT_EQ(client.heard("wait 5"), "未读邮件1\n");
}

TEST(Accounts, WhoHasAskedByNameIsntSomebodyOnceTheLineIsBack) {
    Accounts client;
    practice().roles.at(70001).level = 6;               // Bai Xiaoman comes by herself
    std::string told = client.heard(world + "wait 60");
    EXPECT_NE(told.find("白小满申请添加您为好友"), told.npos) << told;
    client.disconnect();
    EXPECT_EQ(client.heard("wait 5"), "");
}

TEST(Accounts, NoBattleBeginsForWhoHasLeftTheWorld) {
    Accounts client(R"({"disturbances": "delay 2530 1"})");             // the battle comes before the map
    BeginPracticeBattle(practice().roles.at(70001));
    refuses<EnterWorldMap>(1, "地图维护中")(client);
    client.heard(world + "wait 2");
    EXPECT_EQ(screens().Top()->name, "Login");
}

TEST(Accounts, APasswordThatOthersWouldOpenAsWellIsRefused) {
    for (std::string password : {"한국어", "12 "}) {
        Accounts client;
        platform().copy(password);
        std::string type = "key Up\nkey Ctrl+V\nkey Return\n";
        client.heard("open Regist\nkey Up\ntype 小云\nkey Return\n" + type + type);
        EXPECT_EQ(client.heard("key Up"), "密码只能用字母、数字、符号和汉字，首尾不能有空格\n密码输入框已输入3位密码，点击输入\n");
    }
}

TEST(Accounts, WhoRegistersWithAnInputMethodOnLogsInWithTheKeysAlone) {
    Client client;
    auto compose = [&] {                                // what pinyin makes of the first keys, until one switches it off
        const Input steps[] = {{.composed = "a"}, {.composed = "ab"}, {.typed = "阿宝", .composed = ""}, {.typed = "。"}, {.typed = "“"}, {.composed = "a"}, {.typed = "a", .composed = ""}};
        for (auto& step : steps) client.game.Update(step);
    };
    client.heard("open Login\nopen Regist\nkey Up\ntype carol\nkey Return");
    for (int times = 0; times < 2; ++times) {
        client.heard("key Up");
        compose();
        client.heard("type abc123\nkey Return");
    }
    EXPECT_EQ(client.heard("key Up\nwait 0.5"), "You are registered\nLog in Button\n");
    client.heard("find Password\nkey Up\ntype abc123\nkey Return\nkey Up\nwait 1");
    EXPECT_EQ(screens().Top()->name, "SelectRole");
}

TEST(Accounts, AnotherServerMayTakeTheRole) {
    Accounts client;
    std::vector<std::string> dialled;
    net().dial = [&](auto& address) {
        dialled.push_back(address);
        return practice().call();
    };
    practice().roles[70002] = {.id = 70002, .name = "风", .account = 4001, .map = 3};
    practice().answer<EnterRole>([&](auto& asked, Visit& visit) -> EnterRole::Reply {
        if (asked.role == 70001) return {.port = 8001, .address = "127.0.0.2", .role = 70002};
        visit.enter(practice().roles.at(asked.role));
        return {.role = asked.role, .name = "风", .map = 3, .mapType = 4};
    });
    client.heard(login + press + "find 云\n" + enter + "wait 0.2");
    client.disconnect();
    client.heard("wait 0.2");
    EXPECT_EQ(dialled, (std::vector<std::string>{"practice:0", "127.0.0.2:8001", "127.0.0.2:8001"}));
    EXPECT_EQ(std::tuple(home().RoleName, home().CurMapId), std::tuple("风", 3));
}

TEST(Accounts, ALostConnectionDoesntEndTheNewcomerGuide) {
    Accounts client;
    client.heard(roles + story + "key Down\nfind 确定\nkey Up\nwait 3");
    client.disconnect();
    std::string reminded;
    net().on<Notice>([&](auto& notice) { reminded += notice.words; });
    client.heard("wait 20");
    EXPECT_EQ(reminded, "") << "it is led already";
}

TEST(Accounts, WhoeverTravelsToAnotherServerSaysNothingThereBeforeTheRoleHasArrived) {
    Accounts client;
    client.heard(world + "wait 1");
    std::unique_ptr<Line> server;
    net().dial = [&](auto&) {
        auto [here, there] = joinedLines();
        server = std::move(there);
        return std::move(here);
    };
    client.heard("open EnterCrossZone\nwait 0.1\nhold W 1\nopen Mail\nwait 1");
    Frames frames;
    server->receive(frames.in);
    EXPECT_EQ(readRequest(frames.next().value(), net().signKey).id, LogIn::id);
    EXPECT_FALSE(frames.next());
}

TEST(Accounts, ARoleThatServersSendRoundComesBackToTheLogin) {
    Accounts client;
    net().dial = [](auto&) { return practice().call(); };
    practice().answer<EnterRole>([](auto& asked, Visit&) { return EnterRole::Reply{.port = 8001, .address = "127.0.0.2", .role = asked.role}; });
    EXPECT_NE(client.heard(world + "wait 2").find("角色进不了世界"), std::string::npos);
    EXPECT_EQ(screens().Top()->name, "Login");
}

TEST(Accounts, AreOnlyMadeWhereTheyAreKept) {
    Accounts elsewhere(R"({"server": "game.example:9000"})");
    for (auto* form : {"注册账号", "忘记密码"})
        EXPECT_NE(elsewhere.heard(std::string("open Login\nfind ") + form + "\nkey Up").find("不能在游戏里注册"), std::string::npos);
    EXPECT_EQ(screens().Top()->name, "Login");
}

TEST(Accounts, WithoutItsKeyAPasswordCanBeSetAnew) {
    Accounts client;
    practice().write();
    std::filesystem::remove(client.folder / "prefs.key");
    Kept kept;
    kept.load(client.folder / "practice.json");
    EXPECT_EQ(kept.accounts.at(4001).password.text, "");
    practice().accounts = kept.accounts;
    EXPECT_NE(client.heard("open Login\nkey Up\ntype 123456\nkey Return\nkey Up\nwait 0.1").find("密钥文件丢失"), std::string::npos);
    practice().write();
    kept.load(client.folder / "practice.json");
    EXPECT_NE(kept.accounts.at(4001).password.locked, "") << "the key may be found again";
}

TEST(Accounts, AreThereTheNextTimeBesideWhoeverComesFirst) {
    for (const char* damaged : {(const char*)nullptr, "", "{\"accounts\": [["}) {          // then the save before it holds
        Accounts client;
        practice().write();
        client.heard("pause");                          // that saves, too
        auto home = client.folder / "again";
        std::filesystem::copy(client.folder, home);
        if (damaged) std::ofstream(home / "practice.json") << damaged;
        GameEnvironment again({.home = home, .language = GamePrefs::System::chinese});
        u32 guest = NextGuest().id;
        client.out.str("");
        again.Update();
        EXPECT_TRUE(practice().accounts.contains(4001) && practice().roles.contains(guest) && practice().roles.size() > 1);
        EXPECT_EQ(client.out.str().find("这里用前一次保存的") != std::string::npos, damaged != nullptr) << client.out.str();
    }
}

TEST(Accounts, WhoLivedWithSomebodyWhoIsGoneForGoodComesInAllTheSame) {
    Accounts player;
    auto& role = practice().roles.at(70001);
    role.get<Bonds>().SpouseRoleId = role.get<Homestead>().shared = role.visits = 70002;
    role.map = MapId::aHome;
    std::string heard = player.heard(world + "wait 1");
    EXPECT_NE(heard.find("云的家导航"), std::string::npos) << heard;
}

TEST(Accounts, ANewRoleInheritsNothingFromADeletedOne) {
    Accounts player;
    practice().roles.at(70001).deletable.emplace();
    player.heard(roles + "key Up\nfind 确认删除\nkey Up\nfind 确定\nkey Up\nfind 银行密码\nkey Up\ntype 888888\nkey Return\nfind 确定\nkey Up\nwait 0.1");
    ASSERT_FALSE(practice().roles.contains(70001));
    practice().write();
    Kept kept;                                          // the next time
    kept.load(player.folder / "practice.json");
    EXPECT_EQ(kept.lastGone, 70001u);
    player.heard(story);
    EXPECT_EQ(home().RoleId, 70002u) << "friends, spouses and conversations go by this number";
}

TEST(Accounts, AServerMayTellOfTheOthers) {
    Accounts client(R"({"server_list": "practice:0"})");
    practice().answer<ServerList>([&](auto&, Visit& visit) { return visit.close(), ServerList::Reply(); });
    EXPECT_EQ(client.heard("open Login\nwait 0.1\nkey Left"), "登录按钮\n获取服务器列表失败\n服务器：列表空\n");
    refuses<ServerList>(1, "服务器维护中")(client);
    EXPECT_EQ(client.heard("key Up\nwait 0.1"), "服务器：列表空\n服务器维护中\n");
    practice().answer<ServerList>([](auto&, Visit&) { return ServerList::Reply{{{"practice", 0, "远方", 0}}}; });
    EXPECT_EQ(client.heard("key Up\nwait 0.1\n" + press), "服务器：列表空\n服务器：远方列表，共1项\n登录按钮\n登录成功\n云，1级，玉虚山，男\n");
}

TEST(Accounts, OnlyAHigherLevelOfTheSameRoleIsHeard) {
    Accounts client;
    client.heard(world);
    client.heard("wait 9");                             // what waits for whoever enters
    for (auto& [level, said] : {std::pair{1, ""}, {0, ""}, {4, "4级\n"}, {4, ""}, {65'545, ""}, {3, ""}, {4, "4级\n"}}) {
        SetRoleLv(level);
        EXPECT_EQ(client.heard("wait 5"), said) << level;
    }
    client.heard("open Login");
    SetRoleLv(80);
    EXPECT_EQ(client.heard("wait 5"), "");
}

TEST(Accounts, FifteenAreSavedAndNoneThatWasTamperedWith) {
    Accounts client;
    for (int i = 1; i <= 15; ++i) saveAccount("user" + std::to_string(i), digest);
    saveAccount("user3", digest);
    saveAccount("a;b", digest);
    auto saved = savedAccounts();
    EXPECT_EQ(std::tuple(saved.size(), saved[0], saved[1]), std::tuple(15u, "user3", "user15"));
    EXPECT_EQ(std::tuple(savedPassword("bob"), savedPassword("user3")), std::tuple("", digest));
    prefs().store.set("user:user3", *prefs().store.text("user:user15"));
    prefs().store.set("Account", ";;user3;user3;user15;" + std::string(100, ';'));
    EXPECT_EQ(savedAccounts(), (std::vector<std::string>{"user3", "user15"}));
    EXPECT_EQ(savedPassword("user3"), "");
}

namespace {
struct Meeting {
    Text name;
    std::chrono::year_month_day day;
    bool operator==(const Meeting&) const = default;
};
struct Gift : Meeting {
    std::chrono::minutes late;
    Ticks given;
    static constexpr auto own = extends<Meeting>(&Gift::late, &Gift::given);
    bool operator==(const Gift&) const = default;
};
struct Diary {
    std::map<u32, Gift> gifts;
    std::function<void()> read;                         // of the moment, as pointers are
};
}

TEST(Practice, ARoleOutlivesVersionsThatKnowMoreOrLess) {
    Client client;                                      // for its key
    auto file = client.folder / "old.json";
    std::ofstream(file) << R"({"accounts": [[1001, {"id": 1001, "name": "小云", "nickname": "?"}]],
        "roles": [[70001, {"id": 70001, "name": "云中鹤", "account": 1001, "level": "?", "purse": {"Gold": 7, "Pearls": 3},
                           "bag": {"BagItemList": [{"ItemUUID": "a", "ItemID": 11001, "ItemNum": 5}]}}]]})";
    Kept kept;
    kept.load(file);
    auto& role = kept.roles.at(70001);
    EXPECT_EQ(std::tuple(role.name, role.level, role.get<Purse>().Gold, role.get<Purse>().HomeCoin, role.get<Bag>().GetBagItemNum(11001)),
        std::tuple("云中鹤", Role().level, 7, Purse::first(role).HomeCoin, 5));

    kept.accounts[1001].password.text = digest;
    role.deletable = std::chrono::sys_seconds(std::chrono::seconds(1'900'000'000));
    kept.roles[1] = {.id = 1, .name = "a guest"};
    std::chrono::sys_days day = std::chrono::year(2026) / 10 / 1;
    auto& gifts = role.get<Diary>().gifts = {{70002, {{{"中秋", "Mid-Autumn"}, day}, std::chrono::minutes(5), {day}}}};
    kept.save(file);
    Kept again;
    again.load(file);
    EXPECT_EQ(std::tuple(again.accounts.at(1001).password.text, again.roles.size(), again.roles.at(70001).deletable),
        std::tuple(digest, 1u, role.deletable));
    EXPECT_EQ(again.roles.at(70001).get<Diary>().gifts, gifts);
    std::ifstream in(file);
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(in), {}).find(digest), std::string::npos);
}

TEST(Practice, WhatGetsNoAnswerIsKeptToo) {
    Accounts player;
    player.heard(world + "wait 6\nhold S 1\nwait 6");
    Kept kept;
    kept.load(player.folder / "practice.json");
    EXPECT_NEAR(kept.roles.at(70001).at.z, home().at.z, 0.1);
    EXPECT_LT(home().at.z, 299);
}

TEST(Accounts, ALostConnectionOnlyInterruptsATreasureSearch) {
    Accounts player(R"({"disturbances": "delay 1232 1"})");
    practice().roles[70001].get<Bag>().SetBagItemNum({{"map", 13402, 5}});
    player.heard(world + "wait 1\nopen GetTreasure map\nuntil send 1232");
    player.disconnect();
    player.heard("wait 15");
    EXPECT_NE(player.out.str().find("send 1232"), std::string::npos);
}
