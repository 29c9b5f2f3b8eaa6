#include "client.hpp"
#include "common/letters.hpp"
#include "economy/purse.hpp"
#include "player.hpp"

#include <gtest/gtest.h>

TEST(Mail, WhatIsRefusedStaysInTheLetter) {
    const struct { std::string refused, button; } cases[] = {{"refuse 1505", "Claim attachment\nkey Right"}, {"refuse 1511", "Claim attachment and delete mail"}, {"refuse 1512", "Claim all mail attachments"}};
    for (auto& row : cases) {
        Client client({}, R"({"disturbances": ")" + row.refused + R"("})");
        client.heard("open Guest\nwait 0.5");
        auto& role = practice().roles.at(home().RoleId);
        SendLetter(role, {"Aunt Su", "For the road", "Eat.", {{11001, 3}}, 2'000});
        i64 had = home<Purse>().HomeCoin;
        client.heard("open Mail\nwait 0.2" + std::string(row.refused == "refuse 1512" ? "" : "\nkey Up\nkey Up\nwait 0.2") + "\nfind " + row.button);
        std::string said = client.heard("key Up\nwait 0.2" + std::string(row.refused == "refuse 1512" ? "\nfind Confirm\nkey Up\nwait 1" : "\nwait 1"));
        EXPECT_EQ(said.find("uccessfully"), std::string::npos) << said;
        EXPECT_EQ(std::pair(home<Purse>().HomeCoin, role.get<Purse>().HomeCoin), std::pair(had, had)) << row.refused;
        screens().find("Mail")->close();
        EXPECT_NE(client.heard("wait 0.1\nopen Mail\nwait 0.2\nkey Up").find("For the road"), std::string::npos) << row.refused;
    }
}
