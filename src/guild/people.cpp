// Whom one meets on the gang's land: the steward, who pays wages, the advisor, who sees to all that the gang does, and the cook.
#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/gate.hpp"
#include "common/hours.hpp"
#include "common/travel.hpp"
#include "core/conductor.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "guild/land.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"

#include <algorithm>

namespace {
struct Wages {
    static constexpr int id = 2972;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { i32 coins, exp; };
};
constexpr int wagesCost = 100;                          // contribution

void drawWages() {
    net().ask<Wages>({}, [book = Booking()](auto& now) {
        Msg(Text{"获得{0}经验，{1}仙币", "{0} experience and {1} Immortal Coins gained"}(now.exp, now.coins), {.isGain = true});
        book(Currency::coins, now.coins);
        book(Currency::contribution, -wagesCost);
        book(Currency::experience, now.exp);
    });
}
void TalkAboutWages() {
    Say(Text{"帮派成员每周可以在此花费{0}帮贡领取1次帮派工资，帮派工资包含一定的经验和仙币，帮派等级越高，领取的经验越多。",
            "For {0} gang contribution, members draw their wages here once a week: experience, more of it the higher the gang's level, and Immortal Coins."}(wagesCost),
        {{{"确定领取", "Take them"}, drawWages}, {back, TalkToSteward}});
}

Wages::Reply wages(const Wages::Request&, Role& role) {
    auto& clan = ClanOf(role);
    int& times = role.get<Limits>().thisWeek("gang wages");
    if (times) throw Refusal{{"本周已经领过工资了", "You have had this week's wages"}};
    Pay(role, Currency::contribution, wagesCost);
    ++times;
    Did(role, Hours::wages, 0);
    int coins = 1'000 * role.level, exp = 80 * role.level + 5 * role.level * clan.level;
    Gain(role, Currency::coins, coins);
    Gain(role, Currency::experience, exp);
    return {coins, exp};
}

// Gifts to the gang

struct Donate {
    static constexpr int id = 3012;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { u8 contribution; i16 funds; i32 immortalStones; };
};
constexpr int gift = 20, giftsADay = 5;

Routine donate() {
    co_await UseItemPasswordSure(Text{"捐献{0}仙石可以获得60帮贡，增加600帮派资金，每日最多可捐献{1}次，你确定要捐献吗？",
        "Give {0} Immortal Stones for 60 gang contribution and 600 gang funds? You can do so {1} times a day."}(gift, giftsADay));
    net().ask<Donate>({}, [book = Booking()](auto& now) {
        home<Purse>().Xianshi = now.immortalStones;
        book(Currency::contribution, now.contribution);
        Msg(Text{"捐献成功，获得{0}帮贡，帮派增加{1}资金", "You get {0} gang contribution, the gang {1} funds"}(now.contribution, now.funds), {.isGain = true});
    });
}

Donate::Reply given(const Donate::Request&, Role& role) {
    constexpr int contribution = 60, funds = 600;
    auto& clan = ClanOf(role);
    int& times = role.get<Limits>().today("gang gifts");
    if (times >= giftsADay) throw Refusal{{"今天捐得够多了", "That was enough for today"}};
    Pay(role, Currency::immortalStones, gift);
    ++times;
    clan.funds += funds;
    clan.Tell(Text{"{0}捐献了仙石", "{0} donated Immortal Stones"}(role.name));
    EarnContribution(role, contribution);
    return {contribution, funds, Balance(Currency::immortalStones, role)};
}

// What becomes of a master who stays away

struct Impeach {
    static constexpr int id = 2987;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply {};
};
Routine impeach() {
    co_await UseItemPasswordSure({"帮内比自己职位高的所有成员都离线超过15天后，可以弹劾帮主以使自己成为帮主，你确定要弹劾吗？",
        "If everybody above you has been away for more than 15 days, you can take the leader's place. Do it?"});
    co_await net().ask<Impeach>();
    Msg({"弹劾成功，你成为帮主", "You lead the gang now"});
    AskAboutGang();
}

void takeOver(const Impeach::Request&, Role& role) {    // once everybody above the role has been away for long
    constexpr u32 awhile = 15 * 24 * 3600;
    auto& clan = ClanOf(role);
    if (clan.self.job == Job::master) throw Refusal{{"你就是帮主", "You are the leader"}};
    for (auto& member : clan.members)
        if (RankOf(member.job) < RankOf(clan.self.job) && AsMember(role, member).presence < awhile)
            throw Refusal{Text{"{0}最近来过", "{0} has been here lately"}(Clansman(member.id).name)};
    for (auto& member : clan.members)
        if (member.job == Job::master) member.job = Job::member;
    clan.self.job = Job::master;
    clan.Tell(Text{"{0}成为帮主", "{0} became the leader"}(role.name));
}
}

void TalkToSteward() {
    Say({"当个总管真是不容易啊，什么鸡毛蒜皮的事情都要我管。", "A steward's life isn't easy. Every trifle lands on my table."},
        {{{"帮派商店", "Gang shop"}, [] {
              Say(Text{"帮派商店中的商品库存为全帮派成员共享，{0}补充库存。", "All members share its stock, which is filled up {0}."}(HoursOf(Hours::gangsStore)),
                  {{{"进入帮派商店", "Enter the gang shop"}, [] { open("ShopKq4"); }}, {back, TalkToSteward}});
          }},
            {{"领取工资", "Receive Wages"}, TalkAboutWages}, {{"普天同庆", "Celebration for All"}, [] { TalkAbout(celebration); }}, {{"洞天福地", "Blessed Land"}, [] { TalkAbout(blessing); }}},
        Greet(steward, "31090002"));
}

void TalkToAdvisor() {
    Say({"帮会重地，不得喧哗！", "This is the heart of the gang. No noise!"},
        {{{"帮派建设", "Gang buildings"}, TalkAboutBuildings}, {{"镜中缘", "Mirror Fate"}, TalkAboutMirrorFate}, {{"冰火战歌", "Ice-Fire Battle"}, TalkAboutIceAndFire},
            {{"领地争夺", "Territories"}, TalkAboutTerritories}, {{"强盗入侵", "Bandit invasion"}, [] { TalkAbout(bandits); }}, {{"镇妖星", "The Demon Star"}, [] { TalkAbout(demon); }},
            {{"捐献仙石", "Donate Immortal Stones"}, donate}, {{"弹劾帮主", "Take the leader's place"}, impeach}},
        Greet(advisor, "31120001"));
}

void gangPeople(Feature& f) {
    f.door("GangTalk1", TalkToSteward);
    f.door("GangTalk2", TalkToAdvisor);
    f.door("GangTalk3", [] { Say({"多吃吃才会更健康。", "Eat, eat. It does you good."}, {{{"购买", "Buy"}, [] { open("ShopKq3"); }}}, Greet(cook, "31100001")); });
    f.practice<Wages>(wages);
    f.practice<Donate>(given);
    f.practice<Impeach>(takeOver);
}
