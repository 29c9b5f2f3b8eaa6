#include "client.hpp"

#include <gtest/gtest.h>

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
        {"an accepted password", 1032, "open ShopKq1\nwait 0.5\nkey Up\nkey Up\nwait 0.3\nkey Up\nwait 0.3\nfind Confirm\nkey Up\nwait 0.3\nfind Buy it\nkey Up\nwait 0.3\n" + password, "key Right\nkey Left"},
    };
    for (auto& row : cases) {
        Client client({}, R"({"disturbances": "delay )" + std::to_string(row.message) + R"( 10"})");
        client.heard("# role: level 30, coins 90000, stones 300, 10111 20, 10101 20\nopen Login\nopen Guest\nwait 0.5\n" + row.asks + "\nwait 8\n" + row.goesOn);
        auto here = [&] {
            screens().SayWhere();
            return client.heard("wait 0.1");
        };
        std::string before = here();
        client.heard("wait 5");
        EXPECT_EQ(here(), before) << row.what;
    }
}
