// What the practice world gives away, and to whom.
#include "economy/presents.hpp"

#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/messages.hpp"
#include "companions/pets.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "growth/titles.hpp"
#include "guild/clan.hpp"
#include "items/bag.hpp"
#include "practice/fellows.hpp"

namespace {
void noteLevel(Role& role) {
    auto& own = role.get<Presents>();
    if (std::exchange(own.day, ServerDay()) != ServerDay()) own.levelBefore = own.level;
    own.level = role.level;
}

constexpr int rows = 31'000;                            // of what rewards pay, in the table of payments
constexpr int ofFestivals = rows + 101, firstPrize = rows + 201, firstWeekGift = 100;

// Festivals last for three days.
std::optional<Span> celebrated(const Role& role, int id) {
    if (id == firstWeekGift) return Running(role, firstWeek);
    int since = feasts[id].Day();
    return ServerDay() >= since && ServerDay() < since + 3 ? std::optional(Span{since, since + 3}) : std::nullopt;
}
struct Keepsake { std::string_view festival = {}; int title = 0, pet = 0; };          // what stays of it
constexpr int aSeason = 90;                             // days
constexpr Keepsake keepsakes[] = {{"春节", 222, 9003}, {"元宵节", 0, 9002}, {"端午节", 223, 9001}, {"中秋节", 224, 9004}, {"冬至", 225}};
Keepsake keepsakeOf(int id) {
    auto found = std::ranges::find(keepsakes, feasts[id].name.zh, &Keepsake::festival);
    return found == std::end(keepsakes) ? Keepsake() : *found;
}

void payFestival(Role& role, int id) {
    auto now = celebrated(role, id);
    if (!now) throw Refusal{{"这个节日已经过了", "That festival is over"}};
    auto [_, title, pet] = keepsakeOf(id);
    if (pet) NeedRoomForPet(role);
    role.get<Presents>().Claim(id, {}, *now);
    GiveReward(role, std::min(rows + id, ofFestivals));
    if (pet) GivePet(role, pet);
    if (title) GiveTitle(role, title, aSeason);
}

// Rewards in stages

Text needsLevel(const Role& role, int level) { return role.level < level ? Text{"需要{0}级", "That takes level {0}"}(level) : Text(); }
int recharged(const Role& role, const Stage& stage, const Span& span) {
    return role.get<Recharges>().stones.Since(stage.activity == dailyRecharge ? ServerDay() : span.since);
}
Text lacks(const Role& role, const Stage& stage, const Span& span) {
    if (stage.activity == levelRace) return needsLevel(role, stage.level);
    return MoreToRecharge(std::max(1, stage.recharge) - recharged(role, stage, span));
}
Span spanOf(const Stage& stage, const Span& span) { return stage.activity == dailyRecharge ? Span{ServerDay(), span.until} : span; }

ActivityStages::Reply stagesOf(const ActivityStages::Request& asked, Role& role) {
    auto now = Running(role, asked.activity).value_or(Span{});
    ActivityStages::Reply reply{now.end(), 0, 0, {}};
    if (!now.until) return reply;
    for (auto& stage : stages.all()) {
        if (stage.activity != asked.activity) continue;
        bool isClaimed = role.get<Presents>().Has(stage.id, spanOf(stage, now));
        reply.recharged = u32(recharged(role, stage, now));
        reply.stages.push_back({i16(stage.id), u8(isClaimed ? 2 : lacks(role, stage, now).empty())});
    }
    return reply;
}

// What is dear is drawn seldom.
int drawn() {
    auto worth = [](const Prize& prize) {
        i64 one = prize.item == coinItem ? 1 : prize.item == spiritStoneItem ? 67 : PriceOf(prize.item, Currency::coins);
        return one * prize.count;
    };
    constexpr i64 lots = 1'000'000;
    i64 all = 0;
    for (auto& prize : prizes) all += lots / worth(prize);
    int prize = 0;
    for (i64 lot = Any(int(all)); (lot -= lots / worth(prizes[size_t(prize)])) >= 0;) ++prize;
    return prize;
}
void drawFor(Role& role) {
    int& today = role.get<Limits>().today("draw");
    if (today) throw Refusal{{"今天已经抽过了", "You have drawn today"}};
    ++today;
    int prize = drawn();
    if (HasReward(firstPrize + prize)) GiveReward(role, firstPrize + prize);
    else SendStones(role, {"抽奖", "Draw"}, prizes[size_t(prize)].count);
}

void payStage(Role& role, int id) {
    auto& stage = stages[id];
    if (!stage.id) throw Refusal{{"没有这项奖励", "There is no such reward"}};
    auto now = StillRunning(role, stage.activity);
    if (stage.activity == draw) return drawFor(role);
    role.get<Presents>().Claim(id, lacks(role, stage, now), spanOf(stage, now));
    stage.recharge ? SendStones(role, {"充值奖励", "Recharge Reward"}, StonesFor(stage.recharge)) : GiveReward(role, rows + id);
}

void payFund(Role& role, int reward) {
    auto& own = role.get<Presents>();
    own.Claim(firstOfFund + reward, own.hasFund ? needsLevel(role, FundLevel(reward)) : Text{"你还没有买成长基金", "You don't have the growth fund"});
    SendStones(role, {"成长基金", "Growth Fund"}, FundPays(reward));
}
void sellFund(Role& role) {
    auto& own = role.get<Presents>();
    if (own.hasFund) throw Refusal{{"你已经买过成长基金了", "You have the growth fund already"}};
    Pay(role, Currency::immortalStones, FundPrice(role.level, true));
    own.hasFund = true;
    TellStones(role);
}

// Signing in, codes, and what yesterday left

void signIn(const TimedSignIn::Request&, Role& role) {
    int& times = role.get<Presents>().signedIn[StillRunning(role, timedSignIn).since];
    auto all = TimedPrizes();
    if (times >= int(all.size())) throw Refusal{{"已经签满了", "You have checked in on all days"}};
    int& today = role.get<Limits>().today("timed sign-in");
    if (today) throw Refusal{{"今天已经限时签到过了", "You have checked in for this event today"}};
    ++today;
    auto& prize = all[size_t(times++)];
    TellGains(role, {role.get<Bag>().Give(prize.item(), prize.count(), true)});
    role.tell<Notice>({Text{"获得{0}个{1}", "Got {0} {1}{s}"}(prize.count(), items[prize.item()].name).str()});
}

// Being active pays bubbles, and again to those who recharge.
constexpr int firstActive = 2000, firstActiveAgain = 2100;         // as kept among what was claimed

ClaimActive::Reply activeMasks(const Role& role, const Span& span) {
    ClaimActive::Reply masks{};
    for (int i = 0; i < int(std::size(activeRewards)); ++i) {
        masks.claimed |= role.get<Presents>().Has(firstActive + i, span) << i;
        masks.claimedAgain |= role.get<Presents>().Has(firstActiveAgain + i, span) << i;
    }
    return masks;
}
ClaimActive::Reply payActive(const ClaimActive::Request& asked, Role& role) {
    auto now = StillRunning(role, activeDays);
    int i = asked.reward - 1;
    if (i < 0 || i >= int(std::size(activeRewards))) throw Refusal{{"没有这项奖励", "There is no such reward"}};
    auto& [activity, stones, bubbles] = activeRewards[i];
    bool again = role.get<Presents>().Has(firstActive + i, now);
    Text lacks = again ? MoreToRecharge(stones - role.get<Recharges>().stones.Since(now.since)) : Text();
    if (int missing = activity - ActivitySince(role, now.since); missing > 0) lacks = Text{"活跃度还差{0}", "{0} more activity needed"}(missing);
    role.get<Presents>().Claim((again ? firstActiveAgain : firstActive) + i, lacks, now);
    TellGains(role, {role.get<Bag>().Give(bubbleItem, bubbles)});
    return activeMasks(role, now);
}

GiftCode::Reply redeem(const GiftCode::Request& asked, Role& role) {
    constexpr int stones = 500, gangsStones = 200;
    if (RedeemGangCode(role, asked.code)) return {gangsStones, Gain(role, Currency::spiritStones, gangsStones)};
    int& used = role.get<Limits>().thisWeek("gift code");
    if (asked.code != CodeOfTheWeek()) throw Refusal{{"礼包码错误或已过期", "This gift code is wrong or out of date"}};
    if (used) throw Refusal{{"这个礼包码你已经用过了", "You have used this gift code"}};
    ++used;
    return {stones, Gain(role, Currency::spiritStones, stones)};
}

LostExp::Reply lost(const LostExp::Request&, Role& role) {
    noteLevel(role);
    if (int found = role.get<Limits>().today("found experience")) return {u16(role.get<Presents>().levelBefore), found, true};
    return {u16(role.get<Presents>().levelBefore), role.get<Limits>().yesterday("experience"), false};
}
FindExp::Reply find(const FindExp::Request& asked, Role& role) {
    auto told = lost({}, role);
    auto left = LostYesterday(told);
    if (told.isFound || left.all < 1) throw Refusal{{"没有可找回的经验", "There is no experience to get back"}};
    Pay(role, asked.payment ? Currency::spiritStones : Currency::immortalStones, left.Costs(asked.payment));
    i64 gains = left.Gains(asked.payment), petGains = 0;
    role.get<Limits>().today("found experience") = int(gains);
    Gain(role, Currency::experience, gains);
    if (auto* pet = role.get<Pets>().FindBattlePet()) Grow(role, *pet, petGains = left.PetGains(asked.payment));
    if (!asked.payment) TellStones(role);
    TellGains(role);
    return {i32(gains), i32(petGains)};
}

ActivityInfo::Reply info(const ActivityInfo::Request&, Role& role) {
    noteLevel(role);
    auto& own = role.get<Presents>();
    ActivityInfo::Reply reply{};
    for (u8 activity : {singleRecharge, firstRecharge, totalRecharge, levelRace, draw, dailyRecharge}) {
        auto now = Running(role, activity);
        if (now && !(activity == firstRecharge && own.Has(1, *now))) reply.running.push_back({activity});
        if (now && activity == draw) reply.drawEnd = now->end(), reply.draws = i16(!role.get<Limits>().today("draw"));
    }
    for (auto& feast : feasts.all())
        if (auto now = celebrated(role, feast.id)) reply.festivals.push_back({u8(feast.id), own.Has(feast.id, *now)});
    if (int kind = DoubledQuests(role); kind >= 0) reply.doubled.push_back({u8(kind + 1), Span{0, ServerDay() + 7 - (DaysOpen(role) - 1) % 7}.end()});
    if (auto now = Running(role, activeDays)) {
        reply.active = activeDays, reply.activeEnd = now->end();
        reply.activity = ActivitySince(role, now->since), reply.recharged = role.get<Recharges>().stones.Since(now->since);
        auto left = activeMasks(role, *now);
        reply.claimed = left.claimed, reply.claimedAgain = left.claimedAgain;
    }
    if (auto now = Running(role, luckyStar)) TellOfLuck(role, *now, reply);
    if (auto now = Running(role, timedSignIn)) reply.signedDays = u8(own.signedIn[now->since]), reply.signEnd = now->end();
    reply.fund = own.hasFund;
    for (int i = 0; i < tenths; ++i) reply.fundClaimed |= u16(own.Has(firstOfFund + i, {}) << i);
    return reply;
}
}

std::string CodeOfTheWeek() {
    int week = ServerMonday() / 7, first = week % 9 + 1, second = (first + week / 9 % 8) % 9 + 1;
    return std::string(5, char('0' + first)) + std::string(5, char('0' + second));
}

void presents(Feature& f) {
    f.practice<ActivityInfo>(info);
    f.practice<ActivityStages>(stagesOf);
    f.practice<TimedSignIn>(signIn);
    f.practice<ClaimActive>(payActive);
    f.practice<GiftCode>(redeem);
    f.practice<LostExp>(lost);
    f.practice<FindExp>(find);
    practice().used.push_back([](Role& role, int item, int count) {
        constexpr int purse = 12240, holds = 100;
        if (item == purse) SendStones(role, items[purse].name, holds * count);
    });
    practice().grown.push_back(noteLevel);
    constexpr int lastOfStages = 99, lastOfFestivals = 199;
    for (int id = 1; id <= lastOfStages; ++id) practice().claims[id] = [id](Role& role) { payStage(role, id); };
    for (int id = firstWeekGift; id <= lastOfFestivals; ++id) practice().claims[id] = [id](Role& role) { payFestival(role, id); };
    practice().claims[buyFund] = sellFund;
    for (int i = 0; i < tenths; ++i) practice().claims[firstOfFund + i] = [i](Role& role) { payFund(role, i); };
}
