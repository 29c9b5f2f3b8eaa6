#include "returning.hpp"
#include "battle/practice_battle.hpp"
#include "common/travel.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "games/cards.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "quests/dungeon.hpp"
#include "town/caves.hpp"
#include "town/story.hpp"
#include "ui/dialogs.hpp"
#include "world/npcs.hpp"
#include "world/parties.hpp"
#include "world/team.hpp"
#include "world/team_messages.hpp"
#include "world/world.hpp"

#include <gtest/gtest.h>

// Somebody who stands in a dungeon of the practice world, and what its server says there by itself.
struct Delver : Client {
    explicit Delver(int dungeon) {
        heard("open Guest\nopen MyWorld\nwait 1");
        EnterDungeonOf(*practice().visits.front().role, dungeon);
        heard("wait 2");
    }
    template <class M> void told(const typename M::Reply& reply) {
        for (auto& visit : practice().visits) visit.tell<M>(reply);
    }
    bool has(const std::string& line) const { return out.str().find(line) != std::string::npos; }         // since the last script
    std::optional<Place> placeOf(const std::string& sound) const {                                        // where it was heard last
        std::string all = out.str();
        size_t at = all.rfind(sound), place = all.find('@', at);
        if (at == all.npos || place > all.find('\n', at)) return {};
        return Place{std::stof(all.substr(place + 1)), std::stof(all.substr(all.find(',', place) + 1))};
    }
};

TEST(EightGates, WhoRunsToThreeRingsWins) {
    Delver client(4);
    client.told<StartGame>({StartGame::ringHunt});
    client.heard("wait 0.2");
    for (int ring = 0; ring < 3; ++ring) {
        auto place = client.placeOf("Surround/ring");
        ASSERT_TRUE(place) << ring;
        home().at = *place;
        EXPECT_NE(client.heard("wait 0.1").find("Ring found, 5 points\n"), std::string::npos) << client.out.str();
    }
    EXPECT_TRUE(client.has("send 2505 31 75 02 10")) << client.out.str();
    client.told<StartGame>({StartGame::ringHunt});
    EXPECT_EQ(client.heard("wait 50\nkey Right\nkey Down").substr(0, 8), "Run into");
    client.heard("wait 11");
    EXPECT_TRUE(client.has("send 2505 31 75 02 00")) << "the time is up";
}

TEST(EightGates, WhoListensWinsTheShootingAndWhoHammersLoses) {
    for (bool listens : {true, false}) {
        Delver client(4);
        Place before = home().at;
        client.told<StartGame>({StartGame::shooting});
        for (int tick = 0; tick < 800 && !client.has("send 2505"); ++tick) {
            auto steps = client.placeOf("Pace/gravel");
            bool isAhead = steps && std::abs(steps->x - home().at.x) < 1;
            client.heard(!listens || isAhead ? "key Up\nwait 0.1" : "wait 0.1");
        }
        EXPECT_TRUE(client.has(listens ? "send 2505 31 75 01 10" : "send 2505 31 75 01 00")) << client.out.str();
        EXPECT_EQ(distance(home().at, before), 0);
    }
}

TEST(EightGates, AGameEndsWithThePlace) {
    for (int game : {StartGame::shooting, StartGame::ringHunt}) {
        Delver client(4);
        client.told<StartGame>({game});
        client.heard("wait 1");
        client.told<ChangeMapOrPos>({MapId::town, sent({300, 350}), 0, MapType::openWorld, {}});
        client.heard("wait 1");
        EXPECT_EQ(std::pair(int(home().CurMapId), distance(home().at, {300, 350})), std::pair(int(MapId::town), 0.0f)) << game;
        EXPECT_EQ(screens().Top(), screens().find("MyWorld")) << game;
    }
}

TEST(EightGates, TheStoryLeadsThroughThemWithTwoFriends) {
    Client client;
    client.heard("# role: level 60, tale.quest 10025, tale.isTaken true\nopen Guest\nopen MyWorld\nwait 1");
    Role& role = *practice().visits.front().role;
    auto answer = [&](int npc, int command, const std::string& then = "") {
        net().tell<AnswerInDungeon>({u16(npc), u16(command), {}, 1, 0});
        return client.heard("wait 0.5\n" + then + "wait 0.2\nkey Down\nwait 4");
    };
    EnterDungeonOf(role, 4);
    client.heard("wait 2");
    EXPECT_NE(answer(51, 2).find("The brook comes in through the Life Gate"), std::string::npos);
    answer(AnswerInDungeon::gameOver, 0x1002);
    answer(AnswerInDungeon::gameOver, 0x1001);
    std::string fight = answer(54, 1, "key Ctrl+Down\nwait 200\n");
    EXPECT_EQ(role.get<Company>().mates, (std::vector<u32>{900'011, 900'012})) << "Ji Ruchu and Pang Dahai";
    EXPECT_NE(fight.find("Half the dream is over"), std::string::npos) << fight;
    std::string end = answer(55, 2);
    EXPECT_NE(end.find("Twenty years, you tell him"), std::string::npos) << end;
    EXPECT_EQ(role.get<Purse>().Merits, 1000);
    EXPECT_TRUE(HasPassed(role, 4));
}

TEST(Dungeons, OnlyWhoNeitherLeadsNorFollowsIsAsked) {
    struct { bool leads, follows; const char *keys, *sent; } const table[] = {
        {true, false, "", "02"}, {false, true, "", "02"}, {false, false, "key Right\nkey Up", "02"}, {false, false, "key Right\nkey Right\nkey Up", "01"}, {false, false, "key Down", ""},
    };
    for (auto& [leads, follows, keys, sent] : table) {
        Client client;
        client.heard("open Guest\nopen MyWorld\nwait 1");
        TeamInfo captain{.id = 900001, .isCaptain = true}, me{.id = home().RoleId, .isCaptain = leads, .isFollow = follows};
        home<Team>().TeamMemberList = leads ? std::vector{me} : std::vector{captain, me};
        for (auto& visit : practice().visits) visit.tell<ChooseDungeon>({"x", 1, 30, 0});
        std::string said = client.heard(std::string("wait 0.2\n") + keys + "\nwait 0.2"), all = client.out.str();
        EXPECT_EQ(said.find("Do you agree") != said.npos, !leads && !follows) << said;
        std::string answer = "send 2508 01 00 00 00 01 78 ";
        EXPECT_EQ(all.find(answer + sent) != all.npos, *sent != 0) << all;
    }
}

TEST(Dungeons, TheCaptainsQuestionInterruptsATalkWhichGoesOnThen) {
    Client client;
    client.heard("open Guest\nopen MyWorld\nwait 1");
    client.game.routines.start([]() -> Routine { co_await CreateDialog({"Tea?", {{"Yes"}, {"No", true}}}); }());
    client.heard("wait 0.2\nkey Right");
    for (auto& visit : practice().visits) visit.tell<ChooseDungeon>({"x", 1, 30, 0});
    EXPECT_NE(client.heard("wait 0.2").find("Do you agree"), std::string::npos) << client.out.str();
    EXPECT_TRUE(client.heard("find Refuse\nkey Up\nwait 1").ends_with("Tea?\n")) << client.out.str();
    EXPECT_NE(client.out.str().find("send 2508"), std::string::npos);
}

TEST(Dungeons, WhoStandsInOneComesAlongToTheNext) {
    for (auto [next, comes] : {std::pair(2, true), std::pair(1, false)}) {
        Delver client(1);
        home<Team>().TeamMemberList = {{.id = 900001, .isCaptain = true}, {.id = home().RoleId, .isFollow = true}};
        client.told<ChooseDungeon>({"x", i16(next), 30, 0});
        std::string said = client.heard("wait 0.2");
        EXPECT_EQ(client.has("send 2508 02 00 00 00 01 78 02"), comes) << client.out.str();
        EXPECT_EQ(said.find("You are already in") != said.npos, !comes) << said;
        EXPECT_EQ(home().FubenId, 1) << "until it begins";
    }
}

TEST(Dungeons, WhatWasHeardIsOnlyAskedThere) {
    for (int next : {0, 2}) {
        Delver client(1);
        client.told<ClickNpc>({.words = "What was it?", .options = {{"A drum", 1}}, .kind = ClickNpc::heard, .line = 2, .npc = 1});
        client.heard("wait 0.2");
        if (next) EnterDungeonOf(*practice().visits.front().role, next);
        std::string said = client.heard("wait 20");
        EXPECT_EQ(said.find("What was it?") != said.npos, !next) << said;
    }
}

TEST(Dungeons, NoTalkTakesTheKeysFromWhoWrites) {
    for (int next : {0, 2}) {
        Delver client(1);
        client.heard("open ChatKq\nkey Ctrl+Up\ntype Wait");
        client.told<ClickNpc>({.words = "The wind stops.", .options = {}, .kind = ClickNpc::plain, .line = 0, .npc = 1});
        client.told<AskInDungeon>({1, "Go on?"});
        EXPECT_EQ(client.heard("wait 1\ntype for me"), "for me\n");
        if (next) EnterDungeonOf(*practice().visits.front().role, next);
        std::string said = client.heard("wait 1\nkey Escape\nwait 1\nkey Down\nwait 1");
        for (auto* words : {"The wind stops.", "Go on?"}) EXPECT_EQ(said.find(words) != said.npos, !next) << "whoever spoke stays behind: " << said;
    }
}

TEST(Dungeons, AQuestionTakesTheKeysWhenItIsHeard) {
    Delver client(1);
    client.transcript.takesTime = true;
    screens().doors["Ask"] = [&](auto&) {
        game().routines.start([](Delver& client) -> Routine {          // nothing that the player has done
            co_await wait(2);
            Msg({"今天晚上八点在主城广场有一场盛大的庙会", "Tonight at eight there is a great fair on the main square, with lanterns and drums"});
            co_await wait(2);
            client.told<AskInDungeon>({1, "Go on?"});
        }(client));
    };
    EXPECT_EQ(client.heard("open Ask\nwait 4.5").find("Go on?"), std::string::npos);
    client.heard("key Right\nkey Up\nwait 0.2");
    EXPECT_FALSE(client.has("send 2505")) << client.out.str();
    EXPECT_NE(client.heard("wait 20").find("Go on?"), std::string::npos);
}

TEST(Dungeons, ACaptainTakesTheTeamAlongAndGetsOutWithoutIt) {
    Client client;
    client.heard("# role: level 20\nopen Guest\nopen MyWorld\nwait 1");
    Role& role = *practice().visits.front().role;
    EXPECT_EQ(client.heard("open SelectFuben 2\nwait 1"), "It takes 2 to go in. Under Team you find company\n");
    constexpr u32 fellow = 900'001;
    Parties::instance().leave(fellow);
    auto& party = Parties::instance().found(role.id);
    Parties::instance().join(party, fellow);
    role.tell<OwnTeam>(TeamOf(role));
    client.heard("wait 1.5");
    EXPECT_EQ(client.heard("open SelectFuben 2\nwait 1"), "Realm of Longing, Mist Edge\nSomebody calls your name in the mist, from four sides.\n");
    Role& friendly = practice().roles[5] = {.id = 5, .name = "Ann", .map = MapId::dungeon};
    friendly.get<Delve>() = {2, 0};
    Parties::instance().join(party, friendly.id);
    net().tell<AnswerInDungeon>({11, 2, {}, 1, 0});
    client.heard("wait 0.5\nkey Down");
    EXPECT_EQ(friendly.get<Delve>().step, 1) << "what one has passed, all have";
    std::erase_if(Parties::instance().all, [&](auto& each) { return &each == &party; });
    role.tell<DisbandTeam>({});
    client.heard("wait 0.5\nkey G\nkey Up\nwait 20\nfind Leave this place\nkey Up\nwait 1\nfind Leave this place\nkey Up\nwait 1");
    EXPECT_EQ(world().map.id, MapId::town) << client.out.str();
}

TEST(Dungeons, WhoLooksForCompanyWithoutWishingToLeadIsLedInside) {
    Client client;
    client.heard("# role: level 46\nopen Guest\nopen MyWorld\nwait 1");
    net().ask<MatchTeam>({4, 2}, [](auto&) {});
    std::string said = client.heard("wait 60");
    size_t follows = said.find("You follow Su Wanqing now"), calls = said.find("That's all of us. Let's go."), enters = said.find("Pavilion of Secrets, Front Room");
    EXPECT_TRUE(follows < calls && calls < enters && enters != said.npos) << said;
    net().tell<AnswerInDungeon>({41, 0x0FFF, {}, 1, 0});
    client.heard("wait 2");
    net().ask<FollowTeam>({1}, [](auto&) {});
    EXPECT_NE(client.heard("wait 50").find("Pavilion of Secrets"), said.npos) << "who has left half way, and follows again, gets a second try";
}

TEST(Dungeons, ARefusalOfOthersClosesTheQuestion) {
    struct { const char *during, *remains; } const table[] = {
        {"", "navigation"}, {"open TalkNpc622\nwait 1", "Make 24"}, {"open PracticeBattle\nwait 3\nkey Ctrl+Down", "navigation"}};
    for (auto& [during, remains] : table) {
        Client client;
        client.heard(std::string("open Guest\nopen MyWorld\nwait 1\n") + during);
        for (auto& visit : practice().visits) visit.tell<ChooseDungeon>({"x", 1, 300, 0});
        client.heard("wait 0.2");
        for (auto& visit : practice().visits) visit.tell<AgreeToDungeon>({"Yun He says no"});
        std::string said = client.heard("wait 100\nkey PageUp\nwait 1");
        EXPECT_EQ(said.find("Do you agree"), said.npos) << during << said;
        EXPECT_NE(said.find(remains), said.npos) << during << said;
        EXPECT_FALSE(client.out.str().find("send 2508") != std::string::npos);
    }
}

TEST(Dungeons, ACallIsAskedIfItCanStillBeHeard) {
    struct { int seconds, battle; bool isAsked; } const table[] = {{30, 0, true}, {30, 20, true}, {30, 27, false}, {30, 40, false}, {3, 0, true}, {0, 0, false}};
    for (auto& [seconds, battle, isAsked] : table) {
        Client client;
        client.heard("open Guest\nopen MyWorld\nwait 1");
        client.game.isInBattle = battle;
        for (auto& visit : practice().visits) visit.tell<ChooseDungeon>({"x", 1, i16(seconds), 0});
        std::string said = client.heard("wait " + std::to_string(battle));
        client.game.isInBattle = false;
        said += client.heard("wait 1");
        EXPECT_EQ(said.find("Do you agree") != said.npos, isAsked) << seconds << " " << battle;
    }
}

TEST(Dungeons, WhoIsCalledInOnHisWayElsewhereIsInside) {
    Client client;
    client.heard("open Guest\nopen MyWorld\nwait 1");
    Role& role = *practice().visits.front().role;
    EnterTown(altar);                                   // the answer comes once the client is in the dungeon
    EnterDungeonOf(role, 1);
    client.heard("wait 2");
    EXPECT_EQ(std::pair(role.map, world().map.id), std::pair(int(MapId::dungeon), int(MapId::dungeon)));
}

TEST(Dungeons, WhoIsCutOffInsideStandsThereAgain) {
    Returning client(R"({"disturbances": "delay 2504 2"})");
    client.enter();
    client.heard("open SelectFuben 1\nwait 2");
    home().at = {56, 20};
    client.heard("wait 2");
    net().lose(Loss::network);
    EXPECT_EQ(client.heard("wait 4"), "") << "nobody notices";
    EXPECT_EQ(world().map.id, MapId::dungeon);
    EXPECT_LT(distance(home().at, {56, 20}), 1);
    EXPECT_TRUE(world().map.find(1)) << "the old guard";

    client.heard("open Login\nwait 1");
    auto sends = [&](const std::string& message) { return client.out.str().find("send " + message) != std::string::npos; };
    std::string said = client.enter();
    EXPECT_NE(said.find("Ningguang Terrace navigation, 1 item"), said.npos) << said;
    EXPECT_TRUE(sends("2504") && !sends("2500")) << "the server hasn't put it there yet";
    client.heard("wait 2");
    EXPECT_TRUE(sends("2500") && sends("2550")) << "where it stands, and who is in its team";
    EXPECT_EQ(world().map.name.en, "Ningguang Terrace");
    EXPECT_LT(distance(home().at, {56, 20}), 1);
    EXPECT_TRUE(world().map.find(1));
    client.heard("open Login\nwait 1");
    practice().roles[70001].visits = 99;                // that dungeon is no more
    client.enter();
    EXPECT_EQ(world().map.id, MapId::town);
}

TEST(Dungeons, WhoseTeamHasEndedMeanwhileHearsWhoIsLeft) {
    for (bool hasTeam : {true, false}) {
        Returning client;
        client.enter();
        client.heard("open Login\nwait 1");
        Role& role = practice().roles[70001];
        role.level = 20, role.map = MapId::dungeon, role.visits = 2, role.get<Delve>() = {2, 1};
        if (hasTeam) Parties::instance().found(role.id);
        std::string said = client.enter() + client.heard("wait 5");
        EXPECT_NE(said.find("Realm of Longing"), said.npos) << said;
        EXPECT_EQ(said.find("Your team is no more. Ji Ruchu and Pang Dahai go on with you.") != said.npos, !hasTeam) << said;
    }
}

TEST(Team, WhoHasAgreedToComeBackDoesSoThoughTheLineIsLost) {
    Returning client(R"({"practice_team": 1})");
    client.enter();
    client.heard("wait 2");
    net().ask<FollowTeam>({2}, [](auto&) {});
    client.heard("wait 0.5");
    EXPECT_FALSE(IsFollowTeam());
    practice().visits.back().role->tell<CallBackTeam>({4, 6});
    client.heard("wait 1\nkey Right\nkey Up");
    net().lose(Loss::network);
    client.heard("wait 5");
    EXPECT_TRUE(IsFollowTeam());
}

TEST(Dungeons, WhoIsCutOffWhileHeListensIsntAskedWhatHeHeard) {
    Returning client;
    client.enter();
    client.heard("open SelectFuben 1\nwait 2");
    serverSays<ClickNpc>({.words = "What was it?", .options = {{"A drum", 1}}, .kind = ClickNpc::heard, .line = 2, .npc = 1});
    client.heard("wait 0.2");
    net().lose(Loss::elsewhere);
    EXPECT_EQ(client.heard("wait 20"), "Your account is in use on another device. Log in again here?\n");
}

TEST(Dungeons, WhoComesBackIntoABattleHearsOnlyThatAndThenWhereHeIs) {
    Returning client;
    client.enter();
    client.heard("open SelectFuben 1\nwait 2\nopen PracticeBattle\nwait 5\nopen Login\nwait 1");
    client.transcript.takesTime = true;
    std::string said = client.enter();
    EXPECT_EQ(said.find("navigation"), said.npos) << said;
    said = client.heard("wait 9\nkey Ctrl+Down\nwait 60");
    for (auto* words : {"The Steps", "navigation, empty"}) EXPECT_EQ(said.find(words), said.npos) << said;
    EXPECT_NE(said.find("Ningguang Terrace navigation, 1 item"), said.npos) << said;
}

TEST(Dungeons, AnswersCarryTheKeyOfWhoAsked) {
    Delver client(1);
    home<Npcs>().checkList = {{1, 5}, {u8(MapId::dungeon + 100), 9}};
    struct { i32 npc; const char* sent; } const table[] = {
        {2001, "send 2505 D1 07 00 00 40 0D 03 00 40 0D 03 00 01 00 00 00 05 00"}, {2550, "send 2505 F6 09 00 00 40 0D 03 00 40 0D 03 00 01 00 00 00 09 00"},
        {51, "send 2505 33 00 00 00 40 0D 03 00 40 0D 03 00 01 00 00 00 00 00"},
    };
    for (auto& [npc, sent] : table) {
        client.told<AskInDungeon>({npc, "Go on?"});
        client.heard("wait 0.2\nkey Right\nkey Up\nwait 0.2");
        EXPECT_TRUE(client.has(sent)) << client.out.str();
    }
    home<Npcs>().checkList.clear();
    client.told<AskInDungeon>({2001, "Go on?"});
    client.heard("wait 0.2\nkey Right\nkey Up\nwait 0.2");
    EXPECT_FALSE(client.has("send 2505")) << "without a key nobody there can be answered";
}

TEST(Dungeons, GainsAreToldAfterTheBattleInTheirOrder) {
    Client client;
    client.heard("# role: level 19\nopen Guest\nopen MyWorld\nwait 1");
    Role& role = *practice().visits.front().role;
    constexpr int starSoul = 12302, moonSoul = 12303;
    home<Bag>().SetBagItemNum({{"another stack", starSoul, 99, 0}});
    BeginPracticeBattle(role, {0, {1}, 10}, [](Role&) {});
    client.heard("wait 1");
    PayInDungeon(role, {.things = {{starSoul, 1}}});
    PayInDungeon(role, {.things = {{moonSoul, 2}}});
    std::string said = client.heard("key Ctrl+Down\nwait 60");
    size_t fought = said.find("Round 1"), got = said.find("Got 1 Star Soul. Got 2 Moon Soul");
    EXPECT_TRUE(fought < got && got != said.npos) << said;
}

TEST(Cards, EachStepIsHeardAndWhatIsBrokenIsLeftOut) {
    Client client;
    client.heard("open Guest\nopen MyWorld\nwait 1");
    auto heard = [&](const decltype(CardGame::Reply::steps)& steps) {
        for (auto& visit : practice().visits) visit.tell<CardGame>({steps});
        client.heard("wait 12");
        std::string said;
        std::istringstream lines(client.out.str());
        for (std::string line; std::getline(lines, line);)
            if (size_t at = line.find(" queue 1 "); at != line.npos) said += line.substr(at + 9) + "|";
        return said;
    };
    CardStep begin{.kind = CardStep::start, .camp = 1, .count = 20, .hand = {101, 201}, .a = 1, .b = 2};
    EXPECT_EQ(heard({{.kind = CardStep::turn}}), "") << "no game is on";
    EXPECT_EQ(heard({begin, {.kind = CardStep::turn, .camp = 1}}), "They chose the Swordsman in Blue, you the White-Haired Lutist|Your turn. You have 30 HP, they have 30|");
    EXPECT_EQ(heard({{.kind = CardStep::draw, .camp = 1, .count = 3, .a = 1}, {.kind = 12}, {.kind = CardStep::turn, .camp = 1}}), "They draw 3 cards|Their hand is full, they throw away 1 card|Your turn. You have 30 HP, they have 30|");
    EXPECT_EQ(heard({CardStep{}}), "") << "cut off, it reads like the beginning of another game";
    CardStep third = begin;
    third.camp = 2;
    EXPECT_EQ(heard({third}), "") << "there are two sides";
    EXPECT_EQ(heard({{.kind = CardStep::join, .card = 203, .a = 3, .b = 5}, {.kind = CardStep::change, .from = 1}, {.kind = CardStep::change, .from = 8}}), "Attack 3, HP 5|Their partner Iron Boar has fallen|You have lost|");
}
