// The welfare screen's events: each runs for a time, and some pay in stages.
#include "common/gate.hpp"
#include "common/hours.hpp"
#include "common/reward.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/welfare_tabs.hpp"
#include "game/feature.hpp"
#include "player.hpp"

namespace {
ActivityInfo::Reply& now() { return home<ActivityInfo::Reply>(); }
template <Giveaway activity> bool Runs() { return now().Runs(activity); }

void preview(ScreenElement& tab, auto prizes, auto key, auto say) {
    tab.List({"奖励预览", "What You Can Win"}, prizes, key, say, [say](auto& prize) { PlayTextSound(say(prize)); });
}
Text until(std::chrono::sys_seconds end) { return IsDate(end) ? Text{"活动结束时间：{0}", "Ends on {0}"}(SaidTime(end)) : Text(); }

// Signing in, and being active

void signIn(ScreenElement& tab) {
    tab.Button({"签到", "Check in"}, []() -> Routine { co_await net().ask<TimedSignIn>(); });
    preview(tab, TimedPrizes, &SignInPrize::id, [](auto& prize) {
        Text words = Text{"第{0}天奖励{1}", "Day {0} reward {1}"}(prize.days, Pieces(prize.item(), prize.count()));
        return now().signedDays >= prize.days ? words + Text{"，已领取", ", Claimed"} : words;
    });
}

std::vector<Reward> activeRewardsNow() {
    std::vector<Reward> all;
    for (int i = 0; auto& [activity, stones, bubbles] : activeRewards) {
        bool isReached = now().activity >= activity, isClaimed = now().claimed >> i & 1, again = now().recharged >= stones && !(now().claimedAgain >> i & 1);
        all.push_back({++i, Text{"活跃度{0}，充值{1}仙石再得一份，奖励{2}个泡泡", "{0} activity, {2} Bubbles, and as many again for {1} Immortal Stones recharged"}(activity, stones, bubbles),
            StateOf(isReached && isClaimed && !again, isReached)});
    }
    return all;
}
Routine claimActive(int reward) {
    auto left = co_await net().ask<ClaimActive>({u8(reward)});
    now().claimed = left.claimed, now().claimedAgain = left.claimedAgain;
    Report().line({"领取成功", "Claimed"}).tell();
    net().ask<ActivityInfo>({}, Wait::quiet);
}

// Rewards in stages

struct Stages { std::map<int, ActivityStages::Reply> of = {}; };           // by activity, as the server told them last
ActivityStages::Reply& told(Giveaway activity) { return home<Stages>().of[activity]; }

const Stage& first(Giveaway activity) {
    static const Stage none{};
    auto found = std::ranges::find(stages.all(), int(activity), &Stage::activity);
    return found == stages.all().end() ? none : *found;
}
template <Giveaway activity> Text about() { return first(activity).about; }
template <Giveaway activity> Text untilStage() { return until(told(activity).end); }

template <Giveaway activity> std::vector<Reward> stageRewards() {
    std::vector<Reward> all;
    auto& now = told(activity);
    for (auto& [id, claim] : now.stages) {
        auto& stage = stages[id];
        bool isReached = activity == levelRace ? home().RoleLv >= stage.level : now.recharged >= u32(stage.recharge);
        bool isElsewhere = activity == totalRecharge && HasOwnOffers();
        all.push_back({id, isElsewhere ? stage.rewardElsewhere : stage.reward, StateOf(claim == 2, isReached)});
    }
    return all;
}
template <Giveaway activity> Routine askStages() {
    auto now = co_await net().ask<ActivityStages>({activity});
    told(activity) = now;
}
template <Giveaway activity> Routine claimStage(int id) {
    co_await ClaimReward(id);
    for (auto& stage : told(activity).stages)
        if (stage.id == id) stage.state = 2;
    if (activity == dailyRecharge || activity == totalRecharge) net().ask<ActivityStages>({activity}, [](auto& now) { told(activity) = now; }, Wait::quiet);
}
void singleStages(ScreenElement& tab) {                 // these come by mail
    for (auto& stage : stages.all())
        if (stage.activity == singleRecharge) tab.Plain(stage.reward);
}
void firstStage(ScreenElement& tab) {                   // one button, which leads to the recharge until there is something to claim
    auto now = [] {
        auto& stages = told(firstRecharge).stages;
        return stages.empty() ? ActivityStages::Stage() : stages[0];
    };
    auto press = [now] { now().state == 1 ? runHere(claimStage<firstRecharge>(now().id)) : void(open("Recharge")); };
    tab.Plain([now] { return now().state == 2 ? Text{"已领取", "Claimed"} : now().state == 1 ? Text{"领取奖励", "Claim the reward"} : Text{"充值", "Recharge"}; }, press)
        .Enabled([now] { return now().state != 2; });
}

// The draw

Routine drawOne() {
    co_await ClaimReward(first(draw).id, {"抽奖成功", "Drawn"});
    now().draws = i16(std::max(0, now().draws - 1));
}
void drawing(ScreenElement& tab) {
    tab.Plain({"开始抽奖", "Draw a prize"}, drawOne).Enabled([] { return now().draws > 0; });
    tab.Plain([] { return Text{"今日剩余抽奖次数：{0}", "{0} draw{s} left today"}(now().draws); });
    preview(tab, []() -> auto& { return prizes; }, [](auto& prize) { return std::to_string(prize.item) + "x" + std::to_string(prize.count); },
        [](auto& prize) { return Text{"{0}×{1}", "{1} {0}{s}"}(items[prize.item].name, prize.count); });
}

// All of them, in the order in which one meets them

Table<Named> doubles{"NewActivity.bytes"};

Text luckyPrize() { return Text{"{0}{1}个，{2}", "{1} {0}{s}, {2}"}(items[now().luckItem].name, now().luckItems, items[now().luckItem].about); }
Text luckyOnes() {
    Text names;
    for (auto& name : now().luckyOnes) names += (names.empty() ? Text() : Text{"、", ", "}) + Text(name);
    return Text{"当前幸运之星：", "Current Lucky Star: "} + (names.empty() ? Text{"无", "None"} : names);
}
Text doubled() {
    Text all;
    for (auto& [id, end] : now().doubled) all += (all.empty() ? Text() : Text("\n")) + doubles[id].name + Text("\n") + until(end);
    return all;
}
}

const std::vector<WelfareTab> eventTabs = {
    {.name = {"幸运之星", "Lucky Star"}, .runs = [] { return now().luckyStar == 1; },
        .lines = {[] { return Text{"活动期间，每日充值满{0}仙石的玩家会自动参与当日的幸运之星抽奖活动，{2}开奖，从当日所有充值满{0}仙石的玩家中随机抽取{1}名获得以下奖励",
                       "{2}, {1} of those who recharged {0} Immortal Stones that day are drawn, and win"}(now().luckStones, now().luckWinners, HoursOf(Hours::luckyStar)); },
            luckyPrize, [] { return until(now().luckEnd); }, [] { return Text{"今日充值仙石：{0}", "Recharged today: {0}"}(now().luckToday); }, luckyOnes}},
    {.name = {"限时签到", "Event Check-in"}, .runs = [] { return now().signedDays != ActivityInfo::notNow; },
        .lines = {{"活动期间每天登录，在此签到就有奖励。", "Check in here on each day of the event for a reward."}, [] { return until(now().signEnd); }},
        .above = signIn},
    {.name = {"活跃奖励", "Activity Rewards"}, .runs = Runs<activeDays>,
        .lines = {{"活动期间累计活跃度达到要求，可领取泡泡；累计充值也达到要求，可再领一份。",
                      "Activity during the event brings Bubbles. Whoever has also recharged enough gets as many again."},
            [] { return until(now().activeEnd); }, [] { return Text{"累计活跃度:{0}", "{0} activity in all"}(now().activity); },
            [] { return Text{"累计充值仙石:{0}", "{0} Immortal Stone{s} recharged in all"}(now().recharged); }},
        .rewards = activeRewardsNow, .claim = claimActive},
    {.name = {"新服冲级", "New Server Rush"}, .runs = Runs<levelRace>, .ask = askStages<levelRace>, .lines = {about<levelRace>, untilStage<levelRace>}, .rewards = stageRewards<levelRace>, .claim = claimStage<levelRace>},
    {.name = {"限时抽奖", "Limited Time Draw"}, .runs = [] { return Runs<draw>() && first(draw).id; }, .lines = {about<draw>, [] { return until(now().drawEnd); }},
        .above = drawing},
    {.name = {"限时单笔充值", "Limited-Time Single Recharge"}, .runs = Runs<singleRecharge>, .ask = askStages<singleRecharge>, .lines = {about<singleRecharge>, untilStage<singleRecharge>}, .below = singleStages},
    {.name = {"限时每日充值", "Limited-Time Daily Recharge"}, .runs = Runs<dailyRecharge>, .ask = askStages<dailyRecharge>,
        .lines = {about<dailyRecharge>, untilStage<dailyRecharge>, [] { return Text{"今日已累计充值：{0}", "Recharged today: {0}"}(told(dailyRecharge).recharged); }},
        .rewards = stageRewards<dailyRecharge>, .claim = claimStage<dailyRecharge>},
    {.name = {"限时累计充值", "Limited-Time Total Recharge"}, .runs = Runs<totalRecharge>, .ask = askStages<totalRecharge>,
        .lines = {about<totalRecharge>, untilStage<totalRecharge>, [] { return Text{"当前已累计充值：{0}", "Total recharged: {0}"}(told(totalRecharge).recharged); }},
        .rewards = stageRewards<totalRecharge>, .claim = claimStage<totalRecharge>},
    {.name = {"限时双倍", "Limited Double"}, .runs = [] { return !now().doubled.empty(); }, .lines = {doubled}},
    {.name = {"首充奖励", "First Recharge"}, .runs = Runs<firstRecharge>, .ask = askStages<firstRecharge>, .lines = {about<firstRecharge>}, .above = firstStage},
};

std::vector<SignInPrize> TimedPrizes() {
    std::vector<SignInPrize> timed;
    std::ranges::copy_if(signInPrizes.all(), std::back_inserter(timed), [](auto& prize) { return prize.kind == SignInPrize::atAnEvent; });
    return timed;
}

void welfareEvents(Feature& f) {
    f.on<ActivityInfo>([](auto& info) { now() = info; });
    f.on<TimedSignIn>([](auto&) { ++now().signedDays; });
}
