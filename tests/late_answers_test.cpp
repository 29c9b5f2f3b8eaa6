#include "client.hpp"
#include "common/letters.hpp"
#include "common/unasked.hpp"
#include "core/date.hpp"
#include "economy/presents.hpp"
#include "player.hpp"
#include "practice/limits.hpp"

#include <gtest/gtest.h>

// However late an answer comes, whoever has done nothing since but ask for it again is led to it, and once.
TEST(LateAnswers, LeadWhoeverStillWaits) {
    const struct { const char *what; int message; std::string goesThere, asks, heard; } cases[] = {
        {"the mailbox", 1501, "", "open Mail", "Mail, 1 item"},
        {"a letter", 1502, "open Mail\nwait 0.5\nkey Up", "key Up", "Eat."},
        {"a leaderboard", 1111, "open Rank\nwait 0.5", "key Up", "Experience Leaderboard, 50 items"},
        {"a team", 2563, "open Team\nwait 0.5\nkey Up\nkey Right", "key Up", "Lu Xingzhou"},
        {"a page", 2986, "open GangNews 1\nwait 13\nfind Next Page", "key Up", "Page 2 of"},
        {"a question", 2309, "open Equipment\nwait 0.5\nkey Up\nfind Recast\nkey Up\nfind Recast with 1", "key Up", "Recast it with 1 portion"},
        {"the goods of a shop", 1201, "", "open ShopKq5", "Goods, 6 items"},
        {"the teams that one could join", 2562, "", "open Team", "Team, 2 items"},
    };
    for (auto& row : cases)
        for (auto* seconds : {"8", "12"})
            for (bool isAskedAgain : {false, true}) {
                Client client({}, R"({"disturbances": "delay )" + std::to_string(row.message) + " " + seconds + "\"}");
                client.heard("# role: level 30, clan.gang 1\nopen Guest\nwait 0.5");
                SendLetter(practice().roles.at(home().RoleId), {"Aunt Su", "For the road", "Eat."});
                client.heard(row.goesThere);
                std::string said = client.heard(row.asks + "\nwait 7.2") + client.heard((isAskedAgain ? row.asks : "") + "\nwait 5.3");
                EXPECT_NE(said.find(row.heard), said.npos) << row.what << " after " << seconds << ": " << said;
                std::string back = client.heard("key Down\nwait 0.1");
                EXPECT_EQ(client.heard("wait 10"), "") << row.what << " after " << seconds << ", behind " << back;
            }
}

TEST(LateAnswers, OpenBelowAQuestionThatHasComeMeanwhile) {
    Client client({}, R"({"disturbances": "delay 1501 3"})");
    client.heard("open Guest\nwait 0.5\nkey Right\nopen Mail\nwait 1");
    bool agrees = false;
    client.game.routines.start([](bool& agrees) -> Routine {
        co_await CreateMakeSure("Do you come along?");
        agrees = true;
        co_await CreateMakeSure("At once?");
    }(agrees));
    EXPECT_EQ(client.heard("wait 4"), "Do you come along?\n");
    EXPECT_EQ(client.heard("key Right\nkey Up\nwait 1"), "Confirm\nAt once?\n");
    EXPECT_TRUE(agrees);
    EXPECT_EQ(client.heard("key Down\nwait 1"), "Mail, empty\n");
}

// Whoever has heard that the server didn't answer goes on. What comes then is told, but he is where he was, and so is what he has written.
TEST(LateAnswers, MoveNobodyWhoHasGoneOn) {
    const std::string password = "find Bank password\nkey Up\ntype 888888\nkey Return\nkey Up\n";
    const struct { const char *what; int message; std::string asks, goesOn; } cases[] = {
        {"a talk", 2519, "open MyWorld\nwait 1\nkey G\nfind Medicine Merchant\nkey Up\nuntil send 2519", "open Bag\nwait 0.5\nkey Right"},
        {"a way home", 2512, "open MyWorld\nwait 1\nfind Functions\nkey Up\nfind Home\nkey Up", "open Bag\nwait 0.5\nkey Right"},
        {"a recast piece", 2303, "open Equipment\nwait 0.5\nkey Up\nfind Recast\nkey Up\nfind Recast with 1\nkey Up\nwait 0.3\nfind Confirm\nkey Up\nwait 0.3\n" + password, "open Bag\nwait 0.5\nkey Right"},
        {"an accepted quest", 2403, "open Renwu\nwait 0.5\nfind Available\nkey Up\nkey Up\nfind Accept\nkey Up", "key Down\nkey Right"},
        {"a saved plan", 1570, "open SkillPlanLayer\nwait 0.1\nkey Up\nkey Up\nkey Up\nkey Up\nwait 0.1\nkey Down\nkey Down\nkey Down\nfind Save\nkey Up", "key Up\nkey Up\nkey Right\nkey Up\nkey Right\nkey Up\nwait 0.1"},
        {"a wished friend", 1603, "open FriendKq\nwait 0.5\nkey Up\nfind ID or name\nkey Up\ntype Bai Xiaoman\nkey Return\nkey Right\nkey Up", "key Left\nkey Up\ntype 2\nkey Return"},
        {"a page", 2986, "open GangNews 1\nwait 11\nfind Next Page\nkey Up", "key Left\nkey Left\nkey Left\nkey Up\nkey Right"},
        {"an accepted password", 1032, "open ShopKq1\nwait 0.5\nkey Up\nkey Up\nwait 0.3\nkey Up\nwait 0.3\nfind Confirm\nkey Up\nwait 0.3\nfind Buy it\nkey Up\nwait 0.3\n" + password, "key Right\nkey Left"},
    };
    for (auto& row : cases) {
        Client client({}, R"({"disturbances": "delay )" + std::to_string(row.message) + R"( 10"})");
        client.heard("# role: level 30, clan.gang 1, coins 90000, stones 300, 10111 20, 10101 20\nopen Login\nopen Guest\nwait 0.5\n" + row.asks + "\nwait 8\n" + row.goesOn);
        auto here = [&] {
            screens().SayWhere();
            return client.heard("wait 0.1");
        };
        std::string before = here();
        client.heard("wait 5");
        EXPECT_EQ(here(), before) << row.what;
    }
}

// Whoever has paid, heard that the server didn't answer and left hears all the same what has come of it, once, and stays where he is.
TEST(LateAnswers, TellWhatHasBeenPaidForAlsoOutsideItsScreen) {
    const std::string gear = "open Equipment\nwait 0.5\nkey Up\nfind ", agrees = "\nkey Up\nwait 0.3\nfind Confirm\nkey Up";
    const struct { const char *what; int message; std::string asks, heard; } cases[] = {
        {"forged", 2301, gear + "Forge\nkey Up\nkey PageDown" + agrees, "queue 1 Forged into"},
        {"refined", 2302, gear + "Refine\nkey Up\nkey PageDown" + agrees, "queue 1 It "},
        {"inlaid", 2306, gear + "Inlay\nkey Up\nkey PageDown\nkey Up" + agrees, "queue 1 Inlaid. Attack Soul Stone is level 1 now"},
        {"blessed", 2305, gear + "Bless\nkey Up\nkey PageDown" + agrees, "queue 1 Blessed"},
        {"recruited", 3021, "open Partner\nwait 0.5\nfind Thunder\nkey Up\nfind Recruit" + agrees, "queue 1 Recruited"},
        {"a talent", 3072, "open Skill\nwait 0.3\nfind Talent Skills\nkey Up\nkey Right\nkey Up" + agrees, "queue 1 You learned"},
        {"an inner force", 1553, "open Skill\nwait 0.5\nkey Up\nkey Up\nfind Raise as" + agrees, "queue 1 Evergreen Art upgraded"},
        {"lost experience", 1835, "open Fuli\nwait 0.5\nfind Get Back\nkey Up\nwait 0.2\nfind Pay with Sp" + agrees, "queue 1 You got back"},
        {"room for friends", 1626, "open FriendKq\nwait 0.5\nkey Up\nfind Make Room" + agrees, "queue 1 There is room"},
        {"offered for sale", 2802, "open JiaoYiHang\nwait 0.5\nfind Manage\nkey Up\nkey Up\nwait 0.2\nkey Up\nwait 0.2\nkey Up\nfind Offer It" + agrees, "queue 1 Offered"},
        {"bought from others", 2804, "open JiaoYiHang\nwait 0.5\nkey Up\nkey Up\nfind Medicine\nkey Up\nkey Up\nwait 0.3\nfind Confirm" + agrees, "sound Voice/Wine/goumaichenggong"},
        {"used", 1232, "open Bag\nwait 0.3\nkey Up\nfind Junior Gem Bag\nkey Up\nfind Use" + agrees, "sound Voice/Wine/shiyongchenggong"},
    };
    for (auto& row : cases) {
        Client client({}, R"({"always_open": true, "disturbances": "delay )" + std::to_string(row.message) + R"( 11"})");
        client.heard("# role: level 60, coins 9000000, stones 9000, spirits 90000, 10002 9, 10101 60, 10111 90, 10121 20, 12223 9, 12236 5, 12412 30, 12413 9, 12201 3\nopen Login\nopen Guest\nwait 0.5");
        home().BankPwd = "known";
        auto& his = practice().roles.at(home().RoleId);
        his.get<Presents>() = {.level = 60, .levelBefore = 60, .day = ServerDay()};
        his.get<Limits>().days["experience"] = {ServerDay(), 0, 3000};
        std::string asked = client.heard(row.asks + "\nwait 8");
        EXPECT_NE(asked.find("The server didn't answer"), asked.npos) << row.what << ": " << asked;
        for (int i = 0; i < 6 && screens().Top()->name != "Guest"; ++i) client.heard("key Down\nwait 0.1");
        client.heard("wait 9");
        std::string told = client.out.str();
        size_t first = told.find(row.heard);
        EXPECT_NE(first, told.npos) << row.what << ": " << told;
        EXPECT_EQ(told.find(row.heard, first + 1), told.npos) << row.what << ": " << told;
        EXPECT_EQ(screens().Top()->name, "Guest") << row.what;
    }
}

// A captain leads him elsewhere, and the list where he has paid closes before the answer is there.
TEST(LateAnswers, TellWhatHasBeenPaidForInAScreenThatTheWorldHasClosed) {
    Client client({}, R"({"disturbances": "delay 2608 5"})");
    client.heard("# role: stones 90\nopen Login\nopen Guest\nwait 0.5");
    home().BankPwd = "known";
    client.heard("open Pet\nwait 0.5\nfind You can carry\nkey Up\nwait 0.3\nfind Confirm\nkey Up\nwait 2");
    screens().closeAll({"Guest"});
    EXPECT_EQ(client.heard("wait 9"), "You can carry one more pet\n");
}

// A game keeps news away as long as it is open, whatever the server still owes its screen.
TEST(LateAnswers, KeepNobodySilentWhoHasLeft) {
    Client client({}, R"({"always_open": true, "disturbances": "lose 2032 3"})");
    client.heard("# role: level 30\nopen Login\nopen Guest\nwait 0.5\nopen Question\nwait 3\nkey Right\nkey Up\nwait 3\nkey Up\nwait 8");
    Mention("The terrace has opened");
    EXPECT_EQ(client.heard("wait 5"), "");
    client.heard("key Down\nwait 0.2\nfind Confirm\nkey Up");
    EXPECT_NE(client.heard("wait 5").find("The terrace has opened"), std::string::npos);
}
