#include "client.hpp"
#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/travel.hpp"
#include "companions/pets.hpp"
#include "guild/activities.hpp"
#include "guild/buildings.hpp"
#include "guild/clan.hpp"
#include "guild/gang.hpp"
#include "guild/land.hpp"
#include "guild/messages.hpp"
#include "guild/practice_room.hpp"
#include "player.hpp"
#include "practice/keeping.hpp"

#include <gmock/gmock.h>

TEST(Gang, PostsDecideWhoMayDoWhatToWhom) {
    using enum GangDeed;
    struct { GangDeed deed; char letter; } deeds[] = {{view, 'v'}, {share, 's'}, {shareWithAll, 'a'}, {territory, 't'}, {appoint, 'p'}, {transfer, 'f'}, {dismiss, 'd'}, {resign, 'r'}, {leave, 'l'}};
    struct { Job me; const char* with[7]; } table[] = {          // with oneself, then with each post from the master on
        {Job::master, {"sat", "vsatpd", "vsatpf", "vsatpd", "vsatpd", "vsatpd", "vsatpd"}},
        {Job::vice, {"r", "v", "v", "vd", "vd", "vd", "vd"}},
        {Job::elder, {"r", "v", "v", "v", "vd", "vd", "vd"}},
        {Job::elite, {"r", "v", "v", "v", "v", "v", "v"}},
        {Job::beauty, {"r", "v", "v", "v", "v", "v", "v"}},
        {Job::member, {"l", "v", "v", "v", "v", "v", "v"}},
    };
    for (auto& [me, with] : table)
        for (int them = 0; them < 7; ++them) {
            std::string may;
            for (auto& [deed, letter] : deeds)
                if (May(me, deed, them ? Job(them) : me, !them)) may += letter;
            EXPECT_EQ(may, with[them]) << int(me) << " with " << them;
        }
}

TEST(Gang, TheGrownOnesHaveTheirBuildings) {
    Client client;
    client.heard("# role: level 100, clan.gang 1\nopen Guest\nwait 0.5\nopen MyWorld\nwait 1");
    auto& clan = ClanOf(*practice().visits.back().role);
    for (bool isKept : {false, true}) {
        if (isKept) clan.buildings.fill(7), clan.keepRecords({true, nullptr});         // by an earlier version
        for (int kind = practiceRoom; kind <= defenseHall; ++kind) EXPECT_TRUE(buildingLevels.has(BuildingLevel::row(kind, clan.buildings[size_t(kind)]))) << kind;
    }
}

TEST(Gang, GainsByWhatOneDoesOnceOneIsAMember) {
    Client client;
    client.heard("# role: level 40\nopen Guest\nwait 0.5\nopen MyWorld\nwait 1");
    auto& role = *practice().visits.back().role;
    auto earned = [&](int works) {
        while (works--) Did(role, Hours::exorcism, 1);
        client.heard("wait 6");
        return Balance(Currency::contribution, role);
    };
    EXPECT_EQ(earned(3), 0);
    role.get<Clan>().gang = 1;
    EXPECT_EQ(earned(0), 0) << "for the time before";
    EXPECT_GT(earned(3), 0);
}

TEST(Gang, PetsPractiseAsLongAsItCounts) {
    struct { int minutes, level, exp; } table[] = {{45, 61, 2700}, {150, 61, 9000}, {480, 61, 28800}, {481, 61, 28800}, {0, 1, 0}};
    for (auto& [minutes, level, exp] : table) EXPECT_EQ(PracticeExp(minutes, level), exp) << minutes;
    struct { int pet, role; bool fights, trains, may; } pets[] = {
        {149, 150, false, false, true}, {150, 150, false, false, false}, {35, 30, false, false, false}, {34, 30, false, false, true}, {10, 30, true, false, false}, {10, 30, false, true, false}};
    for (auto& [level, role, fights, trains, may] : pets)
    {
        HomePet pet;
        pet.level = u16(level), pet.isBattle = fights, pet.isPracticing = trains;
        EXPECT_EQ(MayPractice(pet, role), may) << level << " beside " << role;
    }
}

namespace {
void soon(std::function<void()> step) {                 // when somebody listens
    game().routines.start([](std::function<void()> step) -> Routine {
        co_await nextTick();
        step();
    }(std::move(step)));
}
}

// A member of the Rain Listeners stands on their land.
struct GangLandTest : testing::Test {
    Client client{{.language = GamePrefs::System::chinese}};

    GangLandTest() { client.heard("# role: level 60, stones 300, clan.gang 1\nclock 2030-03-01T12:00Z\nopen Guest\nwait 0.5\nopen MyWorld\nwait 1"); }
    void arrive() {
        EnterFactionLand({75, 75});
        client.heard("wait 0.5");
    }
    template <class M> std::string tell(const typename M::Reply& reply) {
        serverSays<M>(reply);
        return client.heard("wait 0.5");
    }
    int sent(const std::string& lines, int message) {
        client.heard(lines);
        std::istringstream all(client.out.str());
        int count = 0;
        for (std::string line; std::getline(all, line);) count += line.find(" send " + std::to_string(message)) != line.npos;
        return count;
    }
};

TEST_F(GangLandTest, ActivitiesRunByTheServersClock) {
    setenv("TZ", "America/New_York", 1);
    tzset();
    auto opens = std::chrono::sys_days(std::chrono::year(2030) / 3 / 2) + std::chrono::hours(12);         // at eight in the evening there
    struct { const char* clock; bool runs; } table[] = {
        {"2030-03-02T12:00:00Z", false}, {"2030-03-02T12:00:01Z", true}, {"2030-03-03T11:59:59Z", true}, {"2030-03-03T12:00:00Z", false}};
    for (auto& [clock, runs] : table) {
        client.heard(std::string("clock ") + clock);
        EXPECT_EQ(IsRunning(bandits, opens), runs) << clock;
    }
    client.heard("clock 2030-03-01T12:00Z");
    arrive();
    tell<ActivityList>({0, {{bandits, 0, opens}}});
    soon([] { TalkAbout(bandits); });
    EXPECT_THAT(client.heard("wait 0.1"), testing::HasSubstr("将在3月2日7点开始活动"));
    client.heard("key Down\nclock 2030-03-02T12:00:05Z");
    soon([] { TalkAbout(bandits); });
    EXPECT_THAT(client.heard("wait 0.1"), testing::HasSubstr("活动正在进行")) << "although nobody has told it";
    unsetenv("TZ");
    tzset();
}

TEST_F(GangLandTest, WhoLeavesTheBlessedLandAsksWhatItHasBrought) {
    arrive();
    auto sits = [&] { return home<GangLand>().isBlessed; };
    home().at = {115, 115};
    client.heard("wait 0.2");
    EXPECT_FALSE(sits()) << "it is only a waterfall";
    tell<ActivityChange>({blessing, 1});
    EXPECT_TRUE(sits());
    home().at = {75, 75};
    EXPECT_EQ(sent("wait 0.2", 2966), 1);
    home().at = {115, 115};
    client.heard("wait 0.2");
    EXPECT_EQ(sent("open OnHomeBtn\nwait 1", 2966), 1) << "once, although the map is left as well";
    arrive();
    tell<ActivityChange>({blessing, 1});
    home().at = {115, 115};
    client.heard("wait 0.2");
    soon([] { change({6, {300, 300}}); });
    EXPECT_EQ(sent("wait 0.5", 2966), 0) << "a server would say that one isn't there";
    EnterFactionLand({75, 75});
    EXPECT_EQ(sent("wait 0.5", 2966), 0) << "nor does one ask about the last visit";
}

TEST_F(GangLandTest, NothingStaysOfAGangThatSendsOneAway) {
    arrive();
    client.heard("open GangKq\nwait 0.5");
    EXPECT_EQ(home<OwnGang>().job, Job::member);
    practice().visits.back().role->get<Clan>() = {};
    EXPECT_NE(tell<MembershipChange>({MembershipChange::sentAway, "1"}).find("您已被请离帮派"), std::string::npos);
    EXPECT_EQ(std::tuple(home().CurMapId, home().GangName, home<OwnGang>().level, home<OwnGang>().job), std::tuple(6, "", 0, Job::none));
    EXPECT_EQ(screens().find("GangKq"), nullptr);
}

TEST_F(GangLandTest, WhoLeavesWhileOneActsOnThemTakesNobodyElsesPlace) {
    client.heard("open GangKq\nwait 0.5\nfind 帮派成员\nkey Up\nkey Right");
    EXPECT_EQ(client.heard("key Up"), "查看信息按钮\n");
    std::string heard = tell<Dismiss>({900007});
    EXPECT_THAT(heard, testing::HasSubstr("闻人静已被请离帮派\n"));
    EXPECT_THAT(heard, testing::HasSubstr("沈青禾，副帮主")) << "the next one is named, and not acted on";
}

TEST_F(GangLandTest, EverybodyWhoAppliesIsNamed) {
    client.heard("wait 5");
    serverSays<SomebodyApplies>({"甲"});
    serverSays<SomebodyApplies>({"乙"});
    EXPECT_EQ(client.heard("wait 5"), "甲申请加入帮派\n乙申请加入帮派\n");
}

TEST_F(GangLandTest, WhoHasBeenTurnedAwayWithAllOthersIsntAnnouncedAnyMore) {
    auto& clan = practice().visits.back().role->get<Clan>();
    clan.self.job = Job::master;
    clan.applicants = {{900'027}};
    client.transcript.takesTime = true;
    client.heard("open GangKq\nwait 0.5\nkey Right");
    serverSays<SomebodyApplies>({"林不语"});
    std::string heard = client.heard("find 入帮申请\nkey Up\nfind 一键清空\nkey Up\nfind 确定\nkey Up\nfind 银行密码\nkey Up\ntype 888888\nkey Return\nfind 确定\nkey Up\nwait 12");
    EXPECT_NE(heard.find("入帮申请列表空"), heard.npos) << heard;
    EXPECT_EQ(heard.find("林不语申请加入帮派"), heard.npos) << heard;
}

TEST_F(GangLandTest, WhatDoesNotExistChangesNothing) {
    arrive();
    client.heard("open GangKq\nwait 0.5");
    size_t members = home<OwnGang>().members.size();
    EXPECT_EQ(tell<Appoint>({12345, Job::elder}) + tell<Dismiss>({12345}) + tell<ActivityChange>({99, 1}) + tell<DecideOnApplicant>({12345, 1}), "");
    tell<ActivityList>({0, {{77, 1, {}}}});
    EXPECT_EQ(home<OwnGang>().members.size(), members);
    auto refused = [&](auto ask) {
        ask();
        return client.heard("wait 0.2");
    };
    EXPECT_EQ(refused([] { net().ask<Appoint>({900001, 17}, [](auto&) {}); }), "你的职务不能这样做\n");
    EXPECT_EQ(refused([] { net().ask<SetActivity>({9, 20, 3}, [](auto&) {}); }), "没有这个活动\n");
    practice().visits.back().role->get<Clan>().self.job = Job::master;
    EXPECT_EQ(refused([] { net().ask<Appoint>({900001, 17}, [](auto&) {}); }), "没有这个职务\n");
    EXPECT_EQ(refused([] { net().ask<SetActivity>({bandits, 20, 9}, [](auto&) {}); }), "这个时间不能开启\n");
}
