#include "client.hpp"
#include "common/travel.hpp"
#include "economy/purse.hpp"
#include "games/mine_field.hpp"
#include "player.hpp"
#include "practice/practice.hpp"
#include "town/story.hpp"
#include "world/ghosts.hpp"
#include "world/npcs.hpp"
#include "world/players.hpp"
#include "world/positions.hpp"
#include "world/world.hpp"

#include <gtest/gtest.h>

// The role stands where a test wants it, with the maps' own games around it.
struct GameMaps : testing::Test {
    Client client{{.language = GamePrefs::System::chinese}};
    Role& role;

    GameMaps() : role(entered()) {}
    Role& entered() {
        prefs().IsSpeakRegion = false;
        client.heard("clock 2030-03-04T19:30+08:00\nopen MyWorld\nwait 1");
        return *practice().visits.back().role;
    }
    std::string stand(int map, Place at) {
        role.map = map, role.at = at;
        change({map, at});
        return client.heard("wait 0.3");
    }
    std::string all(const std::string& lines) {         // sounds and messages as well
        client.heard(lines);
        return client.out.str();
    }
};

TEST(MineField, CellsTouchWithoutWrapping) {
    Formation field;
    field.demons = {1, 7, 8, 6, 16, 17, 18};
    for (auto [cell, around] : {std::pair{0, 3}, {6, 0}, {5, 1}, {13, 1}, {9, 4}, {24, 3}, {48, 0}, {1, 2}})
        EXPECT_EQ(field.DemonsAround(cell), around) << cell;
}

struct MineFieldGame : GameMaps {
    static inline std::vector<Formation> drawn;         // the first ones of every script
    static void SetUpTestSuite() {
        Client client;
        drawn = std::vector<Formation>(3);
    }
};
TEST_F(MineFieldGame, WhoFindsFiveEssencesIsThankedOnceOnItsDay) {
    auto wins = [&, game = drawn.begin()]() mutable {
        stand(8, {330, 337});
        client.heard("open TalkNpc99\nwait 0.1\nkey Right\nkey Up\nwait 0.1\nkey Down");
        std::string said;
        for (int cell : (game++)->essences) {
            stand(0, {348 + 7 * float(cell % 7), 348 + 7 * float(cell / 7)});
            said += client.heard("key F\nwait 0.2");
        }
        said += client.heard("wait 1");
        client.heard("key Down\nwait 3");
        return said;
    };
    std::string first = wins();
    for (auto* word : {"金之精元", "木之精元", "水之精元", "火之精元", "土之精元", "小小意思"}) EXPECT_NE(first.find(word), first.npos) << word << first;
    EXPECT_NE(wins().find("明天吧"), std::string::npos);
    client.heard("clock 2030-03-05T19:30+08:00");
    EXPECT_NE(wins().find("下次吧"), std::string::npos);
}

TEST_F(GameMaps, TheResourceAreaKnowsOnesSide) {
    struct { Place at; const char* entrance; bool meetsFire; } table[] = {
        {{190, 80}, "资源采集地入口（冰）", true}, {{189.9f, 80}, "资源采集地入口（火）", false}, {{200, 80.1f}, "资源采集地入口（火）", false}};
    for (auto& row : table) {
        stand(2, {100, 100});
        stand(102, row.at);
        auto& first = world().map.people.front();
        EXPECT_EQ(first.name.zh, row.entrance);
        EXPECT_TRUE(first.inList);
        EXPECT_EQ(world().map.find(10001)->inList, row.meetsFire);
        role.tell<PlayersHere>({{{7001, "$火一", 1, sent({200, 70}), 0}, {7002, "@冰一", 1, sent({200, 70}), 0}, {7003, "路人", 1, sent({200, 70}), 0}}});
        std::string sent = all("wait 0.1\nopen OnCollision 7001\nopen OnCollision 7002\nopen OnCollision 7003\nopen OnCollision 7004");
        EXPECT_EQ(sent.find("send 3007 &RoleId=7001") != sent.npos, row.meetsFire) << sent;
        EXPECT_EQ(sent.find("send 3007 &RoleId=7002") != sent.npos, !row.meetsFire) << sent;
        EXPECT_EQ(sent.find("=7003"), sent.npos);
    }
}

TEST_F(GameMaps, ThereOneDigsOnceAWeek) {
    stand(102, {120, 45});
    auto dig = [&] { return client.heard("key F\nwait 0.2\nkey Right\nkey Up\nwait 1\nkey Down\nwait 2"); };
    EXPECT_NE(dig().find("命魂碎片袋"), std::string::npos);
    EXPECT_NE(dig().find("还没长好"), std::string::npos);
}

TEST_F(GameMaps, GhostsCreepAfterWhoeverIsInTheirSquare) {
    struct { int ghost; Place corner; } squares[] = {{126, {7, 7}}, {130, {247, 67}}, {144, {187, 187}}, {145, {247, 247}}};
    for (auto& [ghost, corner] : squares) EXPECT_EQ(std::pair(SquareOf(ghost).x, SquareOf(ghost).z), std::pair(corner.x, corner.z)) << ghost;

    change({MapId::dungeon, {7, 20}, 0, {}, {}, "", "鬼塔"});
    client.heard("wait 0.2");
    role.tell<CreateNpc>({{{126, 30, 20, "13", 1}}});
    auto away = [&](const std::string& lines) {
        client.heard(lines);
        return std::lround(distance(home().at, world().map.find(126)->area.at));
    };
    EXPECT_EQ(away("wait 3"), 23);                      // on its edge nobody is in the square
    home().at = {20, 20};
    EXPECT_EQ(away("wait 2"), 6);
    EXPECT_NE(client.out.str().find("Sound/Home/ghost"), std::string::npos);
    EXPECT_EQ(away("wait 5"), 2);
    home().at = {20, 60};
    EXPECT_EQ(away("wait 3"), 40);                      // it stays behind

    EnterDungeonOf(role, 5);
    client.heard("wait 1");
    EXPECT_EQ(away("wait 5"), 2);
    EXPECT_NE(client.heard("key F\nwait 0.2").find("冷得像井水"), std::string::npos);
}

TEST_F(GameMaps, WhatAGamePaysArrivesAlsoWhenTheGameWasLeft) {
    stand(6, {372, 97});
    i64 before = home<Purse>().HomeCoin;
    std::string numbers;
    for (int i = 0; i < 5; ++i) numbers += "key Right\nkey Up\nwait 0.05\n";
    for (int games = 0; games < 12 && home<Purse>().HomeCoin == before; ++games) {
        client.heard("open TalkNpc92\nwait 0.1\nkey Right\nkey Up\nwait 0.1\nkey Right\nkey Right\nkey Up\nwait 0.1");
        client.heard(numbers);
        stand(2, {100, 100});
        stand(6, {372, 97});
    }
    EXPECT_GT(home<Purse>().HomeCoin, before);
}
