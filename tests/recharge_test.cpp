#include "client.hpp"
#include "economy/presents.hpp"
#include "economy/purse.hpp"
#include "economy/recharge.hpp"
#include "guild/gang.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "social/friends.hpp"

#include <gtest/gtest.h>

TEST(Recharge, PricesAreExactTenths) {
    const struct { i64 stones; std::string price, line, amount; } cases[] = {
        {0, "0", "0.0", "0.00"}, {3, "0.3", "0.3", "0.30"}, {100, "10", "10.0", "10.00"}, {1005, "100.5", "100.5", "100.50"},
        {1'310'721, "131072.1", "131072.1", "131072.10"}, {2'147'483'647, "214748364.7", "214748364.7", "214748364.70"}};
    for (auto& [stones, price, line, amount] : cases) EXPECT_EQ(std::tuple(Yuan(stones), Yuan(stones, 1), Yuan(stones, 2)), std::tuple(price, line, amount));
}

TEST(Recharge, WhateverTheBalanceAnswersIsHeard) {
    const struct { std::string typed, answer, heard; } cases[] = {
        {"", "", "That isn't an amount of Immortal Stones\n"},
        {"0", "", "That isn't an amount of Immortal Stones\n"},
        {"9999999999", "", "That isn't an amount of Immortal Stones\n"},
        {"0105", R"({"issucceed":false,"error":"Balance too low"})", "Balance too low\n"},
        {"105", "<html>", "The server's answer can't be understood\n"},
        {"105", "lost", "The connection failed\n"},
    };
    for (auto& row : cases) {
        Client client;
        std::map<std::string, std::string> sent;
        http().pages[balancePage] = [&](auto& fields) {
            sent = fields;
            if (row.answer == "lost") throw std::runtime_error("the line is down");
            return row.answer;
        };
        client.heard("open Guest\nwait 0.5");
        home<OwnGang>().id = "g7";
        client.heard("open Recharge\nwait 0.1\nfind How Many Immortal Stones\nkey Up\ntype " + row.typed + "\nkey Return\nfind Platform Balance Pay");
        std::string said = client.heard("key Up\nwait 1");
        if (!row.answer.empty()) {
            client.heard("find Bank Password\nkey Up\ntype 123456\nkey Return\nkey Up");
            screens().find("Recharge")->close();                // the answer is heard on any screen
            said = client.heard("wait 1");
            EXPECT_EQ(std::pair(sent["Amount"], sent["FactionId"]), std::pair(std::string("10.50"), std::string("g7")));
            EXPECT_TRUE(sent["SenderOrderId"].starts_with("dmye") && sent["SenderOrderId"].size() == 11) << sent["SenderOrderId"];
        }
        EXPECT_TRUE(said.ends_with(row.heard)) << row.typed << row.answer << ": " << said;
    }
}

TEST(Recharge, WhatWasBoughtWithMoneyIsRewarded) {
    Client client{{.language = GamePrefs::System::chinese}};
    client.heard("open Guest\nwait 0.5");
    auto& role = practice().roles.at(home().RoleId);
    role.get<Recharges>().stones.Today() = 100;
    client.heard("open Fuli\nwait 0.5\nfind 首充奖励\nkey Up\nwait 0.2\nfind 领取奖励\nkey Up\nwait 2\nkey Down\nfind 限时累计充值\nkey Up\nwait 0.2\nkey Right\nkey Right\nkey Right\nkey Up\nwait 2\nopen Mail\nwait 0.5\nfind 一键领取\nkey Up\nfind 确定\nkey Up\nwait 2");
    EXPECT_EQ(role.get<Purse>().Lingshi, Purse::first(role).Lingshi + 750);
    EXPECT_GT(role.get<Bag>().GetBagItemNum(12235), 0) << "an egg for the first time";
}

TEST(Recharge, AnAccountsRolesDontMakeEachOtherRich) {
    Client client;
    client.heard("open Guest\nwait 0.5");
    auto& role = practice().roles.at(home().RoleId);
    auto& other = practice().roles.try_emplace(77, Role{.id = 77, .name = "Other", .account = 5}).first->second;
    role.account = 5;
    other.get<Limits>().thisWeek("recharge") = 60;
    std::string heard = client.heard("open Recharge\nwait 0.1\nfind Buy 100\nkey Up\nfind Alipay\nkey Up\nwait 0.2\nfind Confirm\nkey Up\nwait 0.5");
    EXPECT_NE(heard.find("You can still buy 40"), heard.npos) << heard;

    constexpr int lotion = 12421;                       // what is bought for somebody can't be sold on
    GivePresent(other, role.id, lotion, 2, true);
    client.heard("open Mail\nwait 0.5\nfind Claim\nkey Up\nfind Confirm\nkey Up\nwait 1");
    auto* present = role.get<Bag>().FindItemByUUID(std::to_string(lotion));
    ASSERT_TRUE(present);
    EXPECT_EQ(std::pair(present->ItemNum, present->ItemLimitNum), std::pair(0, 2));
}
