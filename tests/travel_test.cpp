#include "account/attributes.hpp"
#include "battle/battle.hpp"
#include "client.hpp"
#include "common/messages.hpp"
#include "guild/clan.hpp"
#include "common/travel.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "world/fly.hpp"
#include "world/states.hpp"
#include "world/world.hpp"

#include <gtest/gtest.h>

namespace {
struct Traveller : Client {
    explicit Traveller(const std::string& settings = "{}") : Client({.language = GamePrefs::System::chinese}, settings) { heard("open MyWorld\nwait 0.5"); }
    Role& there() { return practice().roles.at(1); }
    std::string sent(const std::string& lines) {                // the requests that lead elsewhere
        heard(lines);
        std::istringstream in(out.str());
        std::string all;
        for (std::string line; std::getline(in, line);)
            for (auto* id : {" send 2499", " send 2530", " send 2512", " send 2521", " send 1232"})
                if (line.find(id) != line.npos) all += line.substr(line.find("send ") + 5) + "\n";
        return all;
    }
};
constexpr auto toTown = "2530 C0 C6 2D 00 C0 C6 2D 00 00 00 06\n";
}

TEST(Travel, FliesFromAnywhereButNotOutOfABattle) {
    Traveller player;
    EXPECT_EQ(player.sent("open Fly\nfind 火云山\nkey Up\nwait 0.5"), "2499 0D 00 00 00\n");
    EXPECT_EQ(world().map.id, 4);

    GoFriendHome(home().RoleId);
    player.heard("wait 0.5");
    EXPECT_EQ(std::tuple(world().map.id, home().at.x, world().map.name.zh), std::tuple(255, 45.0f, player.there().name + "的家"));
    EXPECT_EQ(player.sent("open Fly\nfind 火云山\nkey Up\nwait 0.5"), std::string(toTown) + "2499 0D 00 00 00\n");
    EXPECT_EQ(world().map.id, 4);

    EXPECT_EQ(player.sent("open PracticeBattle\nwait 0.5\nopen Fly\nfind 主城南\nkey Up"), "");
    EXPECT_TRUE(player.transcript.heard("战斗中不能传送"));
}

TEST(Travel, TheWorldIsThereHoweverOftenItIsOpened) {
    Traveller player;
    player.heard("open MyWorld again\nwait 0.5");
    EXPECT_EQ(player.heard("key X"), "无暇坛300 ， 300\n");
}

namespace {
struct ChangeRolePos { static constexpr int id = 2573; struct Reply { SentPlace at; i16 heading; }; };
struct OpenLayer { static constexpr int id = 2533; struct Reply { std::string name; }; };
}

TEST(Travel, TheServerSendsTheRoleWhereItWants) {
    Traveller player;
    player.there().tell<BackToTheTown>({});
    EXPECT_EQ(player.sent("wait 0.5"), "2530 80 58 4F 00 20 93 33 00 00 00 06\n");
    EXPECT_EQ(home().at.x, 520);

    home().heading = 90;
    player.there().tell<ChangeRolePos>({sent({500, 330}), 0});
    player.heard("wait 0.1");
    EXPECT_EQ(std::pair(home().at.x, home().heading), std::pair(500.0f, 90.0f));
    EXPECT_EQ(player.out.str().find("chuansong"), std::string::npos);

    player.there().get<Clan>().gang = 1;
    EnterFactionLand({75.9f, 75.5f});
    player.heard("wait 0.5");
    EXPECT_EQ(std::tuple(world().map.id, home().at.x, home().at.z), std::tuple(101, 75.0f, 75.0f));

    player.game.isInBattle = true;                              // it waits for the end
    player.there().tell<OpenLayer>({"Fly"});
    player.there().tell<ChangeRolePos>({sent({60, 60}), 0});
    player.heard("wait 0.5");
    EXPECT_EQ(std::pair(screens().find("Fly"), home().at.x), std::pair((GameBase*)nullptr, 75.0f));
    player.game.isInBattle = false;
    player.heard("wait 0.1");
    EXPECT_TRUE(screens().find("Fly"));
    EXPECT_EQ(home().at.x, 60);

    player.heard("key Down");
    player.game.isInBattle = true;
    player.there().tell<BackToTheTown>({});
    player.heard("wait 0.5");
    player.game.isInBattle = false;
    EXPECT_TRUE(player.heard("wait 0.1").starts_with("主城导航列表"));
}

TEST(Travel, TreasuresAreFoundOneAfterTheOtherUntilThePlayerMoves) {
    Traveller player;
    player.heard("wait 0.5");
    player.there().get<Bag>().BagItemList.clear();
    home<Bag>().BagItemList.clear();
    player.there().get<Bag>().SetBagItemNum({{"a", 13402, 1, 1}, {"b", 13402, 1}});
    home<Bag>().SetBagItemNum({{"a", 13402, 1, 1}, {"b", 13402, 1}});
    const std::string once = "1232 01 61 01 00 00 00 00 00 00 00\n";
    EXPECT_EQ(player.sent("open GetTreasure a\nwait 60"), once + once + "1232 01 62 01 00 00 00 00 00 00 00\n");
    EXPECT_TRUE(player.transcript.heard("宝图已用完"));

    player.there().get<Bag>().SetBagItemNum({{"c", 13402, 9}});
    home<Bag>().SetBagItemNum({{"c", 13402, 9}});
    EXPECT_EQ(player.sent("open GetTreasure c\nwait 1\nhold S 0.2\nwait 30"), "");
}

TEST(States, EndWithTheirMinutesAndTheirBattles) {
    Traveller player;
    auto left = [] { return std::tuple(home<States>().left(States::warded), home<States>().left(States::wellFed)); };
    player.heard("clock 2030-03-01T10:00:30+08:00");
    player.there().get<States>().UpdateBuff(States::warded, 2);
    player.there().get<States>().UpdateBuff(States::wellFed, 6);
    EnterWorld();
    player.heard("wait 29\nkey End\nkey End\nkey End\nkey End\nkey End");
    EXPECT_EQ(player.heard("key Return\nkey End"), "避邪，野外妖怪不来打扰，剩余2分钟\n饱腹，战斗中血气上限提高10%，剩余6场战斗\n");
    EXPECT_EQ(left(), std::tuple(2, 6));
    player.heard("wait 60");
    EXPECT_EQ(left(), std::tuple(1, 6));
    player.heard("wait 60");
    EXPECT_EQ(left(), std::tuple(0, 6));

    home<Attributes>().HP = 9;
    auto fight = [&](const std::string& uuid) {
        StartPack start{uuid, 0, "", 0, 1, {}};
        start.roleList.push_back({.role = {0x18, 9, 500, 100, 200, 0, i32(home().RoleId), "Li", RolePack::ownRole, "1"}});
        LoadBattle(seen(start, home().RoleId, 0));
        screens().GetSceneLayerController<Battle>()->PlayRound({.round = 1, .winner = 1});
        return player.heard("wait 10");
    };
    EXPECT_EQ(fight("").find("血气过低"), std::string::npos);    // only watched
    EXPECT_EQ(left(), std::tuple(0, 6));
    std::string said = fight("b");
    size_t warning = said.find("您当前血气过低"), food = said.find("饱腹还剩5场战斗");
    EXPECT_TRUE(warning < food && food != said.npos) << said;

    player.there().get<Bag>().SetBagItemNum({{"12252", 12252, 3}});
    home<Bag>().SetBagItemNum({{"12252", 12252, 3}});
    home<States>().UpdateBuff(States::warded, 5);
    home<Bag>().SetBagItemNum({{"12252", 12252, 2}});
    EXPECT_EQ(left(), std::tuple(0, 5));
    net().ask<UseItem>({"12252", 1, 0}, [](auto&) {});           // it burns for an hour
    player.heard("wait 0.1");
    EXPECT_EQ(left(), std::tuple(60, 5));
}

namespace {
struct GetAddBuff { static constexpr int id = 1565; struct Reply { i32 id, left; }; };
}

TEST(States, AreAsTheServerToldThemLast) {
    Traveller player(R"({"disturbances": "delay 1232 1"})");
    player.heard("clock 2026-03-01T10:00:01+08:00");                        // no minute ends meanwhile
    home<Bag>().SetBagItemNum({{"12252", 12252, 3}});
    practice().answer<UseItem>([](auto& asked, Role&) { return UseItem::Reply{asked.uuid, 2, 0}; });
    for (int left : {60, 120}) {
        net().ask<UseItem>({"12252", 1, 0}, [](auto&) {});
        player.there().tell<GetAddBuff>({States::warded, left});             // before it is told that the incense is used
        player.heard("wait 1.5");
        EXPECT_EQ(home<States>().left(States::warded), left);
    }
    home<Bag>().SetBagItemNum({{"12252", 12252, 1}});
    EXPECT_EQ(home<States>().left(States::warded), 0);
}
