#include "client.hpp"
#include "common/letters.hpp"
#include "economy/purse.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "social/mail.hpp"

#include <gtest/gtest.h>

TEST(Mail, IsDatedInSecondsSince1970) {
    Writer<Lengths::int32> letter;
    letter(std::string("1"), std::string("title"), i64(1'898'553'600), std::string("words"));
    EXPECT_EQ(read<OpenMail::Reply>(letter.out).sent, std::chrono::sys_days(std::chrono::year(2030) / 3 / 1));
}

TEST(Mail, WhatIsRefusedStaysInTheLetter) {
    const struct { std::string refused, button; } cases[] = {{"refuse 1505", "Claim it\nkey Right"}, {"refuse 1511", "Claim it and delete the mail"}, {"refuse 1512", "Claim Everything\nkey Up\nfind Confirm"}};
    for (auto& row : cases) {
        Client client({}, R"({"disturbances": ")" + row.refused + R"("})");
        client.heard("open Guest\nwait 0.5");
        auto& role = practice().roles.at(home().RoleId);
        SendLetter(role, {"Aunt Su", "For the road", "Eat.", {{11001, 3}}, 2'000});
        i64 had = home<Purse>().HomeCoin;
        client.heard("open Mail\nwait 0.2" + std::string(row.refused == "refuse 1512" ? "" : "\nkey Up\nkey Up\nwait 0.2") + "\nfind " + row.button);
        std::string said = client.heard("key Up\nwait 1.2");
        EXPECT_EQ(said.find("uccessfully"), std::string::npos) << said;
        EXPECT_EQ(std::pair(home<Purse>().HomeCoin, role.get<Purse>().HomeCoin), std::pair(had, had)) << row.refused;
        screens().find("Mail")->close();
        EXPECT_NE(client.heard("wait 0.1\nopen Mail\nwait 0.2\nkey Up").find("For the road"), std::string::npos) << row.refused;
    }
}

TEST(Mail, WhatIsTakenIsThePlayersThoughTheMailboxHasClosed) {
    Client client({}, R"({"disturbances": "delay 1512 2"})");
    client.heard("open Guest\nwait 0.5");
    auto& role = practice().roles.at(home().RoleId);
    SendLetter(role, {"Aunt Su", "For the road", "Eat.", {{11001, 3}}, 2'000});
    i64 had = home<Purse>().HomeCoin, salves = home<Bag>().GetBagItemNum(11001);
    client.heard("open Mail\nwait 0.2\nfind Claim Everything\nkey Up\nfind Confirm\nkey Up\nwait 0.2");
    screens().find("Mail")->close();
    client.heard("wait 3");
    EXPECT_EQ(std::pair(home<Purse>().HomeCoin, home<Bag>().GetBagItemNum(11001)), std::pair(had + 2'000, salves + 3));
}

TEST(Mail, ALetterThatComesLateIsReadToWhoeverStillWaitsForIt) {
    const struct { std::string disturbed, keys, heard; } cases[] = {
        {"lose 1502", "key Up", "The server didn't answer\n"},                             // one can press again
        {"delay 1502 8", "", "Eat.\n"},
        {"delay 1502 12", "key Right\nkey Up\nwait 8", "Drink.\n"},                        // by then the first has come, too
    };
    for (auto& [disturbed, keys, heard] : cases) {
        Client client({}, R"({"disturbances": ")" + disturbed + R"("})");
        client.heard("open Guest\nwait 0.5");
        for (auto* words : {"Drink.", "Eat."}) SendLetter(practice().roles.at(home().RoleId), {"Aunt Su", "For the road", words});
        client.heard("open Mail\nwait 2\nkey Up\nkey Up\nwait 7.5\n" + keys + "\nwait 0.1");
        EXPECT_EQ(client.heard("wait 10"), heard) << disturbed;
    }
}

TEST(Mail, WhoeverHasSeenThatItHasComeIsntToldSo) {
    Client client;
    client.heard("open Guest\nwait 6");
    client.transcript.takesTime = true;
    for (bool isSeen : {false, true}) {
        client.heard("key Right");                      // one hears something else first
        SendLetter(practice().roles.at(home().RoleId), {"Aunt Su", "For the road", "Eat."});
        std::string heard = client.heard(std::string(isSeen ? "open Mail\n" : "") + "wait 10");
        EXPECT_EQ(heard.find("New mail") == heard.npos, isSeen) << heard;
    }
}

TEST(Mail, LettersThatComeTogetherAreHeardAsOne) {
    Client client;
    client.heard("open Guest\nwait 6");
    for (int lot = 1; lot <= 3; ++lot) SendLetter(practice().roles.at(home().RoleId), {"Auction House", "Sold to you", "Yours."});
    client.out.str("");
    EXPECT_EQ(client.heard("wait 5"), "New mail\n");
    std::string all = client.out.str();
    size_t pigeon = all.find("sound Sound/Game/xinyoujian");
    EXPECT_TRUE(pigeon != all.npos && all.find("xinyoujian", pigeon + 30) == all.npos) << all;
}

TEST(Mail, WhatIsClaimedLateIsToldWithoutALetterOnAnotherScreen) {
    Client client({}, R"({"disturbances": "delay 1505 10"})");
    client.heard("open Guest\nwait 0.5");
    SendLetter(practice().roles.at(home().RoleId), {"Aunt Su", "For the road", "Eat.", {}, 2'000});
    client.heard("open Mail\nwait 0.2\nkey Up\nkey Up\nwait 0.2\nfind Claim it\nkey Right\nkey Up\nwait 8\nopen Bag\nwait 1");
    EXPECT_EQ(client.heard("wait 3"), "Rewards claimed successfully\n");
}

TEST(Mail, ANewLanguageHoldsForWhatHasComeBeforeToo) {             // and for who has been at the wish tree
    Client client;
    client.heard("open Guest\nwait 0.5\nopen WishRecord\nwait 0.2");
    screens().find("WishRecord")->close();
    SendLetter(practice().roles.at(home().RoleId), {{"苏大娘", "Aunt Su"}, {"路上吃", "For the road"}, {"趁热吃。", "Eat."}});
    Text::english = false;
    EXPECT_TRUE(client.heard("open Mail\nwait 0.2\nkey Up\nkey Up\nwait 0.2").ends_with("苏大娘：路上吃-未读\n趁热吃。\n"));
    EXPECT_EQ(client.heard("open WishRecord\nwait 0.2\nkey Up"), "许愿记录列表，共2项\n闻人静在此许愿，点击回访\n");
}
