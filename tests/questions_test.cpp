#include "client.hpp"
#include "common/gate.hpp"
#include "common/people.hpp"
#include "common/pickers.hpp"
#include "common/reward.hpp"
#include "core/digest.hpp"
#include "economy/purse.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "ui/input_sure.hpp"

#include <gtest/gtest.h>
#include <unistd.h>

namespace {
struct Gift {                                           // something that costs, with a text that no string keeps within itself
    static constexpr int id = 6100;
    struct Request { std::string to; i32 count; std::string password; };
    struct Reply {};
};
const std::string friendly = "somebody whose name is longer than any short string";
constexpr auto confirm = "find 确定\nkey Up\nwait 0.1";

struct Questions : testing::Test {
    Client client{{.language = GamePrefs::System::chinese}};
    std::vector<std::string> given;

    Questions() {
        client.heard("open Setting\nopen Guest");
        practice().answer<Gift>([this](auto& asked, Role&) { given.push_back(asked.to + " " + asked.password); });
    }
    void ask(Routine routine) { client.game.routines.start(std::move(routine)); }
    std::string last(const std::string& lines) {        // the last words heard
        auto all = split(client.heard(lines), "\n");
        return all.size() < 2 ? "" : all[all.size() - 2];
    }
};
}

TEST_F(Questions, ThePasswordIsAskedForUntilTheServerKnowsIt) {
    auto give = []() -> Routine { co_await net().ask<Gift>({friendly, 1, co_await UseItemPasswordSure({"送吗", "Give?"})}); };
    std::string rightOne = EncryptData("abc");
    practice().guests.bankPassword.text = rightOne;

    ask(give());
    EXPECT_EQ(last("key Down"), "功能设置");                                     // declined
    ask(give());
    client.heard(confirm);
    EXPECT_EQ(last("find 银行密码\nkey Up\ntype wrong\nkey Return\nkey Up\nwait 0.1"), "银行密码错误");
    EXPECT_EQ(given.size(), 0u);
    ask(give());
    client.heard(confirm);
    client.heard("find 银行密码\nkey Up\ntype  abc \nkey Return\nkey Up\nwait 0.1");
    ask(give());
    client.heard(confirm);
    EXPECT_EQ(given, std::vector(2, friendly + " " + rightOne));
}

TEST_F(Questions, ARememberedPasswordStandsInItsFieldForThreeDays) {
    prefs().SpwdSave(0) = true;
    auto enter = []() -> Routine { co_await UseItemPasswordSure(); };
    ask(enter());
    client.heard("find 银行密码\nkey Up\ntype abc\nkey Return\nkey Up\nclock 2030-03-01T10:00+08:00");
    const char* fields[][2] = {{"2030-03-04T09:00+08:00", "银行密码已保存，输入框，点击输入"},
                               {"2030-03-07T10:00+08:00", "银行密码输入框，点击输入"}};
    for (auto& [time, field] : fields) {
        client.heard("open Guest\nclock " + std::string(time));
        ask(enter());
        EXPECT_EQ(last("find 银行密码"), field);
        client.heard(confirm);
    }
    EXPECT_EQ(home().BankPwd, "");
}

TEST_F(Questions, ANumberIsTypedOrCountedAndARefusedOneSaysWhy) {
    int number = 0;
    auto buy = [](int& number) -> Routine { number = co_await CreateNumberSure({"请输入购买数量", "How many?"}, {"数量", "Quantity"}, 20); };
    ask(buy(number));
    struct {
        const char *lines, *heard;
    } cases[] = {
        {"find 数量", "数量输入框已输入1，点击输入"},
        {"key Up", "正在输入，1"},
        {"type 5", "5"},                                // in place of what stood there
        {"key Return", "确定按钮"},
        {"find 增加或减少\nkey Up", "当前数量：6"},
        {"key Down", "当前数量：5"},
        {"find 最大\nkey Up\nkey Down", "当前数量：20"},
        {"find 增加或减少\nkey Up", "当前数量：20"},
        {"find 数量\nkey Up\ntype 21\nkey Return\nkey Up", "该物品只有20个，请输入正确的数量"},
        {"find 数量\nkey Up\ntype 0\nkey Return\nkey Up", "请输入大于0的整数"},
        {"find 数量\nkey Up\nkey Backspace\nkey Return\nkey Up", "输入内容为空"},
        {"find 数量\nkey Up\ntype -3", "3，只能输入数字"},
        {"type 1234567890", "12345678，最多9个字"},
        {"key Return\nfind 增加或减少\nkey Down", "当前数量：20"},
        {"key Down", "当前数量：19"},
    };
    for (auto& [lines, heard] : cases) EXPECT_EQ(last(lines), heard) << lines;
    client.heard(confirm);
    EXPECT_EQ(number, 19);
}

TEST_F(Questions, EachWaitsForItsTurnAndEndsWithWhoeverAsked) {
    std::vector<int> chosen;
    auto choose = [](std::vector<int>& chosen, Text question, int after, bool must) -> Routine {
        chosen.push_back(co_await CreateMakeSelect(question, {{"yes"}, {"no", false, after}}, must));
    };
    ask(choose(chosen, "first", 0, true));
    ask(choose(chosen, "second", 0, false));
    ask(choose(chosen, "third", 2, false));
    EXPECT_EQ(client.heard("wait 2.5"), "third\nfirst\n") << "what has seconds can't wait";
    EXPECT_EQ(chosen, std::vector{1});                  // answered by itself
    client.heard("key Right\nopen GangBattleTable 1\nwait 0.1");
    screens().find("GangBattleTable")->close();         // without a word, as a change of maps does
    client.heard("key Up\nwait 0.1");
    EXPECT_EQ(chosen, std::vector{1}) << "nobody agrees to what he has forgotten";
    EXPECT_EQ(client.heard("key Down\nkey Right\nkey Up\nwait 0.5"), "first\nyes\nsecond\n");
    EXPECT_EQ(client.heard("key Right\nkey Up\nwait 0.5"), "yes\n");
    EXPECT_EQ(chosen, (std::vector{1, 0, 0}));

    auto talk = [](std::vector<int>& chosen) -> Routine {
        chosen.push_back(co_await CreateDialog({"客官好", {}, true}));
        chosen.push_back(co_await CreateDialog({"要点什么", {{"茶"}, {"不要", true}}, true}));
    };
    ask(talk(chosen));
    EXPECT_EQ(client.heard("key Up\nwait 0.1\nkey Right\nkey Up\nwait 0.1"), "要点什么\n茶\n");
    EXPECT_EQ(chosen, (std::vector{1, 0, 0, -1, 0}));

    client.heard("open GangBattleTable 1\nwait 0.1");
    screens().find("GangBattleTable")->run(choose(chosen, "fourth", 0, false));
    screens().find("GangBattleTable")->close();
    EXPECT_EQ(client.heard("wait 0.1"), "fourth\n功能设置\n");                      // nobody waits for the answer any more
}

TEST_F(Questions, TheServerAsksByItself) {
    struct Paid { double before, inOpenBeta; };
    auto& visit = *practice().roles.begin()->second.visit;
    visit.send({.id = 1040});
    client.heard("wait 0.1");
    EXPECT_EQ(last("find 银行密码\nkey Up\ntype abc\nkey Return\nkey Up\nwait 0.1"), "银行密码已确认");

    visit.send({.id = 1036, .body = body(Paid{100, 1})});
    std::string offer = client.heard("wait 0.1");
    EXPECT_NE(offer.find("累积充值101.00元，公测充值1.00元，当前角色充值100.00元，转移成功后可在新区领取500仙石和38250灵石，公测金额"), offer.npos) << offer;
    client.heard(confirm);                              // this one asks for the password again
    client.heard("find 银行密码\nkey Up\ntype abc\nkey Return\nkey Up\nwait 0.1");
    EXPECT_NE(client.out.str().find("send 1033"), std::string::npos);
}

TEST_F(Questions, TheBagIsMergedByUniqueId) {
    auto& bag = home<Bag>() = {};
    auto order = [&] {
        std::string all;
        for (auto& stack : bag.BagItemList) all += stack.ItemUUID + " ";
        return all;
    };
    bag.SetBagItemNum({{"a", 11003, 1}, {"b", 11007, 1}, {"c", 11007, 1}});
    EXPECT_EQ(order(), "a c b ");
    bag.SetBagItemNum({{"d", 11005, 5}, {"e", 11007, 1}, {"a", 0, -1, 3}, {"b", 11007, 0}, {"f", 11003, 0}, {"11001", 0, 2}});
    EXPECT_EQ(order(), "11001 a d e c ");               // new before others of its kind; what is used up is gone
    EXPECT_EQ(bag.GetBagItemNum(11003), i64(Bag::unlimited) + 3);
}

TEST_F(Questions, ThingsOfTheBagArePickedPlaceByPlace) {
    auto pick = [](std::string& picked) -> Routine {
        picked = (co_await CreateSelectTool([](auto& stack) { return stack.ItemID == 11001; })).key();
    };
    std::string picked;
    client.heard("wait 0.5");                           // what a guest carries has come
    home<Bag>() = {};
    ask(pick(picked));
    EXPECT_NE(client.out.str().find("背包中没有合适的道具"), std::string::npos);
    home<Bag>().SetBagItemNum({{"a", 11001, 250, 3}, {"b", 11003, 1}, {"seeds", 1, 5}});
    ask(pick(picked));
    std::string all = client.heard("key Right\nkey Right\nkey Right\nkey Right\nkey Left\nkey Up\nwait 0.1");
    std::string counts;
    for (auto& line : split(all, "\n"))
        if (size_t at = line.find("拥有"); at != line.npos) counts += line.substr(at + 6, line.find("个") - at - 6) + " ";
    EXPECT_EQ(counts, "99 52 3 3 52 ") << all;
    EXPECT_EQ(picked, "a/2");
}

TEST(Secrets, OnlyThisInstallationReadsThem) {
    auto home = std::filesystem::temp_directory_path() / ("driftmoor-secrets-" + std::to_string(getpid()));
    std::filesystem::remove_all(home);
    std::filesystem::create_directories(home);
    GamePrefs prefs(home, GamePrefs::System::chinese);
    prefs.secrets.set("user:云", "e10adc3949ba59abbe56e057f20f883e");
    EXPECT_EQ(prefs.secrets.get("user:云"), "e10adc3949ba59abbe56e057f20f883e");
    EXPECT_EQ(prefs.store.text("user:云")->find("e10a"), std::string::npos);
    for (auto* file : {"prefs.json", "prefs.key"}) EXPECT_EQ(std::filesystem::status(home / file).permissions(), forOwner) << file;

    std::string kept = *prefs.store.text("user:云"), changed = kept;
    changed.back() ^= 1;
    prefs.store.set("user:风", kept);
    prefs.store.set("user:云", changed);
    for (auto* name : {"user:风", "user:云", "user:雨"}) EXPECT_EQ(prefs.secrets.get(name), "") << name;
    std::filesystem::remove_all(home);
}

TEST_F(Questions, OfOtherPlayersComeOneAfterTheOtherAndAreAlwaysAnswered) {
    std::vector<std::string> answers;
    auto asks = [&](const std::string& who, int seconds = 0) {
        AskedBy(u32(who.size()), {who + "？", seconds}, [&, who](bool agrees) { answers.push_back(who + (agrees ? " yes" : " no")); });
    };
    client.game.isInBattle = true;
    asks("甲"), asks("乙乙", 30), asks("甲"), asks("丙丙丙");
    EXPECT_EQ(client.heard("wait 1"), "");
    client.game.isInBattle = false;
    EXPECT_EQ(client.heard("wait 1"), "乙乙？\n") << "the others wait: something else may follow a battle";
    EXPECT_EQ(client.heard("wait 34"), "功能设置\n甲？\n");
    EXPECT_EQ(client.heard("key Down\nwait 1"), "甲？\n");
    EXPECT_EQ(client.heard("find 同意\nkey Up\nwait 4"), "同意\n丙丙丙？\n");
    asks("丁丁丁丁", 30);
    EXPECT_EQ(client.heard("wait 1\nfind 同意\nkey Up\nwait 1"), "丁丁丁丁？\n同意\n丙丙丙？\n");
    screens().Top()->close();                           // the server, or a change of maps
    client.heard("wait 0.1");
    EXPECT_EQ(answers, (std::vector<std::string>{"乙乙 no", "甲 yes", "丁丁丁丁 yes", "丙丙丙 no"}));
    screens().doors["Again"] = [&](auto&) { asks("甲"); };
    EXPECT_EQ(client.heard("open Again\nwait 1.2"), "甲？\n") << "answered, it may be asked again";
}

TEST_F(Questions, WithSecondsWaitForAPauseInWhatOneWritesAsLongAsTheyCan) {
    for (bool pauses : {true, false}) {
        ask([]() -> Routine { co_await CreateInputSure({{"写吧", "Write"}, {"信", "Letter"}}); }());
        client.heard("find 信\nkey Up\ntype a");
        AskedBy(7, {"甲？", 30}, [](bool) {});
        double asked = gameTime();
        std::string heard;
        for (int letters = 1; heard.find("甲？") == heard.npos; ++letters) heard = client.heard(pauses && letters > 9 ? "wait 0.5" : "type a\nwait 0.5");
        EXPECT_NEAR(gameTime() - asked, pauses ? 5.5 : 27, 1);
        client.heard("find 同意\nkey Up\nwait 0.1\nkey Down\nwait 0.1");
    }
}

TEST_F(Questions, OfOtherPlayersAreForTheRoleThatWasAsked) {
    bool isAnswered = false;
    client.game.isInBattle = true;
    AskedBy(7, {"甲？"}, [&](bool) { isAnswered = true; });
    client.heard("wait 0.1\nopen Guest");               // another one
    client.game.isInBattle = false;
    EXPECT_EQ(client.heard("wait 3").find("甲？"), std::string::npos);
    EXPECT_FALSE(isAnswered);
}

TEST_F(Questions, WhatIsEarnedDuringATalkIsToldBehindItAndToNobodyElse) {
    for (bool leaves : {false, true}) {
        client.transcript.takesTime = true;
        ask([]() -> Routine { co_await CreateDialog({"客官好，里面请，坐下喝杯热茶，歇一歇脚再走也不迟"}); }());
        Report().line("仙币5").tell();
        client.game.Update();
        EXPECT_EQ(client.heard("wait 1").find("仙币5"), std::string::npos);
        std::string heard = client.heard(leaves ? "open Login\nwait 7" : "wait 7");
        EXPECT_EQ(heard.find("仙币5") == heard.npos, leaves) << heard;
    }
}

TEST_F(Questions, AFriendIsChosen) {
    Text chosen;
    auto choose = [](Text& chosen) -> Routine { chosen = (co_await CreateSelectFriend()).name; };
    screens().doors["Choose"] = [&](auto&) { ask(choose(chosen)); };
    EXPECT_EQ(client.heard("open Choose"), "你没有任何好友\n");
    home<Friends>().FriendList = {{7, "白小满", 5, 10, 0}, {8, "沈青禾", 35, 4, 30}, {9, "魏百岁", 55, 9, 7200}};
    EXPECT_EQ(client.heard("open Choose\nkey Right\nkey Right"), "白小满，无尘洞，等级5，性别女，在线，点击选择\n沈青禾，月华林，等级35，性别女，托管30分钟，点击选择\n"
                                                                "魏百岁，无尘洞，等级55，性别男，离线2小时，点击选择\n");
    client.heard("key Up\nwait 0.1");
    EXPECT_EQ(chosen.str(), "魏百岁");
}
