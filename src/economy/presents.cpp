// The practice world's calendar: which activities run for a role, counted in its own days, and what each pays.
#include "economy/presents.hpp"

#include "common/daily.hpp"
#include "common/letters.hpp"
#include "common/reward.hpp"
#include "companions/pets.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "economy/welfare.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "items/bag.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"
#include "world/states.hpp"

namespace {
enum : int { timedSignIn = 100, luckyStar, firstWeek };         // beside those that have a number

struct Season { int activity, from, days, every; };     // from the role's nth day on for so many; 0: only once
const Season calendar[] = {
    {levelRace, 1, 60, 0}, {firstRecharge, 1, 10'000, 0}, {firstWeek, 1, 7, 0}, {timedSignIn, 1, 14, 28}, {draw, 1, 7, 28},
    {activeDays, 8, 7, 28}, {luckyStar, 15, 7, 28}, {singleRecharge, 15, 7, 28}, {dailyRecharge, 22, 7, 28}, {totalRecharge, 1, 28, 28},
};

struct Span {
    int since = 0, until = 0;                                   // the server's days
    std::chrono::sys_seconds end() const { return std::chrono::sys_days(std::chrono::days(until)) - std::chrono::hours(8); }
};
std::optional<Span> running(const Role& role, int activity) {
    auto& season = *std::ranges::find(calendar, activity, &Season::activity);
    int day = DaysOpen(role) - season.from;
    if (day >= 0 && season.every) day %= season.every;
    if (day < 0 || day >= season.days) return {};
    return Span{ServerDay() - day, ServerDay() - day + season.days};
}
Span stillRunning(const Role& role, int activity) {
    if (auto now = running(role, activity)) return *now;
    throw Refusal{{"活动已经结束", "This event is over"}};
}

struct Presents {                                       // what a role has had
    std::map<int, int> claimed = {};                    // by reward: on which day; since the activity began it is too late for another
    std::map<int, int> signedIn = {};                   // by the activity's first day: how often
    bool hasFund = false;
    int level = 0, levelBefore = 0, day = 0;            // now, and when the last day of play before this one ended

    bool Has(int reward, const Span& span) const {
        auto found = claimed.find(reward);
        return found != claimed.end() && found->second >= span.since;
    }
    void Claim(int reward, bool isDue, const Span& span = {}) {
        if (Has(reward, span)) throw Refusal{{"已经领取", "Already claimed"}};
        if (!isDue) throw Refusal{{"还不能领取", "This can't be claimed yet"}};
        claimed[reward] = ServerDay();
    }
};
void noteLevel(Role& role) {
    auto& own = role.get<Presents>();
    if (std::exchange(own.day, ServerDay()) != ServerDay()) own.levelBefore = own.level;
    own.level = role.level;
}

void giveStones(Role& role, int more) {
    auto& stones = role.get<Purse>().Lingshi;
    role.tell<GiftCode>({more, i32(stones += more)});
}

constexpr int rows = 31'000;                            // of what rewards pay, in the table of payments
constexpr int ofFestivals = rows + 101, firstPrize = rows + 201, firstWeekGift = 100;

// Festivals last for three days.
struct Feast { int id; std::string date; };
Table<Feast> feasts{"Festival", {"ID", "Date"}};
std::optional<Span> celebrated(const Role& role, int id) {
    using namespace std::chrono;
    if (id == firstWeekGift) return running(role, firstWeek);
    int year = 0, month = 0, day = 0;
    if (std::sscanf(feasts[id].date.c_str(), "%d.%d.%d", &year, &month, &day) != 3) return {};
    int since = int(sys_days(std::chrono::year(year) / month / day).time_since_epoch().count());
    return ServerDay() >= since && ServerDay() < since + 3 ? std::optional(Span{since, since + 3}) : std::nullopt;
}
void payFestival(Role& role, int id) {
    auto now = celebrated(role, id);
    if (!now) throw Refusal{{"这个节日已经过了", "That festival is over"}};
    role.get<Presents>().Claim(id, true, *now);
    GiveReward(role, std::min(rows + id, ofFestivals));
}

// Larger things come by letter.
const Text accountant{"袁九九", "Yuan Jiujiu"};
void sendStones(Role& role, const Text& title, int spiritStones) {
    SendLetter(role, {accountant, title, {"我数了两遍，一枚不少。", "I counted them twice. Not one is missing."}, {}, 0, 0, spiritStones});
}

// Rewards in stages

int recharged(const Role& role, const Stage& stage, const Span& span) {
    return role.get<Recharges>().stones.Since(stage.activity == dailyRecharge ? ServerDay() : span.since);
}
bool isReached(const Role& role, const Stage& stage, const Span& span) {
    if (stage.activity == levelRace) return role.level >= stage.level;
    return recharged(role, stage, span) >= std::max(1, stage.recharge);
}
Span spanOf(const Stage& stage, const Span& span) { return stage.activity == dailyRecharge ? Span{ServerDay(), span.until} : span; }

ActivityStages::Reply stagesOf(const ActivityStages::Request& asked, Role& role) {
    auto now = running(role, asked.activity).value_or(Span{});
    ActivityStages::Reply reply{now.end(), 0, 0, {}};
    if (!now.until) return reply;
    for (auto& stage : stages.all()) {
        if (stage.activity != asked.activity) continue;
        bool isClaimed = role.get<Presents>().Has(stage.id, spanOf(stage, now));
        reply.recharged = u32(recharged(role, stage, now));
        reply.stages.push_back({i16(stage.id), u8(isClaimed ? 2 : isReached(role, stage, now))});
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
    else sendStones(role, {"抽奖", "Draw"}, prizes[size_t(prize)].count);
}

void payStage(Role& role, int id) {
    auto& stage = stages[id];
    if (!stage.id) throw Refusal{{"没有这项奖励", "There is no such reward"}};
    auto now = stillRunning(role, stage.activity);
    if (stage.activity == draw) return drawFor(role);
    role.get<Presents>().Claim(id, isReached(role, stage, now), spanOf(stage, now));
    stage.recharge ? sendStones(role, {"充值奖励", "Recharge Reward"}, StonesFor(stage.recharge)) : GiveReward(role, rows + id);
}

void payFund(Role& role, int reward) {
    auto& own = role.get<Presents>();
    own.Claim(firstOfFund + reward, own.hasFund && role.level >= FundLevel(reward));
    sendStones(role, {"成长基金", "Growth Fund"}, FundPays(reward));
}
void sellFund(Role& role) {
    auto& own = role.get<Presents>();
    if (own.hasFund) throw Refusal{{"你已经买过成长基金了", "You have the growth fund already"}};
    Pay(role, Currency::immortalStones, FundPrice(role.level));
    own.hasFund = true;
    TellStones(role);
}
void payLevel(Role& role, int reward) {
    auto& [item, count, coins] = levelGifts[reward];
    role.get<Presents>().Claim(firstLevelGift + reward, role.level >= GiftLevel(reward));
    SendLetter(role, {accountant, {"等级礼包", "Level Gift"}, Text{"{0}级，该你的，一样不少。", "Level {0}: all that is yours, and nothing missing."}(GiftLevel(reward)), {{item, count}}, coins});
}

// Signing in, codes, and what yesterday left

void signIn(const TimedSignIn::Request&, Role& role) {
    int& times = role.get<Presents>().signedIn[stillRunning(role, timedSignIn).since];
    auto all = TimedPrizes();
    if (times >= int(all.size())) throw Refusal{{"已经签满了", "You have signed in for all days"}};
    int& today = role.get<Limits>().today("timed sign-in");
    if (today) throw Refusal{{"今天已经签到过了", "You have signed in today"}};
    ++today;
    auto& prize = all[size_t(times++)];
    TellGains(role, {role.get<Bag>().Give(prize.item(), prize.count(), true)});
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
    constexpr int bubble = 10505;
    auto now = stillRunning(role, activeDays);
    int i = asked.reward - 1;
    if (i < 0 || i >= int(std::size(activeRewards))) throw Refusal{{"没有这项奖励", "There is no such reward"}};
    auto& [activity, stones, bubbles] = activeRewards[i];
    bool isActive = ActivitySince(role, now.since) >= activity, again = role.get<Presents>().Has(firstActive + i, now);
    role.get<Presents>().Claim((again ? firstActiveAgain : firstActive) + i, isActive && (!again || role.get<Recharges>().stones.Since(now.since) >= stones), now);
    TellGains(role, {role.get<Bag>().Give(bubble, bubbles)});
    return activeMasks(role, now);
}

// Each evening some of those who have recharged that day are drawn.
struct Luck {
    int day = 0;                                        // of the last draw
    std::vector<u32> winners = {};                      // 0: the role itself
};
constexpr int luckStones = 10, luckWinners = 3, luckItem = 12421, drawnAt = 22;

void tellOfLuck(Role& role, const Span& span, ActivityInfo::Reply& reply) {
    auto& [day, winners] = role.get<Luck>();
    int last = ServerDay() - !isHour(drawnAt, 24);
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

// What was recharged is rewarded by letter.
constexpr int firstAward = 1000;                        // as kept among what was claimed
Span spanOf(const Award& award) { return award.id <= lastOfToday ? Span{ServerDay()} : Span{}; }
float yuan(const Role& role, const Span& span) { return float(role.get<Recharges>().stones.Since(span.since)) / 10; }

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
    role.get<Presents>().Claim(firstAward + id, yuan(role, spanOf(award)) >= float(award.yuan), spanOf(award));
    sendStones(role, {"充值奖励", "Recharge Reward"}, StonesFor(10 * award.yuan));
}

GiftCode::Reply redeem(const GiftCode::Request& asked, Role& role) {
    constexpr int stones = 500, gangsStones = 200;
    if (RedeemGangCode(role, asked.code)) return {gangsStones, i32(role.get<Purse>().Lingshi += gangsStones)};
    int& used = role.get<Limits>().thisWeek("gift code");
    if (asked.code != CodeOfTheWeek()) throw Refusal{{"礼包码错误或已过期", "This gift code is wrong or out of date"}};
    if (used) throw Refusal{{"这个礼包码你已经用过了", "You have used this gift code"}};
    ++used;
    return {stones, i32(role.get<Purse>().Lingshi += stones)};
}

LostExp::Reply lost(const LostExp::Request&, Role& role) {
    noteLevel(role);
    if (int found = role.get<Limits>().today("found experience")) return {u16(role.get<Presents>().levelBefore), found, true};
    return {u16(role.get<Presents>().levelBefore), role.get<Limits>().yesterday("experience"), false};
}
FindExp::Reply find(const FindExp::Request& asked, Role& role) {
    auto told = lost({}, role);
    auto left = LostYesterday(told);
    if (told.isFound || left.all < 1) throw Refusal{{"没有可找回的经验", "There is no experience to retrieve"}};
    Pay(role, asked.payment ? Currency::spiritStones : Currency::immortalStones, left.Costs(asked.payment));
    i64 gains = left.Gains(asked.payment), petGains = 0;
    role.get<Limits>().today("found experience") = int(gains);
    int before = role.level;
    Grow(role, gains);
    if (auto* pet = role.get<Pets>().FindBattlePet()) Grow(role, *pet, petGains = left.PetGains(asked.payment));
    asked.payment ? giveStones(role, 0) : TellStones(role);
    TellGains(role, {});
    TellGrowth(role, before);
    return {i32(gains), i32(petGains)};
}

ActivityInfo::Reply info(const ActivityInfo::Request&, Role& role) {
    noteLevel(role);
    auto& own = role.get<Presents>();
    ActivityInfo::Reply reply{};
    for (u8 activity : {singleRecharge, firstRecharge, totalRecharge, levelRace, draw, dailyRecharge}) {
        auto now = running(role, activity);
        if (now && !(activity == firstRecharge && own.Has(1, *now))) reply.running.push_back({activity});
        if (now && activity == draw) reply.drawEnd = now->end(), reply.draws = i16(!role.get<Limits>().today("draw"));
    }
    for (auto& feast : feasts.all())
        if (auto now = celebrated(role, feast.id)) reply.festivals.push_back({u8(feast.id), own.Has(feast.id, *now)});
    if (int kind = DoubledQuests(role); kind >= 0) reply.doubled.push_back({u8(kind + 1), Span{0, ServerDay() + 7 - (DaysOpen(role) - 1) % 7}.end()});
    if (auto now = running(role, activeDays)) {
        reply.active = activeDays, reply.activeEnd = now->end();
        reply.activity = ActivitySince(role, now->since), reply.recharged = role.get<Recharges>().stones.Since(now->since);
        auto left = activeMasks(role, *now);
        reply.claimed = left.claimed, reply.claimedAgain = left.claimedAgain;
    }
    if (auto now = running(role, luckyStar)) tellOfLuck(role, *now, reply);
    if (auto now = running(role, timedSignIn)) reply.signedDays = u8(own.signedIn[now->since]), reply.signEnd = now->end();
    reply.fund = own.hasFund;
    for (int i = 0; i < tenths; ++i) {
        reply.fundClaimed |= u16(own.Has(firstOfFund + i, {}) << i);
        reply.levelsClaimed |= u16(own.Has(firstLevelGift + i, {}) << i);
    }
    return reply;
}
}

void Recharge(Role& role, int stones) {
    role.get<Recharges>().stones.Today() += stones;
    int most = 0, bonus = role.get<States>().left(States::discounted) ? StonesFor(stones) * 5 / 2 : 0;
    if (running(role, singleRecharge))
        for (auto& stage : stages.all())
            if (stage.activity == singleRecharge && stage.recharge <= stones) most = std::max(most, StonesFor(stage.recharge));
    SendLetter(role, {accountant, {"充值", "Recharge"}, {"你的仙石，点过了。", "Your immortal stones, all counted."}, {}, 0, stones, bonus + most});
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
    f.practice<GiftCode>(redeem);
    f.practice<LostExp>(lost);
    f.practice<FindExp>(find);
    practice().used.push_back([](Role& role, int item, int count) {
        constexpr int purse = 12240, holds = 100;
        if (item == purse) giveStones(role, holds * count);
    });
    practice().grown.push_back(noteLevel);
    constexpr int lastOfStages = 99, lastOfFestivals = 199;
    for (int id = 1; id <= lastOfStages; ++id) practice().claims[id] = [id](Role& role) { payStage(role, id); };
    for (int id = firstWeekGift; id <= lastOfFestivals; ++id) practice().claims[id] = [id](Role& role) { payFestival(role, id); };
    practice().claims[buyFund] = sellFund;
    for (int i = 0; i < tenths; ++i) {
        practice().claims[firstOfFund + i] = [i](Role& role) { payFund(role, i); };
        practice().claims[firstLevelGift + i] = [i](Role& role) { payLevel(role, i); };
    }
}
