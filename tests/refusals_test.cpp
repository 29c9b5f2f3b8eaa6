#include "battle/record_file.hpp"
#include "battle/shares.hpp"
#include "net/record.hpp"
#include "social/friend_messages.hpp"
#include "visitor.hpp"

#include <gtest/gtest.h>

// What a step takes is weighed by the server alone. Whoever has one too little hears what lacks, and nothing is taken; whoever has just
// enough gets through, and has it no more.
TEST(Refusals, OneTooLittle) {
    Client client{{.language = GamePrefs::System::chinese}, R"({"always_open": true})"};
    client.heard("clock 2030-03-04T20:00+08:00");
    Visitor one;
    Role& role = one.role;

    struct {
        const char* what;
        Ask ask;
        std::string enough, less;                       // what the role is, as in the head of a script; and what is different one below
        std::string then;
        std::function<void()> before = [] {};           // what else there must be
    } table[] = {
        // growth

        // things and the workshop

        // pets, mounts, partners

        // friends, letters, red packets
        {"room for friends", one.ask<AddFriendUpperLimit>(), "friendships.limit 50, stones 50", "stones 49", "仙石不足50，当前仙石49"},

        // shops, auction, trading house, welfare

        // the world, games

        // battles
        {"a battle for everybody", one.ask<SendBattle>({ShareChannel::everybody, gzipped(packedBattle({}))}), "stones 50", "stones 49", "仙石不足50，当前仙石49"},

        // the gang

        // home and children

        // events and honours
    };
    for (auto& [what, ask, enough, less, then, before] : table) {
        Become(role, "line 1, level 60, map 6, " + enough + ", " + less);
        before();
        auto has = uncounted(all(role));
        EXPECT_EQ(ask(), then) << what;
        EXPECT_TRUE(uncounted(all(role)) == has) << what << " is refused, and changes something";

        Become(role, "line 1, level 60, map 6, " + enough);
        before();
        has = uncounted(all(role));
        EXPECT_EQ(ask(), "") << what;
        EXPECT_TRUE(uncounted(all(role)) != has) << what << " changes nothing";
    }
}
