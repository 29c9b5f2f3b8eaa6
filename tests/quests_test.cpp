#include "client.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "quests/quests.hpp"

#include <gtest/gtest.h>

TEST(Quests, MapsAndBountiesComeFirstAndTheStoryLast) {
    Client client;
    client.heard("open Guest\nwait 0.5");
    QuestList::Reply told;
    for (u8 kind : {4, 0, 6, 7, 6}) told.quests.push_back({.kind = kind, .id = 7000 + i32(told.quests.size()), .state = 1});
    for (auto& visit : practice().visits) visit.tell<QuestList>(told);
    client.heard("wait 0.1");
    std::vector<int> order;
    for (auto& quest : home<Quests>().taken()) order.push_back(quest.id);
    EXPECT_EQ(order, (std::vector{7003, 7002, 7004, 7001, 7000}));
}
