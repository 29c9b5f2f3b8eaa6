// Homes: what can be done there, and what the server tells of them.
#include "client.hpp"
#include "home/farm.hpp"
#include "home/farm_messages.hpp"
#include "home/homestead.hpp"
#include "home/yard.hpp"
#include "player.hpp"
#include "social/friends.hpp"

#include <gtest/gtest.h>

namespace {
using namespace std::chrono_literals;

struct AtHome : Client {
    AtHome() { heard("clock 2030-03-01T12:30+08:00\nopen MyWorld\nwait 1\nopen OnHomeBtn\nwait 1"); }
    Role& role() { return *practice().visits.back().role; }
    template <class M> void told(const typename M::Reply& news) {
        practice().visits.back().tell<M>(news);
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
    client.heard("open GoFriendHome 900003\nwait 1");
    auto seeds = [] {
        std::string all;
        for (auto& land : home<Farm>().LandInfoList) all += std::to_string(land.SeedID) + " ";
        return all;
    };
    auto before = seeds();
    client.told<LandList>({16, 2, 100, {{0, 2, 99, 0}}, 1, 0});
    client.told<LandPlant>({{"3", 0, 0}, {0, 1, 99, 60}, {1, 0, 100, 1}});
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
}
