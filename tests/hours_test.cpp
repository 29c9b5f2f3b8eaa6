#include "battle/training.hpp"
#include "client.hpp"
#include "companions/pets.hpp"
#include "core/date.hpp"
#include "economy/purse.hpp"
#include "items/bag.hpp"
#include "player.hpp"

#include <gtest/gtest.h>

TEST(Hours, OfTheServer) {
    struct { const char* clock; double from, to; std::initializer_list<int> weekdays; bool isOpen; } table[] = {
        {"2030-03-04T11:59:59Z", 20, 22, {}, false},    // a Monday, 19:59:59 there
        {"2030-03-04T12:00:00Z", 20, 22, {}, true},
        {"2030-03-04T14:00:00Z", 20, 22, {}, false},
        {"2030-03-04T12:10:00Z", 20.5, 22, {}, false},
        {"2030-03-04T17:00:00Z", 22, 8, {1}, true},     // Tuesday at one, and it began on Monday
        {"2030-03-05T15:00:00Z", 22, 8, {1}, false},
        {"2030-03-03T16:30:00Z", 0, 24, {1}, true},     // still Sunday elsewhere
        {"2030-03-03T15:30:00Z", 0, 24, {7}, true},
    };
    Client client;
    for (auto& [clock, from, to, weekdays, isOpen] : table) {
        client.heard(std::string("clock ") + clock);
        EXPECT_EQ(isHour(from, to, weekdays), isOpen) << clock << " " << from << " to " << to;
    }
}

TEST(Hours, AreSaidAsPeopleSayThem) {
    Client client;
    client.heard("clock 2030-03-04T12:00:00Z");
    struct { const char *instant, *chinese, *english; } table[] = {
        {"2030-03-01 16:00:00", "3月1日16点", "March 1, 4 PM"},
        {"2030-03-01 00:05:59", "3月1日0点05分", "March 1, 12:05 AM"},
        {"2029-12-31 12:30:00", "2029年12月31日12点半", "December 31, 2029, 12:30 PM"},
    };
    for (auto& [instant, chinese, english] : table) EXPECT_EQ(SaidTime(*serverTime(instant) + std::chrono::hours(8)), (Text{chinese, english}));
}

TEST(Hours, OneSettingOpensAll) {
    Client client({}, R"({"always_open": true})");
    EXPECT_TRUE(isHour(3, 3.1, {2}) && isHour(15, 15.1, {5}));
}

TEST(Newcomers, AreWhatAScriptNeeds) {
    Client client;
    EXPECT_EQ(client.heard("# role: level 60, coins 7, 10111 20, 10100 3 bound, training.victories 3\nopen Guest\nwait 0.5"), "");
    auto& role = practice().roles.at(1);
    EXPECT_EQ(std::tuple(home().RoleLv, role.get<Pets>().PetList[0].level, role.get<Training>().victories), std::tuple(60, 60, 3));
    EXPECT_EQ(std::tuple(home<Purse>().HomeCoin, home<Purse>().Gold, home<Bag>().BagItemList.size()), std::tuple(7, 0, 2u));
    EXPECT_EQ(home<Bag>().FindItemByUUID("10100")->ItemLimitNum, 3);
    std::istringstream wrong("# role: coinz 5");
    EXPECT_EQ(client.script.run(wrong), 2);
}
