// Homes: what can be done there, and what the server tells of them.
#include "returning.hpp"
#include "common/travel.hpp"
#include "home/children.hpp"
#include "home/farm.hpp"
#include "home/farm_messages.hpp"
#include "home/homes.hpp"
#include "home/housekeeper.hpp"
#include "home/kids.hpp"
#include "home/yard.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "social/bonds.hpp"
#include "social/friends.hpp"
#include "world/world.hpp"

#include <gtest/gtest.h>

namespace {
using namespace std::chrono_literals;

struct AtHome : Client {
    AtHome() { heard("clock 2030-03-01T12:30+08:00\nopen MyWorld\nwait 1\nopen OnHomeBtn\nwait 1"); }
    Role& role() { return *practice().visits.back().role; }
    template <class M> void told(const typename M::Reply& news) {
        serverSays<M>(news);
        heard("wait 0.1");
    }
};

TEST(Home, AFieldOffersWhatItsStateAndItsOwnerAllow) {
    constexpr u32 somebody = 900'007;
    struct { u32 owner; bool isFriend; int state; std::string can; } table[] = {
        {0, false, 0, "Plant"}, {0, false, 1, "Bless Water Remove"}, {0, false, 2, "Pick Remove"},
        {somebody, true, 0, ""}, {somebody, true, 1, "Bless Pick"}, {somebody, true, 2, "Pick"},
        {somebody, false, 1, ""}, {somebody, false, 2, ""},
    };
    AtHome client;
    for (auto& [owner, isFriend, state, can] : table) {
        auto& farm = home<Farm>();
        farm.FriendHomeId = owner;
        home<Friends>().FriendList.clear();
        if (isFriend) home<Friends>().FriendList.push_back({somebody});
        farm.LandInfoList = {{0, state, state ? 3 : 0, std::chrono::floor<std::chrono::seconds>(platform().now()) + 1h}};
        std::string all = client.heard("open FieldDetail 0\nwait 0.1\nkey Right\nkey Right\nkey Right\nkey Right\nkey Right\nkey Down"), usable;
        std::set<std::string> once;
        for (auto& line : split(all, "\n"))
            if (line.ends_with(" Button") && once.insert(line).second) usable += (usable.empty() ? "" : " ") + line.substr(0, line.size() - 7);
        EXPECT_EQ(usable, can) << owner << " " << isFriend << " " << state;
    }
}

TEST(Home, CropsRipenWithoutAWordOfTheServer) {
    AtHome client;
    home<Farm>().LandInfoList = {{0, LandInfoItem::growing, 3, std::chrono::floor<std::chrono::seconds>(platform().now()) + 60s}};
    auto& land = home<Farm>().LandInfoList[0];
    client.heard("wait 50");
    EXPECT_EQ(std::pair(land.Status(), land.MatureLeftTime() <= 10), std::pair(+LandInfoItem::growing, true));
    client.heard("wait 12");
    EXPECT_EQ(land.Status(), LandInfoItem::ripe);
}

TEST(Home, NewsChangeOnlyTheFarmOnShow) {
    AtHome client;
    constexpr i32 friends = 900'003;
    GoFriendHome(u32(friends));
    client.heard("wait 1");
    auto seeds = [] {
        std::string all;
        for (auto& land : home<Farm>().LandInfoList) all += std::to_string(land.SeedID) + " ";
        return all;
    };
    auto before = seeds();
    client.told<LandList>({16, 2, 100, {{0, 2, 99, 0}}, 1, 0});
    client.told<LandPlant>({{"3", 0, 0}, {0, 1, 99, 60}, {1, 0, 100, 1}});
    client.told<AllLandWeed>({{{0, 1, 99, 60}}, {1, 0, 100, 1}});
    client.told<LandSyn>({i32(home().RoleId), {{0, 2, 99, 0}}});
    client.told<LandSyn>({900'001, {{0, 2, 99, 0}}});
    client.told<LandSyn>({friends, {{200, 2, 99, 0}}});
    EXPECT_EQ(seeds(), before);
    client.told<LandSyn>({friends, {{1, 2, 99, 0}}});
    EXPECT_EQ(home<Farm>().FindLandByID(1)->SeedID, 99);
}

TEST(Home, AZitherFallsSilentWhenItIsPutAway) {
    AtHome client;
    home<Yard>().scores = {"ZX", ""};
    auto notes = [&](const std::string& lines) {
        client.heard(lines);
        std::string all = client.out.str();
        int count = 0;
        for (size_t at = 0; (at = all.find("Sound/GuZheng/", at)) != all.npos; ++at) ++count;
        return count;
    };
    AddBuilding({"1", 10, home().at});
    EXPECT_EQ(notes("wait 0.9"), 2);
    EXPECT_EQ(notes("wait 2.8"), 0) << "it rests for three seconds";
    EXPECT_EQ(notes("wait 0.9"), 2);
    RemoveBuilding("1");
    EXPECT_EQ(notes("wait 6"), 0);
    EXPECT_FALSE(RemoveBuilding("1"));
}

TEST(Home, NobodyGreetsAnewAfterALostConnection) {
    Returning client;
    Child child;
    child.body.uuid = "1", child.body.id = boy;
    practice().roles.at(70001).get<Children>().all = {child};
    client.enter();
    auto isGreeted = [&](const std::string& lines) {
        client.heard(lines);
        return client.out.str().find("Sound/Game/baba") != std::string::npos;
    };
    EXPECT_TRUE(isGreeted("open OnHomeBtn\nwait 5"));
    net().lose(Loss::network);
    EXPECT_FALSE(isGreeted("wait 5"));
    EXPECT_NE(client.out.str().find("send 2512"), std::string::npos) << "the line is back";
    EXPECT_TRUE(isGreeted("open OnHomeBtn 1\nwait 5"));
}

TEST(Home, CropsGrowWhileNobodyPlays) {
    AtHome client;
    auto& fields = client.role().get<Homestead>().fields;
    auto now = std::chrono::floor<std::chrono::seconds>(platform().now());
    fields[0] = {.seed = 3, .ripens = now + 1h};
    fields[1] = {.seed = 3, .ripens = now + 3h};
    client.heard("clock 2030-03-01T14:30+08:00");
    auto state = [&](int land) { return Told(client.role().get<Homestead>(), land).status; };
    EXPECT_EQ(std::tuple(state(0), state(1), state(2)), std::tuple(2, 1, 0));
}

TEST(Home, WhoMovesInWithTheSpouseWorksThatFarm) {
    AtHome client;
    constexpr u32 spouse = 900'003;
    auto& role = client.role();
    role.get<Bonds>() = home<Bonds>() = {.SpouseName = "苏晚晴", .SpouseRoleId = spouse};
    role.get<Homestead>().shared = spouse, home().ShareHome = spouse;
    client.heard("open OnHomeBtn 1\nwait 1");
    EXPECT_EQ(home<Farm>().FriendHomeId, spouse);
    EXPECT_TRUE(home<Farm>().IsMyField());
    EXPECT_EQ(home<Farm>().LandInfoList.size(), HomeOf(role, spouse).fields.size());

    constexpr int dog = 13454;
    role.get<Bag>().Give(dog, 1);
    auto all = role.get<Bag>().Give(dog, 1, true);
    home<Bag>().SetBagItemNum({all});
    for (int both = 2; both--;) client.heard("open SetHomeBuilding 13454\nwait 0.2\nkey Right\nkey Up\nwait 1");
    EXPECT_EQ(role.get<Bag>().GetBagItemNum(dog), 0);
    game().routines.start(Housekeeping(false));
    client.heard("wait 0.5\nfind Put something away\nkey Up\nwait 0.5\nfind Watchdog\nkey Up\nwait 0.5\nfind Confirm\nkey Up\nwait 0.2\nfind Bank\nkey Up\ntype 888888\nkey Return\nkey Up\nwait 2");
    auto held = [&] { return role.get<Bag>().FindItemByUUID(all.ItemUUID); };
    ASSERT_TRUE(held());
    EXPECT_EQ(std::pair(held()->ItemNum, held()->ItemLimitNum), std::pair(0, 1)) << "bound things go first, and stay bound";
    LiveApart(role);
    EXPECT_EQ(std::pair(held()->ItemNum, held()->ItemLimitNum), std::pair(1, 1)) << "what one has brought along comes back";
    role.get<Bonds>() = {};                             // parted, one is back in one's own
    client.heard("open OnHomeBtn 1\nwait 1");
    EXPECT_EQ(home<Farm>().FriendHomeId, 0u);
}

TEST(Home, WhatStandsBeyondTheMapStaysInReach) {
    AtHome client;
    AddBuilding({"far", 10, {1e9f, -1e9f}});
    AddBuilding({"unknown", 200, {40, 140}});
    client.heard("wait 0.5\nkey G\nkey PageDown\nkey Up\nwait 5");
    EXPECT_TRUE(world().map.file.area.holds(home().at));
}

TEST(Home, AChildIsRaisedByTheRulesOfPets) {
    AtHome client;
    auto& role = client.role();
    auto& child = role.get<Children>().all.emplace_back().body;
    child.uuid = "child1", child.id = 401, child.faction = 1;
    for (int thing : {12417, 12007, 20104}) home<Bag>().SetBagItemNum({role.get<Bag>().Give(thing, 20)});
    std::string heard = client.heard("open Kid child1\nwait 0.5\nfind 0 stars\nkey Up\nwait 0.2\nfind Confirm\nkey Up\nwait 0.2\n"
        "find Bank\nkey Up\ntype 888888\nkey Return\nkey Up\nwait 2");
    EXPECT_NE(heard.find("\n1 star\n"), heard.npos) << heard;
    EXPECT_EQ(std::tuple(child.star, child.lingliGift, KnownKid("child1")->star, role.get<Bag>().GetBagItemNum(12417)), std::tuple(1, 300, 1, 10));
    EXPECT_GT(KnownKid("child1")->xueqi, 0);
}

TEST(Home, TheServerJudgesWhichStonesAChildWears) {
    AtHome client;
    auto& child = client.role().get<Children>().all.emplace_back().body;
    child.uuid = "child1", child.id = 401, child.faction = 1;
    child.equipList = {{.id = 2101, .setLevel = 1, .sengoku = {{10002, 1}}}};
    home().BankPwd = "known";
    std::string heard = client.heard("open KidEquipment child1\nwait 0.5\nkey Up\nfind Convert Stone\nkey Left\nkey Up\nwait 0.2\nfind Speed\nkey Up\nwait 0.2\nfind Confirm\nkey Up\nwait 0.5");
    size_t asked = heard.find("Inlay the Speed"), no = heard.find("only have one kind");
    EXPECT_TRUE(asked < no && no != heard.npos) << heard;
}

TEST(Home, NewsOfAChildChangeNoOther) {
    AtHome client;
    auto child = [](const std::string& uuid, const std::string& name, bool follows) {
        KidOrder::Reply told{};
        told.kid.uuid = uuid, told.kid.id = 401, told.kid.givenName = name, told.kid.faction = 1, told.kid.isBattle = follows;
        return told;
    };
    auto known = [](const std::string& uuid) { return KnownKid(uuid)->givenName; };
    client.told<KidOrder>(child("a", "one", true));
    client.told<KidOrder>(child("b", "other", false));
    EXPECT_EQ(std::tuple(known("a"), known("b"), home<Pets>().fightingKid->uuid), std::tuple("one", "other", "a"));
    client.told<KidOrder>({});
    client.told<KidOrder>(child("a", "one", false));
    EXPECT_EQ(std::tuple(home<Kids>().known.size(), home<Pets>().fightingKid == nullptr), std::tuple(2u, true));
    client.told<KidOrder>(child("", "nobody", true));
    client.told<ParentsParted>({});
    EXPECT_EQ(home<Kids>().known.size(), 2u);
}

TEST(Home, AChildKnowsTheSecondSkillBesideItsArts) {
    AtHome client;
    struct { std::vector<i32> skills; bool knows; } table[] = {{{5}, false}, {{5, 120151, 1002002}, false}, {{5, 6}, true}, {{5, 6, 120151}, true}};
    for (auto& [skills, knows] : table) {
        KidOrder::Reply told{};
        told.kid.uuid = "a", told.kid.id = 401;
        for (i32 skill : skills) told.skills.push_back({skill});
        client.told<KidOrder>(told);
        EXPECT_EQ(KnownKid("a")->knowsSecond, knows) << skills.size();
    }
}
}
