// What the practice world gives to those who recharge.
#include "common/hours.hpp"
#include "common/letters.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "economy/presents.hpp"
#include "game/feature.hpp"
#include "growth/titles.hpp"
#include "practice/fellows.hpp"

const Text accountant{"袁九九", "Yuan Jiujiu"};
void SendStones(Role& role, const Text& title, int spiritStones) {
    SendLetter(role, {accountant, title, {"我数了两遍，一枚不少。", "I counted them twice. Not one is missing."}, {}, 0, 0, spiritStones});
}

Text MoreToRecharge(int stones) {
    return stones > 0 ? Text{"还要充值{0}仙石", "{0} Immortal Stone{s} more have to be recharged"}(stones) : Text();
}

namespace {
// Each evening some of those who have recharged that day are drawn.
struct Luck {
    int day = 0;                                        // of the last draw
    std::vector<u32> winners = {};                      // 0: the role itself
};
constexpr int luckStones = 10, luckWinners = 3, luckItem = 12421;
}

void TellOfLuck(Role& role, const Span& span, ActivityInfo::Reply& reply) {
    auto& [day, winners] = role.get<Luck>();
    int last = ServerDay() - !IsOpen(Hours::luckyStar);
    for (day = std::max(day, span.since - 1); day < last;) {
        ++day;
        winners.clear();
        if (auto& stones = role.get<Recharges>().stones.days; stones.contains(day) && stones[day] >= luckStones && !Any(3)) {
            winners.push_back(0);
            SendLetter(role, {accountant, {"幸运之星", "Lucky Star"}, {"抽到你了。别问我怎么抽的，账是平的。", "It's you. Don't ask how I drew; the books balance."}, {{luckItem, 1}}});
        }
        while (winners.size() < luckWinners)
            if (u32 id = fellows()[size_t(Any(int(fellows().size())))].id; !std::ranges::count(winners, id)) winners.push_back(id);
    }
    if (day < span.since) winners.clear();
    reply.luckyStar = 1, reply.luckEnd = span.end();
    reply.luckStones = luckStones, reply.luckWinners = luckWinners, reply.luckItem = luckItem, reply.luckItems = 1;
    reply.luckToday = u32(role.get<Recharges>().stones.Since(ServerDay()));
    for (u32 id : winners) reply.luckyOnes.push_back(id ? FindFellow(id)->name.str() : role.name);
}

namespace {
// What was recharged is rewarded by letter.
constexpr int firstAward = 1000;                        // as kept among what was claimed
Span spanOf(const Award& award) { return award.id <= lastOfToday ? Span{ServerDay()} : Span{}; }
int stones(const Role& role, const Span& span) { return role.get<Recharges>().stones.Since(span.since); }
float yuan(const Role& role, const Span& span) { return float(stones(role, span)) / 10; }

Rows<ClaimedAward> claimedAwards(const Role& role, bool isToday) {
    Rows<ClaimedAward> all;
    for (auto& award : awards.all())
        if ((award.id <= lastOfToday) == isToday && role.get<Presents>().Has(firstAward + award.id, spanOf(award)))
            all.push_back({i32(role.id), award.id, award.id, {}});
    return all;
}
void payAward(Role& role, int id) {
    auto& award = awards[id];
    if (!award.id) throw Refusal{{"没有这项奖励", "There is no such reward"}};
    role.get<Presents>().Claim(firstAward + id, MoreToRecharge(10 * award.yuan - stones(role, spanOf(award))), spanOf(award));
    SendStones(role, {"充值奖励", "Recharge Reward"}, StonesFor(10 * award.yuan));
}
}

void paidPresents(Feature& f) {
    f.practice<RechargedToday>([](auto&, Role& role) {
        float today = yuan(role, {ServerDay()});
        return RechargedToday::Reply{0, today, 0, today, claimedAwards(role, true)};
    });
    f.practice<RechargedInAll>([](auto&, Role& role) {
        RechargedInAll::Sum all{0, yuan(role, {})};
        return RechargedInAll::Reply{all, all, {}, all, {}, all, claimedAwards(role, false)};
    });
    f.practice<ClaimToday>([](auto& asked, Role& role) { payAward(role, asked.award); });
    f.practice<ClaimInAll>([](auto& asked, Role& role) { payAward(role, asked.award); });
}
