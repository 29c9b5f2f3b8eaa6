#include "client.hpp"
#include "common/hours.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "practice/newcomer.hpp"
#include "social/friend_messages.hpp"
#include "social/friends.hpp"
#include "social/vows.hpp"
#include "world/parties.hpp"
#include "world/team.hpp"
#include "world/team_matching.hpp"
#include "world/team_messages.hpp"

#include <gtest/gtest.h>

// One who stands in the world, and what the server tells him.
struct Friendly : testing::Test {
    Client client{{.language = GamePrefs::System::chinese}};
    Role& role;

    Friendly() : role(entered()) {}
    Role& entered() {
        prefs().IsSpeakRegion = false;
        client.heard("open MyWorld\nwait 3");
        return *practice().visits.back().role;
    }
    template <class M> std::string told(const typename M::Reply& reply, const std::string& then = "wait 1.2") {
        serverSays<M>(reply);
        return client.heard(then);
    }
    int sent(const std::string& what) {                         // since it was last listened
        int found = 0;
        std::string all = client.out.str();
        for (size_t at = 0; (at = all.find("send " + what, at)) != all.npos; ++at) ++found;
        return found;
    }
};

TEST_F(Friendly, FriendsAreInTheOrderInWhichOneMeetsThem) {
    auto one = [](const char* name, u32 presence, u8 attention = 0) { return FriendList::Friend{i32(name[0]), name, 0x301, presence, {}, 1, 0, attention}; };
    FriendList::Reply all{-50, {one("a", 300), one("b", 0), one("c", 61), one("d", 1, 1), one("e", 0, 1), one("f", 60), one("g", 300, 1), one("h", 300)}};
    told<FriendList>(all);
    std::string names;
    for (auto& one : home<Friends>().FriendList) names += one.name.str();
    EXPECT_EQ(names, "ebdfgcah");
    EXPECT_EQ(home<Friends>().FriendLimit, 50);
    EXPECT_EQ(home<Friends>().FriendList[0].faceId, 1) << "the high byte names only a picture";

    const auto comes = AttentionFriend::comes, ends = AttentionFriend::ends;
    EXPECT_EQ(told<AttentionFriend>({comes, 'a'}), "您的好友a已上线\n");
    EXPECT_EQ(told<AttentionFriend>({ends, 'e'}), "取消关注成功\n");
    EXPECT_EQ(told<AttentionFriend>({comes, 'x'}), "") << "a stranger";
    EXPECT_EQ(told<AttentionFriend>({AttentionFriend::Action(9), 'a'}), "");
    told<FriendLost>({'b', "b", 1, true, {}, 1});
    EXPECT_EQ(home<Friends>().FriendList.size(), 7u);
}

TEST_F(Friendly, WhoeverIsKnownToAskIsntAnnouncedAnyMore) {
    client.transcript.takesTime = true;
    Become(role, "friendships.applicants [900005]");
    struct { const char* then; bool isAnswered, isHeard; } cases[] = {{"", false, true}, {"", true, false}, {"open FriendKq\nkey Right\nkey Up\nkey Right\n", false, false}};
    for (auto& [then, isAnswered, isHeard] : cases) {
        client.heard("key Right");                      // one hears something else first
        serverSays<FriendApplies>({"白小满"});
        if (isAnswered) serverSays<FriendApplyList>({50, {}});
        std::string heard = client.heard(std::string(then) + "wait 10");
        EXPECT_EQ(heard.find("白小满申请添加您为好友") != heard.npos, isHeard) << then << heard;
    }
}

TEST_F(Friendly, WhoIsGoneForGoodLeavesRoomForAnother) {
    Become(role, "friendships.limit 1, friendships.all.0.id 79999");
    net().ask<FriendList>();
    net().ask<AddFriendById>({900'005});
    EXPECT_EQ(client.heard("wait 1"), "已向对方发送添加好友申请，请等待对方同意\n");
}

TEST_F(Friendly, WhoeverHasHisAnswerDoesntApplyForTheTeamAnyMore) {
    auto& party = Parties::instance().found(role.id);
    client.transcript.takesTime = true;
    for (bool isAnswered : {false, true}) {
        client.heard("key Right");                      // one hears something else first
        serverSays<TeamApplication>({900'005, "白小满"});
        party.applicants = isAnswered ? std::vector<u32>() : std::vector<u32>{900'005};
        std::string heard = told<OwnTeam>(TeamOf(role), "wait 10");
        EXPECT_EQ(heard.find("白小满申请加入队伍") == heard.npos, isAnswered) << heard;
    }
}

TEST_F(Friendly, OfAFriendWhoComesAndGoesOneHearsWhereHeIsNow) {
    told<FriendList>({50, {{9, "墨", 1, 300, {}, 1, 0, 1}}});
    client.transcript.takesTime = true;
    client.heard("key Right");
    for (auto now : {AttentionFriend::comes, AttentionFriend::isHosted, AttentionFriend::goes}) serverSays<AttentionFriend>({now, 9});
    EXPECT_EQ(client.heard("wait 9"), "您的好友墨已下线\n");
}

TEST_F(Friendly, TheHoursOfATeamAreTheServersWhereverOneLives) {
    constexpr int duelOfPairs = 7;
    struct { const char *clock, *zone; bool isOpen; } table[] = {          // Saturdays, 20 to 21
        {"2030-03-02T20:00+08:00", "UTC+5", true},
        {"2030-03-02T20:59+08:00", "UTC-12", true},
        {"2030-03-02T21:01+08:00", "UTC+5", false},
        {"2030-03-01T20:30+08:00", "UTC+5", false},
        {"2030-03-02T12:30+00:00", "UTC+0", true},             // 20:30 there
    };
    for (auto& [clock, zone, isOpen] : table) {
        setenv("TZ", zone, 1);
        tzset();
        client.heard(std::string("clock ") + clock);
        EXPECT_EQ(CheckTimeTargetTime(duelOfPairs), isOpen) << clock;
        EXPECT_EQ(IsOpen(Hours::pairs), isOpen) << clock << ": the day's list says otherwise";
        EXPECT_TRUE(CheckTimeTargetTime(1));
    }
    unsetenv("TZ");
    tzset();
}

TEST_F(Friendly, NobodyLooksForCompanyOnAWayThatIsShut) {
    constexpr u8 duelOfPairs = 7, none = 0, member = 2;
    client.heard("clock 2030-03-01T12:00+08:00\nopen Team\nwait 0.5\nkey Down");             // a Friday
    for (auto [held, asked] : {std::pair(duelOfPairs, 0), {none, 1}}) {
        told<MatchSelect>({held, member, false});
        client.heard("find 开始匹配\nkey Up");
        EXPECT_EQ(sent("2561"), asked) << int(held);
    }
}

TEST_F(Friendly, CompanyIsFoundThoughTheLineWasLostMeanwhile) {
    const struct { const char *what, *then; double away; bool isFound; } cases[] = {
        {"he waits", "wait 7", 0, true},
        {"the line is lost as company is found", "wait 5", 5, true},
        {"he has left", "wait 5", 70, false},
        {"he no longer wants any", "open Team\nwait 0.5\nkey Down\nfind 取消匹配\nkey Up\nwait 9", 0, false},
    };
    role.level = 30;
    for (auto& [what, then, away, isFound] : cases) {
        net().ask<MatchTeam>({1, 2}, [](auto&) {});
        client.heard(then);
        auto* visit = std::exchange(role.visit, nullptr);
        client.heard("wait " + std::to_string(away));
        role.visit = visit;
        client.heard("wait 1");
        EXPECT_EQ(Parties::instance().of(role.id) != nullptr, isFound) << what;
        Parties::instance().leave(role.id);
    }
}

TEST_F(Friendly, ATeamCanGoWhileOneLooksAtIt) {
    client.heard("open Team\nwait 0.5\nkey Up\nkey Right");
    EXPECT_EQ(told<AllTeams>({}, "key Up\nwait 0.5"), "队伍列表空\n");
}

TEST_F(Friendly, AgreeingToAllEndsThoughOneIsRefused) {
    Parties::instance().found(role.id).applicants = {900'003, 900'027, 900'004, 901'000, 901'001, 901'002};        // some aren't there, one is nobody's friend
    client.heard("open Team\nwait 0.5\nkey Down\nfind 申请列表中依次同意\nkey Up\nkey Right\nkey Up\nwait 4");
    EXPECT_EQ(sent("2551"), 4);
    EXPECT_EQ(client.heard("key Up\nkey Down").substr(0, 12), "是否依次") << "it can be pressed again";
    EXPECT_LE(home<Team>().TeamMemberList.size(), Party::most);
}

TEST_F(Friendly, QuestionsAreAnsweredToWhomeverTheyConcern) {
    EXPECT_EQ(told<JieyiApply>({JieyiApply::adds, 258, "甲<color=red>", "乙", "丙"}), "甲＜color=red>请求将丙加入乙的结义队伍，是否同意？\n");
    client.heard("wait 31\nkey Up");
    EXPECT_EQ(sent("1633 02 01 00 00 00"), 1) << "by itself, once, and the question is gone";
    EXPECT_EQ(told<JieyiApply>({JieyiApply::Kind(7), 258, "甲", "乙", "丙"}), "");
    EXPECT_EQ(told<TeamInvite>({"", "", 0}), "");
    EXPECT_EQ(told<TeamInvite>({"访客", "own", i32(role.id)}), "");
    EXPECT_EQ(told<TeamInvite>({"甲", "gone", 5}), "甲邀请你加入队伍，是否同意？\n");
    EXPECT_EQ(client.heard("find 同意\nkey Up\nwait 0.5").find("队伍已经解散") == std::string::npos, false);
    EXPECT_TRUE(home<Team>().TeamMemberList.empty());
    EXPECT_EQ(told<WantMarry>({9, "甲"}), "甲向您求婚，是否接受？\n");
    EXPECT_NE(client.heard("find 确定\nkey Up\nwait 0.5").find("这件事已经过去了"), std::string::npos) << "nobody marries who hasn't been asked for";
}

TEST_F(Friendly, NobodyPlaysTenRolesForOne) {
    practice().roles.try_emplace(70'007, Role{.id = 70'007, .name = "另一个"});
    for (auto [level, isGiven] : {std::pair(19, false), {20, true}}) {
        Become(role, "level " + std::to_string(level) + ", 11001 2, friendships.all.0.id 70007");
        bool isTaken = false;
        net().ask<GiveFriendItem>({70'007, "11001", 1}, [&](auto&) { isTaken = true; });
        client.heard("wait 1");
        EXPECT_EQ(std::pair(isTaken, role.get<Bag>().GetBagItemNum(11001)), std::pair(isGiven, isGiven ? i64(1) : i64(2))) << level;
    }
}
