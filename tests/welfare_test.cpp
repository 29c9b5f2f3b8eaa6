#include "client.hpp"
#include "companions/pets.hpp"
#include "core/date.hpp"
#include "economy/presents.hpp"
#include "economy/welfare.hpp"
#include "growth/titles.hpp"
#include "player.hpp"

#include <gtest/gtest.h>

namespace {
struct WelfareTest : testing::Test {
    Client client{{.language = GamePrefs::System::english}};
    Role& role = entered();
    ActivityInfo::Reply info{};

    Role& entered() {
        client.heard("open Guest\nwait 0.5");
        home().BankPwd = "known";
        return practice().roles.at(home().RoleId);
    }
    std::string tabs() {                                // as one walks through them
        practice().answer<ActivityInfo>([this](auto&, Role&) { return info; });
        std::string all = client.heard("open Fuli\nwait 0.2"), last;
        for (std::string next; (next = client.heard("key Right")) != last; last = next) all += next;
        screens().find("Fuli")->close();
        client.heard("wait 0.1");
        return all;
    }
};
}

TEST_F(WelfareTest, OnlyWhatRunsIsOffered) {
    const std::string always = "Festival Gift\nLimited Discount\nDaily Recharge Reward\nTotal Recharge Reward\nGift Code Exchange\nGet Back Experience\n";
    EXPECT_EQ(tabs(), always);
    info.running = {{draw}, {levelRace}};
    info.signedDays = 7, info.fund = 0;
    home().ServerId = 13;
    role.level = home().RoleLv = 1;
    EXPECT_EQ(tabs(), "Event Check-in\nNew Server Rush\nLimited Time Draw\nGrowth Fund\nLevel Gift\n" + always);
}

TEST_F(WelfareTest, ActivityPaysAgainToThoseWhoRecharge) {
    const struct { int activity, recharged, claimed, again; std::string open; } cases[] = {
        {450, 0, 0, 0, "YYYNNN"}, {450, 1000, 7, 0, "YY-NNN"}, {450, 1000, 7, 1, "-Y-NNN"}, {900, 3000, 63, 63, "------"},
    };
    for (auto& row : cases) {
        info.active = activeDays, info.activity = row.activity, info.recharged = row.recharged;
        info.claimed = row.claimed, info.claimedAgain = row.again, info.activeEnd = RightNow();
        practice().answer<ActivityInfo>([this](auto&, Role&) { return info; });
        client.heard("open Fuli\nwait 0.2\nkey Up\nwait 0.1\nkey Right\nkey Right\nkey Right");
        std::string open;
        for (int i = 0; i < 6; ++i) {
            std::string said = client.heard("key Right");
            open += said.ends_with(", Claim\n") ? 'Y' : said.ends_with(", Claimed\n") ? '-' : 'N';
        }
        EXPECT_EQ(open, row.open) << row.activity << " " << row.recharged;
        screens().find("Fuli")->close();
        client.heard("wait 0.1");
    }
}

TEST(Welfare, AwardsAreClaimedInOrder) {
    const struct { std::vector<int> claimed; int next; } cases[] = {{{}, 4}, {{5, 4}, 5}, {{4, 5, 6}, 7}, {{4, 6}, 5}};
    for (auto& row : cases) {
        std::vector<ClaimedAward> claimed;
        for (int id : row.claimed) claimed.push_back({1, id, int(claimed.size()), {}});
        EXPECT_EQ(NextAward(claimed), row.next) << row.claimed.size();
    }
}

TEST(Welfare, TheFundCostsMoreAboveLevel60) {
    const struct { int level, price; } cases[] = {{1, 1000}, {60, 1000}, {61, 1025}, {100, 2000}};
    for (auto& row : cases) EXPECT_EQ(FundPrice(row.level, false), row.price) << row.level;
}

TEST(Welfare, LostExperienceCostsWhatWasSaid) {
    const struct { Recoverable lost; i64 stones, spirits, exp, pet; } cases[] = {
        {{60'000, 100'000}, 30, 2250, 45'000, 24'750}, {{13'000, 50'000}, 13, 975, 9'750, 5'362}, {{0, 0}, 0, 0, 0, 0}};
    for (auto& [lost, stones, spirits, exp, pet] : cases)
        EXPECT_EQ(std::tuple(lost.Costs(0), lost.Costs(1), lost.Gains(1), lost.PetGains(1)), std::tuple(stones, spirits, exp, pet)) << lost.all;
}

TEST(Welfare, FestivalsLeaveAPetAndATitle) {
    const struct { std::string day, name; int title, pet; } cases[] = {
        {"2030-02-03", "春节 | Spring Festival", 222, 9003}, {"2030-02-17", "元宵节 | Lantern Festival", 0, 9002}, {"2030-06-05", "端午节 | Dragon Boat Festival", 223, 9001},
        {"2030-09-12", "中秋节 | Mid-Autumn Festival", 224, 9004}, {"2030-12-22", "冬至 | Winter Solstice", 225, 0},
    };
    for (auto& [day, name, title, pet] : cases) {
        Client client;
        client.heard("clock " + day + "T12:00+08:00\nopen Guest\nwait 0.5\nopen Fuli\nwait 0.3\nfind 节日礼包 | Festival Gift\nkey Up\nwait 0.2\nfind " + name);
        std::string said = client.heard("key Right\nkey Right\nkey Up\nwait 3");
        auto& role = practice().roles.at(home().RoleId);
        auto kept = [&](int kind) { return std::ranges::count(role.get<Pets>().PetList, kind, &HomePet::id); };
        EXPECT_EQ(std::pair(!title || HasTitle(role, title), !pet || kept(pet) == 1), std::pair(true, true)) << name << "\n" << said;
    }
}
