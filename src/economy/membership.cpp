#include "economy/membership.hpp"

#include "common/gate.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "data/table.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "player.hpp"

namespace {
struct OpenMembership {                                 // or go on with it
    static constexpr int id = 1023;
    struct Request { u8 tier; static constexpr Keys keys{"VipType"}; };
    struct Reply { i32 stones; i16 days; u8 tier; Ticks since; };
};
struct MembershipList {
    static constexpr int id = 1024;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Row { u8 tier; i16 days; Ticks since; };
    struct Reply { Rows<Row, u8> all; };
};

struct Terms { int tier; Text name, about; int stones, days; };
Table<Terms> terms{"Associator", {"ID", "Name", "Describe", "Money", "Validity"}};

Text state(const Terms& tier) {
    auto& own = home<Memberships>();
    if (!own.IsTold(tier.tier)) return Text{"未开通{0}", "{0} not activated"}(tier.name);
    return Text{"{0}有效期到：{1}", "{0} until {1}"}(tier.name, SaidTime(own.huiYuanList[tier.tier].end()));
}

Routine activate(Terms tier) {
    co_await UseItemPasswordSure(Text{"是否确定开通{0}，本次开通需要{1}仙石，有效期{2}天！", "Activate {0} for {1} Immortal Stones? It lasts {2} days"}(tier.name, tier.stones, tier.days));
    if (home<Purse>().Xianshi < tier.stones) co_await Refuse({"仙石不足，请先充值！", "You have too few Immortal Stones. Top up first"});
    co_await net().ask<OpenMembership>({u8(tier.tier)});
}

void membershipScreen(ScreenElement& elements) {
    for (auto& tier : terms.all()) {
        auto& group = elements.Plain([&tier] { return state(tier); });
        group.Plain(tier.about);
        group.Plain(Text{"{0}{1}天需要花费{2}仙石", "{0}, {1} days for {2} Immortal Stones"}(tier.name, tier.days, tier.stones));
        group.Button({"开通", "Activate"}, [&tier] { return activate(tier); });
    }
}
RoutineFor<std::unique_ptr<GameBase>> enter() {
    co_await net().ask<MembershipList>();
    co_return std::make_unique<ElementsLayer>(membershipScreen);
}

void told(const MembershipList::Reply& now) {
    home<Memberships>() = {};
    for (auto& [tier, days, since] : now.all) home<Memberships>().huiYuanList[tier] = {since, days};
}
void opened(const OpenMembership::Reply& now) {
    home<Purse>().Xianshi = now.stones;
    auto& membership = home<Memberships>().huiYuanList[now.tier] = {now.since, now.days};
    Msg(Text{"{0}开通成功,有效期到{1}", "{0} activated, until {1}"}(terms[now.tier].name, SaidTime(membership.end())));
}

// The practice world: who goes on with a membership adds to its days.
OpenMembership::Reply sell(const OpenMembership::Request& asked, Role& role) {
    auto& tier = terms[asked.tier];
    if (!tier.tier) throw Refusal{{"没有这种会员", "There is no such membership"}};
    Pay(role, Currency::immortalStones, tier.stones);
    auto& own = role.get<Memberships>();
    auto& membership = own.huiYuanList[asked.tier];
    if (!own.Holds(asked.tier)) membership = {RightNow()};
    membership.days += tier.days;
    return {Balance(Currency::immortalStones, role), i16(membership.days), asked.tier, membership.since};
}
}

bool Memberships::Holds(int tier) const {
    auto found = huiYuanList.find(tier);
    return found != huiYuanList.end() && platform().now() < found->second.end();
}

int StonesForMembers(const Role& role) {
    constexpr int gold = 200, silver = 100;
    auto& own = role.get<Memberships>();
    return own.Holds(Tier::gold) * gold + own.Holds(Tier::silver) * silver;
}

void membership(Feature& f) {
    f.screen("HuiYuanExchange", enter);
    f.on<MembershipList>(told);
    f.on<OpenMembership>(opened);
    f.practice<OpenMembership>(sell);
    f.practice<MembershipList>([](auto&, Role& role) {
        MembershipList::Reply all;
        for (auto& [tier, own] : role.get<Memberships>().huiYuanList)
            if (role.get<Memberships>().Holds(tier)) all.all.push_back({u8(tier), i16(own.days), own.since});
        return all;
    });
}
