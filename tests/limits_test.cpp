#include "battle/battles.hpp"
#include "common/daily.hpp"
#include "common/letters.hpp"
#include "companions/partners.hpp"
#include "companions/pet_messages.hpp"
#include "core/date.hpp"
#include "economy/presents.hpp"
#include "economy/recharge.hpp"
#include "economy/shops.hpp"
#include "economy/trading_house.hpp"
#include "growth/war_spirits.hpp"
#include "games/examination.hpp"
#include "guild/buildings.hpp"
#include "guild/clan.hpp"
#include "guild/messages.hpp"
#include "home/children.hpp"
#include "home/farm_messages.hpp"
#include "home/homestead.hpp"
#include "home/kids.hpp"
#include "honour/explorers.hpp"
#include "honour/world_boss.hpp"
#include "items/bag.hpp"
#include "quests/dungeon.hpp"
#include "quests/quests.hpp"
#include "social/friend_messages.hpp"
#include "social/mail.hpp"
#include "social/red_packets.hpp"
#include "town/caves.hpp"
#include "visitor.hpp"
#include "world/parties.hpp"
#include "world/talks.hpp"

#include <gtest/gtest.h>

namespace {
enum Again { tomorrow, monday, ever };
}

// So often it works, then no, and nothing is paid or won any more: until the server's midnight, its next Monday, or for good.
TEST(Limits, Hold) {
    Client client{{.language = GamePrefs::System::chinese}, R"({"always_open": true})"};
    auto clock = [&](const std::string& time) { client.heard("clock 2030-03-" + time + "+08:00"); };
    clock("04T20:00");                                  // a Monday
    Visitor one;
    Role& role = one.role;
    auto found = [](u32 captain) {                      // a full team
        auto& teams = Parties::instance();
        teams.all.clear();
        auto& team = teams.found(captain);
        team.id = "full";
        for (auto& fellow : fellows())
            if (fellow.id != captain && team.members.size() < Party::most) teams.join(team, fellow.id);
    };
    auto isOn = std::ranges::find_if(fellows().last(fellows().size() - 5), &Fellow::IsOn);
    auto applies = [&, accepted = one.ask<AcceptMember>({i32(isOn->id)})] {
        Parties::instance().of(role.id)->applicants = {isOn->id};
        return accepted();
    };
    auto first = [](int i) { return i32(fellows()[0].id) + i; };          // beyond the last of them: somebody whom nobody knows
    auto gang = [&](std::vector<Job> jobs) {            // one applies
        auto& clan = ClanOf(role);
        clan.members.clear(), clan.applicants = {{u32(first(0))}}, clan.packs = 9;
        for (Job job : jobs) clan.members.push_back({.id = u32(first(int(clan.members.size()) + 1)), .job = job});
    };
    auto is = [&](const std::string& also) {            // what the role is
        return [&role, also] { Become(role, "level 60, map 6, coins 100000000, stones 9000, spirits 9000, purse.BangGong 9000, purse.BangZhanScore 9000, clan.gang 1, clan.self.job 1, " + also); };
    };
    auto knows = [&](nlohmann::json record) { keep(Shelf(true, &record), role); };
    auto ofTheGang = [&, page = one.ask(3009, {false, {1}})] {          // another one each time
        page();
        auto codes = all(role)["gangCodes"]["flags"];
        for (auto& code : codes)
            if (code[1] == 0) return one.ask<GiftCode>({code[0]})();
        return std::string("there is none");
    };
    auto learns = [&] { return std::string(EarnsToday(role, 1'000'000'000) ? "" : "nothing"); };
    constexpr i32 neighbour = 77;
    HomeKid kid;
    kid.uuid = "c", kid.daysLeft = 9;

    const std::string nothing;                          // is said, and nothing happens
    struct {
        const char* what;
        Ask ask;
        int times;
        std::string then;
        Again again;
        std::function<void()> before = [] {};
    } table[] = {
        {"signing in", one.ask(3202), 1, "今天已经签到过了", tomorrow},
        {"signing in for an event", one.ask<TimedSignIn>(), 1, "今天已经限时签到过了", tomorrow},
        {"the day's draw", one.claim(41), 1, "今天已经抽过了", tomorrow},
        {"20 lessons", one.ask(1559, {false, {20}}), 1, "今日剩余学习次数0", tomorrow},
        {"yesterday's experience", one.ask<FindExp>({1}), 1, "没有可找回的经验", tomorrow, [&] { role.get<Presents>().level = 60; }},
        {"what quests teach in a day", learns, 1, "nothing", tomorrow},
        {"a wish", one.ask(2548, {false, Bytes(4)}), 1, "今天已经在这里许过愿了", tomorrow},
        {"the coin shop's stock", one.ask<BuyGood>({10101, 3, coinShop, 0}), 1, "没有那么多了", tomorrow},
        {"ten things to sell", one.ask<Consign>({0, "10111", 10111, 10, 3000}), 1, "寄售数量超过上限", tomorrow, is("10111 90")},
        {"a gift to the gang", one.ask(3012), 5, "今天捐得够多了", tomorrow},
        {"its money tree", one.ask(2971), 2, "今天树上没有钱了", tomorrow},
        {"an animal in need", one.offer(701, "去救一只白鹤"), 0, "今天林子里很安静", tomorrow, [&] { role.get<Limits>().today("animals") = 3; }},
        {"an exorcism", one.ask<AcceptQuest>({0, 2001}), 0, "今天的驱魔都做完了", tomorrow, [&] { TimesToday(role, Hours::exorcism) = MostToday(Hours::exorcism); }},
        {"the gang's bandits", one.ask(2964, named("&MonseterId=1")), 0, "今天的挑战次数用完了", tomorrow, [&] { TimesToday(role, Hours::bandits) = 5; }},
        {"merit", one.offer(604, "送迷路的魂回家，积功德"), 0, "今天的功德已经满了，歇一歇", tomorrow, [&] { is("souls.UpLv 1")(), TimesToday(role, Hours::merit) = 6000; }},
        {"a couple's test", one.offer(2105, "默契考验"), 0, "今天已经考过了，明天再来", tomorrow, [&] {
             is("bonds.SpouseRoleId 900005")(), knows({{"coupleTest", {{"answered", std::vector(10, 1)}}}});
             role.get<Limits>().today("couple test") = 1;
         }},
        {"a day with the child", one.ask<KidOrder>({KidOrder::learn, 0, "c"}), 1, "今天已经陪过孩子了，明天再来", tomorrow, [&] { role.get<Children>().all = {{.body = kid}}; }},
        {"what grows at a friend's", one.ask<LandPickFriend>({0, neighbour}), 0, "篮子满了，明天再来", tomorrow, [&] {
             knows({{"friendships", {{"all", {{{"id", neighbour}}}}}}}), role.get<Limits>().today("picks") = 10;
             practice().roles[neighbour].get<Homestead>().fields.at(0) = {.seed = 1};
         }},
        {"the ghost realm", one.ask<EnterRealm>(), 0, "你今天已经去过鬼境了", tomorrow, [&] { TimesToday(role, Hours::ghostRealm) = MostToday(Hours::ghostRealm); }},

        {"the battle shop's stock", one.ask<BuyGood>({12223, 1, battleShop, 0}), 2, "没有那么多了", monday},
        {"the gang's wages", one.ask(2972), 1, "本周已经领过工资了", monday},
        {"letters to all", one.ask<MailToAll>(), 3, "本周群发邮件次数已用完", monday},
        {"the Black Dragon", one.ask(2968), 0, "每人只有1次机会", monday, [&] { role.get<Limits>().thisWeek("demon star") = 1; }},
        {"the examination", one.ask(2032), 0, "本周的科举你已经考完了", monday, [&] {
             role.get<Limits>().thisWeek("examination") = 1;
             for (int i = 0; i < int(Examination::questions); ++i) role.get<Examination>().asked.insert(i);
         }},
        {"a mirror", one.ask(3003, named("&BattleId=50")), 2, "挑战次数已用完", monday},
        {"a resource pack", one.ask<GivePack>({role.id}), 1, "访客本周已经领过了", monday, [&] { gang({}); }},
        {"stones for nothing", one.ask<RechargeOrder>({1, ""}), 0, "练习世界每周最多充值100仙石，这周还可以充值0", monday, [&] { role.get<Limits>().thisWeek("recharge") = 100; }},

        {"the world boss", one.offer(602 + 100 * BossOfToday(), "挑战世界首领"), 0, "今天的三次已经用完了", ever, [&] { TimesToday(role, Hours::worldBoss) = 3; }},
        {"what being active pays", one.claim(201), 1, "现在不能领取", ever, [&] { ActivityToday(role) = 100; }},
        {"a level's reward", one.claim(81), 1, "已经领取", ever},
        {"the growth fund", one.claim(buyFund), 1, "你已经买过成长基金了", ever},
        {"a tenth of it", one.claim(firstOfFund), 1, "已经领取", ever, [&] { role.get<Presents>().hasFund = true; }},
        {"a gift code", one.ask<GiftCode>({CodeOfTheWeek()}), 1, "这个礼包码你已经用过了", ever},
        {"a gift code of the gang", ofTheGang, 1, "每人每月只能兑换1个帮派礼包码", ever, [&] { gang(std::vector(9, Job::member)); }},
        {"the prize of the tables", one.ask(2036), 1, nothing, ever},
        {"a mount from the groom", one.ask(2906, named("&HorseId=1")), 1, "马倌只送一匹", ever},
        {"a letter's coins", one.ask<ClaimMail>({"1"}), 1, "邮件里没有附件", ever, [&] { SendLetter(role, {"", "", "", {}, 100}); }},
        {"a chest of the ghost realm", one.ask<MeetNpc>({{}, 5103, Meets::talks, 0, 0}), 1, nothing, ever, is("map 201, expedition.isInside true, expedition.chests [3]")},
        {"a red packet", one.ask<RedPacket>({"1", 1}), 1, nothing, ever, [&] {
             knows({{"packets", {{"last", 1}, {"since", RightNow().time_since_epoch().count()}, {"shares", {500, 500}}}}});
         }},

        {"a sixth in the team", one.ask<InviteToTeam>({i32(isOn->id)}), 0, "队伍人数已满", ever, [&] { found(role.id); }},
        {"an applicant for a full team", applies, 0, "队伍人数已满", ever, [&] { found(role.id); }},
        {"a full team's invitation", one.ask<AnswerTeamInvite>({"full", first(0), 1}), 0, "队伍人数已满", ever, [&] { found(u32(first(0))); }},
        {"one more in a full gang", one.ask<DecideOnApplicant>({first(0), 1}), 0, "帮派成员已满", ever, [&] { gang(std::vector(200, Job::member)); }},
        {"a second deputy", one.ask<Appoint>({first(2), Job::vice}), 0, "这个职务已经满员", ever, [&] { gang({Job::vice, Job::member}); }},
        {"a friend too many", one.ask<AddFriendById>({first(0)}), 0, "好友数量已达上限", ever, is("friendships.limit 0")},
        {"room for friends", one.ask<AddFriendUpperLimit>(), 0, "好友位上限已达到最大值", ever, is("friendships.limit 100")},
        {"room for pets", one.ask<ExtendPets>(), 1, "携带上限已是10格", ever, is("pets.OwnPetMaxNum 9")},
        {"room for skill plans", one.ask<UsePlan>({255}), 2, "方案已全部解锁", ever},
        {"command over war spirits", one.ask<BuyCommand>(), 1, "统御度已达最高", ever, is("warSpirits.WarSpiritCapacityMAX 29")},
        {"a third partner in the fight", one.ask(3024, named("&PattnerID=3&Active=1")), 0, "最多2名伙伴同时出战", ever, [&] { role.get<Hired>() = {{{1, ""}, {2, ""}, {3, ""}}, {1, 2}}; }},
    };
    for (auto& row : table) {
        clock("04T20:00");
        is("line 1")();
        row.before();
        for (int i = 0; i < row.times; ++i) {
            auto before = all(role);
            EXPECT_EQ(row.ask(), "") << row.what << " " << i + 1;
            EXPECT_TRUE(all(role) != before) << row.what;
        }
        for (int i = 0; i < 2; ++i) {                   // the first time something may be looked up
            auto before = uncounted(all(role));
            EXPECT_EQ(row.ask(), row.then) << row.what;
            EXPECT_TRUE(uncounted(all(role)) == before || (!i && row.then != nothing)) << row.what << " is refused, and changes something";
        }
        if (row.again == tomorrow) {
            clock("04T23:59:59");
            EXPECT_EQ(row.ask(), row.then) << row.what << " at the day's end";
            clock("05T00:00");
            EXPECT_EQ(row.ask(), "") << row.what << " on the next day";
        } else if (row.then != nothing) {
            clock("09T23:59:59");
            EXPECT_NE(row.ask(), "") << row.what << " on Saturday";
            clock("11T00:00");
            EXPECT_EQ(row.ask().empty(), row.again == monday) << row.what << " on Monday";
        }
    }
}

TEST(Limits, ADungeonPaysAllOfItOnceADay) {
    Client client;
    Visitor one;
    Become(one.role, "level 60");
    std::vector<bool> paid;
    for (auto* time : {"04T12:00", "04T23:59", "05T00:00"}) {
        client.heard(std::string("clock 2030-03-") + time + "+08:00");
        one.role.get<Delve>() = {1, 2};                 // before the last of whom one meets there
        i64 before = one.role.get<Purse>().HomeCoin;
        one.ask<AnswerInDungeon>({4, 1, {}, 0, 0})();
        paid.push_back(one.role.get<Purse>().HomeCoin > before);
    }
    EXPECT_EQ(paid, (std::vector{true, false, true}));
}
