#include "client.hpp"
#include "common/travel.hpp"
#include "common/unasked.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"
#include "social/chat.hpp"
#include "social/messages.hpp"
#include "social/vows.hpp"
#include "ui/dialogs.hpp"
#include "visitor.hpp"
#include "world/team.hpp"

#include <gtest/gtest.h>

TEST(Fellows, StayNearTheirPlayer) {
    Client client;
    Role role{.id = 5};
    struct {
        u32 fellow;
        int atFirst, beside20, beside58;
    } table[] = {{900'001, 30, 30, 58}, {900'004, 8, 22, 60}, {900'005, 1, 19, 57}, {900'007, 60, 60, 60}, {900'010, 55, 55, 55}, {900'029, 1, 5, 43}};
    for (auto& [id, atFirst, beside20, beside58] : table)
        for (auto [level, expected] : {std::pair{1, atFirst}, {20, beside20}, {58, beside58}}) {
            role.level = level;
            EXPECT_EQ(FindFellow(id)->LevelBeside(role), expected) << id << " " << level;
        }
    EXPECT_EQ(FindFellow(900'032), nullptr);
}

TEST(Fellows, ComeCloserOnceADayInEachWay) {
    Client client;
    Role role{.id = 5}, other{.id = 6};
    for (auto by : {Closer::talk, Closer::talk, Closer::fight}) ComeCloser(role, 900'005, by);
    EXPECT_EQ(Closeness(role, 900'005), 2);
    EXPECT_EQ(Closeness(other, 900'005), 0);
    EXPECT_TRUE(IsTurn(role, Chatter::near) && IsTurn(role, Chatter::world) && IsTurn(other, Chatter::near));
    EXPECT_FALSE(IsTurn(role, Chatter::near));
    client.heard("wait 180");
    EXPECT_TRUE(IsTurn(role, Chatter::near));
    EXPECT_FALSE(IsTurn(role, Chatter::world));
}

TEST(Fellows, AllOfThemAnswerWhoeverSpeaksInvitesOrVisits) {
    Client client;
    client.heard("# role: level 30\nopen Guest\nopen MyWorld\nwait 2");
    std::vector<u32> everybody;
    for (auto& fellow : fellows()) everybody.push_back(fellow.id);
    for (int number = 0; number < 100; ++number) everybody.push_back(Filler(number).id);
    for (u32 who : everybody) {
        for (auto* words : {"hello", "The river is high today"}) net().tell<SendPersonalMessage>({i32(who), words, ChatInfo::text});
        open("ReqRoleInfo", who);
        GetTeamInvite(who);
        GoFriendHome(who, {45, 135}, true);
        client.heard("wait 0.2");
    }
    client.heard("wait 12");
    for (u32 who : everybody)
        if (auto* talk = home<Chat>().talk(who); FindFellow(who)->IsOn()) EXPECT_GE(talk ? talk->chatList.size() : 0, 2u) << who;
}

TEST(Fellows, WhoLooksForAMasterAsksOnceADayUntilHeHasOne) {
    constexpr u32 pupil = 900'029;
    Client client;
    Visitor master;
    master.role.account = 1, master.role.level = 45;
    enum { nothing, no, yes };
    for (auto [day, answer, asked] : {std::tuple(1, nothing, 1), {2, no, 1}, {3, yes, 1}, {4, nothing, 0}}) {
        int questions = 0;
        for (int minute = 0; minute < 120; minute += 11) {          // others ask, too, one in ten minutes
            client.heard(Text("clock 2030-03-0{0}T{1}:{2}0+08:00\nwait 20")(day, 14 + minute / 60, minute % 60 / 10).zh);
            master.line->receive(master.in.in);
            while (auto frame = master.in.next()) questions += readReply(*frame).id == WantTeacher::id;
        }
        EXPECT_EQ(questions, asked) << "on day " << day;
        if (answer) master.ask<ResponseTeacher>({pupil, answer == yes})();
    }
}

struct Unasked : testing::Test {
    Client client{{.language = GamePrefs::System::chinese}};
    std::string mention(const std::string& words, const std::string& then) {
        screens().doors["Mention"] = [=](auto&) { Mention(words); };
        return client.heard("open Mention\n" + then);
    }
};

TEST_F(Unasked, WhatWaitsAtEntryIsOneSentence) {
    client.heard("open MyWorld");
    MentionAtEntry("欢迎");                             // to somebody without an account
    home().UserID = 1;
    int unread = 3;
    MentionAtEntry([&] { return Text("未读邮件{0}")(unread); });
    MentionAtEntry("2条私聊消息");
    client.heard("wait 2.9\nkey Right\nwait 0.3");
    unread = 2;                                         // one was read before there was silence
    std::string heard = client.heard("wait 6");
    EXPECT_NE(heard.find("未读邮件2，2条私聊消息"), std::string::npos) << heard;
    MentionAtEntry("未读邮件3");                        // one has come while the line was lost
    EXPECT_EQ(client.heard("wait 6"), "未读邮件3\n");
}

TEST_F(Unasked, NobodyTalksIntoAQuestionOrAGame) {
    client.heard("open MyWorld\nwait 6");
    EXPECT_EQ(mention("下雨了", "wait 1.2"), "下雨了\n");

    game().routines.start([]() -> Routine { co_await CreateMakeSure({"去吗？", "Go?"}); }());
    client.heard("wait 0.1");
    EXPECT_EQ(mention("船来了", "wait 5"), "");
    client.heard("key Down");
    EXPECT_EQ(client.heard("wait 2\nwait 2"), "船来了\n");

    auto game = std::make_optional<Undisturbed>();
    Mention("船走了");
    client.heard("wait 301");
    game.reset();
    EXPECT_EQ(client.heard("wait 10"), "") << "by now it is only found in its list";
}
