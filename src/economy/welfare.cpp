// What is given away today: a tab for each activity that runs, with its rewards, and what one has to do for them.
#include "economy/welfare.hpp"

#include "common/claims.hpp"
#include "common/gate.hpp"
#include "common/reward.hpp"
#include "common/unasked.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "world/states.hpp"

namespace {
struct Welfare {                                        // as the server told it last
    ActivityInfo::Reply now = {};
    std::map<int, ActivityStages::Reply> stages = {};
    RechargedToday::Reply today = {};
    RechargedInAll::Reply inAll = {};
    LostExp::Reply lost = {};
};
Welfare& welfare() { return home<Welfare>(); }
ActivityInfo::Reply& now() { return welfare().now; }

template <Giveaway activity> bool Runs() { return now().Runs(activity); }

Text until(std::chrono::sys_seconds end) {
    return Text{"活动结束时间：", "Activity End Time: "} + Text(dated(end, "%Y年%m月%d日%H点%M分"), dated(end, "%m/%d %H:%M"));
}
template <Giveaway activity> Text untilStage() { return until(welfare().stages[activity].end); }

const Stage& first(Giveaway activity) {
    static const Stage none{};
    auto found = std::ranges::find(stages.all(), int(activity), &Stage::activity);
    return found == stages.all().end() ? none : *found;
}
template <Giveaway activity> Text about() { return first(activity).about; }

Claim::State state(bool isClaimed, bool isReached) { return isClaimed ? Claim::claimed : isReached ? Claim::open : Claim::closed; }
Text thing(int item, int count) { return Text{"{0}个{1}", "{0} {1}"}(count, items[item].name); }

// Rewards of what the role does

Pref<int> signedOn() { return {prefs().store, "TimedSignIn" + std::to_string(home().RoleId), 0}; }         // the server only tells how often
std::vector<Claim> signIns() {
    std::vector<Claim> all;
    for (auto& prize : TimedPrizes()) {
        bool isNext = prize.days == now().signedDays + 1 && signedOn() != ServerDay();
        all.push_back({prize.id, Text{"第{0}天奖励{1}", "Day {0} reward {1}"}(prize.days, thing(prize.item(), prize.count())), state(now().signedDays >= prize.days, isNext)});
    }
    return all;
}
Routine signIn(int prize) {
    co_await net().ask<TimedSignIn>();
    ++now().signedDays;
    signedOn() = ServerDay();
    auto all = TimedPrizes();
    auto got = std::ranges::find(all, prize, &SignInPrize::id);
    Msg(Text{"签到成功，获得{0}", "Signed in, you got {0}"}(thing(got->item(), got->count())));
}

std::vector<Claim> activeClaims() {
    std::vector<Claim> all;
    for (int i = 0; auto& [activity, stones, bubbles] : activeRewards) {
        bool isReached = now().activity >= activity, isClaimed = now().claimed >> i & 1, again = now().recharged >= stones && !(now().claimedAgain >> i & 1);
        all.push_back({++i, Text{"活跃度{0}，充值{1}仙石再得一份，奖励{2}个泡泡", "{0} activity value, {1} Immortal Stone, Reward {2} Bubble"}(activity, stones, bubbles),
            state(isReached && isClaimed && !again, isReached)});
    }
    return all;
}
Routine claimActive(int reward) {
    auto left = co_await net().ask<ClaimActive>({u8(reward)});
    now().claimed = left.claimed, now().claimedAgain = left.claimedAgain;
    Msg({"领取成功", "Claimed successfully"});
    net().ask<ActivityInfo>({}, Wait::quiet);
}

// Rewards in stages

template <Giveaway activity> std::vector<Claim> stageClaims() {
    std::vector<Claim> all;
    auto& told = welfare().stages[activity];
    for (auto& [id, claim] : told.stages) {
        auto& stage = stages[id];
        bool isReached = activity == levelRace ? home().RoleLv >= stage.level : activity == firstRecharge ? claim == 1 : told.recharged >= u32(stage.recharge);
        bool isElsewhere = activity == totalRecharge && home().ServerId == 17;
        all.push_back({id, isElsewhere ? stage.rewardElsewhere : stage.reward, state(claim == 2, isReached)});
    }
    return all;
}
void refresh(Giveaway activity) {
    net().ask<ActivityStages>({activity}, [=](auto& told) { welfare().stages[activity] = told; }, Wait::quiet);
}
template <Giveaway activity> Routine askStages() {
    auto told = co_await net().ask<ActivityStages>({activity});
    welfare().stages[activity] = told;
}
template <Giveaway activity> Routine claimStage(int id) {
    co_await ClaimReward(id);
    for (auto& stage : welfare().stages[activity].stages)
        if (stage.id == id) stage.state = 2;
    if (activity == dailyRecharge || activity == totalRecharge) refresh(activity);
}
void singleStages(ScreenElement& tab) {                 // these come by mail
    for (auto& stage : stages.all())
        if (stage.activity == singleRecharge) tab.Plain(stage.reward);
}

// The draw

std::vector<Claim> drawClaims() { return {{first(draw).id, {"开始抽奖", "Start lottery"}, state(now().draws < 1, true)}}; }
Routine drawOne(int id) {
    co_await ClaimReward(id, {"抽奖成功", "Draw successful"});
    now().draws = i16(std::max(0, now().draws - 1));
}
void prizeList(ScreenElement& tab) {
    tab.Plain([] { return Text{"今日剩余抽奖次数：{0}", "Draws left today: {0}"}(now().draws); });
    auto say = [](const Prize& prize) { return Text{"{0}×{1}", "{0} x{1}"}(items[prize.item].name, prize.count); };
    tab.List({"奖励预览", "Reward Preview"}, []() -> auto& { return prizes; }, [](auto& prize) { return std::to_string(prize.item) + "x" + std::to_string(prize.count); }, say,
        [say](auto& prize) { PlayTextSound(say(prize)); });
}

// The fund and the gifts for levels

std::vector<Claim> fundClaims() {
    std::vector<Claim> all;
    for (int i = 0; i < tenths; ++i)
        all.push_back({firstOfFund + i, Text{"角色达到{0}级可领取{1}灵石", "Roles who reach level {0} can receive {1} spirit stones"}(FundLevel(i), FundPays(i)),
            state(now().fundClaimed >> i & 1, now().fund == 1 && home().RoleLv >= FundLevel(i))});
    return all;
}
Routine claimFund(int id) {
    co_await ClaimReward(id);
    now().fundClaimed |= 1 << (id - firstOfFund);
}
Text fundState() {
    if (now().fund == 1) return {"您已购买成长基金", "Growth Fund Purchased"};
    return Text{"您还未购买成长基金，您可以花费{0}仙石购买，点击购买", "You have not purchased the growth fund yet. You can spend {0} immortal stones to buy it, Click to buy"}(FundPrice(home().RoleLv));
}
Routine buyTheFund() {
    if (now().fund == 1) co_return PlayTextSound(fundState());
    co_await UseItemPasswordSure(Text{"你确定要花费{0}仙石购买成长基金吗？", "Are you sure you want to spend {0} Immortal Stones to buy the Growth Fund?"}(FundPrice(home().RoleLv)));
    co_await ClaimReward(buyFund, {"购买成功", "Purchase successful"});
    now().fund = 1;
}

std::vector<Claim> levelClaims() {
    std::vector<Claim> all;
    for (int i = 0; i < tenths; ++i) {
        auto& [item, count, coins] = levelGifts[i];
        all.push_back({firstLevelGift + i, Text{"等级达到{0}级，可获得{1}和{2}仙币", "When your level reaches {0}, you can obtain {1} and {2} Immortal Coins"}(GiftLevel(i), thing(item, count), coins),
            state(now().levelsClaimed >> i & 1, home().RoleLv >= GiftLevel(i))});
    }
    return all;
}
Routine claimLevel(int id) {
    co_await ClaimReward(id);
    now().levelsClaimed |= 1 << (id - firstLevelGift);
}

// Festivals

struct Doubled { int id; Text about; };
Table<Doubled> doubles{"NewActivity.bytes"};

struct Feast { int id; Text name, about; std::string date; };
Table<Feast> feasts{"Festival", {"ID", "Name", "Des", "Date"}};

std::vector<Claim> festivalClaims() {
    std::vector<Claim> all;
    for (auto& [id, isClaimed] : now().festivals | std::views::take(2))
        all.push_back({id, Text{"{0}，{1}", "{0}, {1}"}(feasts[id].name, feasts[id].about), state(isClaimed, true)});
    return all;
}
Routine claimFestival(int id) {
    co_await ClaimReward(id);
    for (auto& festival : now().festivals)
        if (festival.id == id) festival.isClaimed = true;
}
Text nextFestival() {
    using namespace std::chrono;
    for (auto& feast : feasts.all()) {
        int year = 0, month = 0, day = 0;
        if (std::sscanf(feast.date.c_str(), "%d.%d.%d", &year, &month, &day) != 3) continue;
        sys_days date = std::chrono::year(year) / month / day;
        if (date.time_since_epoch().count() > ServerDay())
            return Text{"下次节日：{0}月{1}日{2}", "Next Festival: {0}/{1} {2}"}(month, day, feast.name);
    }
    return {};
}

// What was recharged, in yuan

bool Reaches(float paid, int yuan) { return std::lround(paid * 10) >= 10 * yuan; }         // it is sent as a fraction that is only nearly right
std::vector<Claim> todaysClaims() {
    std::vector<Claim> all;
    auto& [times, yuan, timesAnywhere, yuanAnywhere, claimed] = welfare().today;
    for (int id = 1; id <= lastOfToday; ++id)
        all.push_back({id, awards[id].about, state(std::ranges::count(claimed, id, &ClaimedAward::id), Reaches(yuan, awards[id].yuan))});
    return all;
}
Routine claimToday(int id) {
    co_await net().ask<ClaimToday>({id});
    Msg({"今天的积累充值活动奖励已领取成功，请查看邮件", "Claimed successfully. Please check your mail"});
    net().ask<RechargedToday>({}, Wait::quiet);
}

std::vector<Claim> claimsInAll() {
    std::vector<Claim> all;
    int next = NextAward(welfare().inAll.claimed);
    for (auto& [id, about, yuan] : awards.all())
        if (id > lastOfToday) all.push_back({id, about, state(id < next, Reaches(welfare().inAll.counts.yuan, yuan))});
    return all;
}
Routine claimInAll(int id) {
    auto all = claimsInAll();
    if (id != std::ranges::find(all, Claim::open, &Claim::state)->id) co_await Refuse({"请先领取上一级奖励", "Please claim the previous reward first"});
    co_await net().ask<ClaimInAll>({id});
    Msg({"总积累充值活动奖励已领取成功，请查看邮件", "Claimed successfully. Please check your mail"});
    net().ask<RechargedInAll>({}, Wait::quiet);
}

// Codes, and lost experience

void giftCode(ScreenElement& tab) {
    auto redeem = [](std::string code) -> Routine {
        if (length(code) != 10) co_await Refuse({"请输入10位正确的礼包码", "Please enter a valid 10-digit gift code"});
        auto got = co_await net().ask<GiftCode>({code});
        Msg(Text{"礼包码兑换成功，获得灵石{0}", "Successfully redeemed gift code and obtained {0} Spirit Stone"}(got.gained));
    };
    auto code = std::make_shared<Entry>();
    tab.Input({"礼包码", "Gift Code"}, *code);
    tab.Button({"兑换", "Exchange"}, [=] { return redeem(code->text); });
}

Text price(int payment) {
    return Money(payment ? Currency::spiritStones : Currency::immortalStones, LostYesterday(welfare().lost).Costs(payment));
}
Text lostWords() {
    auto& told = welfare().lost;
    auto lost = LostYesterday(told);
    if (!lost.most) return {"无可找回的经验", "No Exp to retrieve"};
    if (told.isFound) return Text{"今日已找回经验{0}", "Retrieved {0} Exp today"}(told.gained);
    if (!lost.all) return {"昨天活动已达到最大经验值，无可找回的经验", "Reached max daily exp yesterday, no exp to retrieve"};
    return Text{"昨日通过（驱魔、封妖、虚空恶魔、虚空之主、师门任务、副本、科举答题）获得的总经验：{0}\n", "Total exp gained yesterday from daily activities: {0}\n"}(told.gained) +
           Text{"可找回的经验：{0}\n", "Retrievable Exp: {0}\n"}(lost.all) +
           Text{"可找回的出战宠物经验：{0}\n", "Retrievable active pet Exp: {0}\n"}(lost.PetGains(0)) +
           Text{"可花费{0}找回{1}(100%)经验\n", "Spend {0} to retrieve {1}(100%) Exp\n"}(price(0), lost.Gains(0)) +
           Text{"可花费{0}找回{1}(75%)经验", "Spend {0} to retrieve {1}(75%) Exp"}(price(1), lost.Gains(1));
}
Routine findExp(int payment) {
    auto lost = LostYesterday(welfare().lost);
    co_await UseItemPasswordSure(Text{"找回{0}经验和{1}出战宠物经验需要花费{2}（找回时如没有出战宠物则不会获得宠物经验），确定要找回经验吗",
        "Retrieving {0} Exp and {1} active pet Exp requires {2} (Pet Exp will not be gained if no active pet). Are you sure?"}(lost.Gains(payment), lost.PetGains(payment), price(payment)));
    auto [exp, petExp] = co_await net().ask<FindExp>({u8(payment)});
    welfare().lost.isFound = true, welfare().lost.gained = exp;
    Text found = Text{"成功找回{0}经验和{1}出战宠物经验", "Successfully retrieved {0} Exp and {1} active pet Exp"}(exp, petExp);
    Msg(found);
    AddSystemChat(found);
}
void lostExp(ScreenElement& tab) {
    auto isAny = [] { return !welfare().lost.isFound && LostYesterday(welfare().lost).all > 0; };
    tab.Button({"仙石找回", "Immortal Stone Retrieve"}, [] { return findExp(0); }).Enabled(isAny);
    tab.Button({"灵石找回", "Spirit Stone Retrieve"}, [] { return findExp(1); }).Enabled(isAny);
}

Routine fetchInAll() {
    co_await net().ask<RechargedInAll>();
    co_await UseItemPasswordSure();
}

// All tabs, in the order in which one meets them

std::vector<Claim> nothing() { return {}; }

struct Tab {
    Text name;
    bool (*runs)() = [] { return true; };
    Routine (*ask)() = nullptr;                         // what must be known first
    std::vector<Words> lines = {};                      // what it is about
    void (*above)(ScreenElement& tab) = nullptr;        // and what one can do there
    std::vector<Claim> (*rewards)() = nothing;
    Routine (*claim)(int id) = nullptr;
    void (*below)(ScreenElement& tab) = nullptr;

    int FirstOpen() const {                             // −1: nothing waits there
        auto all = rewards();
        auto open = std::ranges::find(all, Claim::open, &Claim::state);
        return open == all.end() ? -1 : int(open - all.begin());
    }
    int Waiting() const { return runs() ? int(std::ranges::count(rewards(), Claim::open, &Claim::state)) : 0; }
};

Text luckyPrize() { return Text{"{0}，{1}", "{0}, {1}"}(thing(now().luckItem, now().luckItems), items[now().luckItem].about); }
Text luckyOnes() {
    std::string names;
    for (auto& name : now().luckyOnes) names += (names.empty() ? "" : "、") + name;
    return Text{"当前幸运之星：", "Current Lucky Star: "} + (names.empty() ? Text{"无", "None"} : Text(names));
}
Text doubled() {
    Text all;
    for (auto& [id, end] : now().doubled) all += (all.empty() ? Text() : Text("\n")) + doubles[id].about + Text("\n") + until(end);
    return all;
}
Text discount() {
    return home<States>().left(States::discounted) ? Text{"你已获得限时优惠状态", "You have obtained the limited time discount status"}
                                                   : Text{"你未获得限时优惠状态", "You have not obtained the limited time discount status"};
}

const std::vector<Tab> tabs = {
    {.name = {"幸运之星", "Lucky Star"}, .runs = [] { return now().luckyStar == 1; },
        .lines = {[] { return Text{"活动期间，每日充值满{0}仙石的玩家会自动参与当日的幸运之星抽奖活动，在当天晚上10点开奖，从当日所有充值满{0}仙石的玩家中随机抽取{1}名获得以下奖励",
                       "During the activity, players who recharge {0} Immortal Stone daily will automatically participate in the Lucky Star draw of the day. The draw takes place at 10 PM. {1} players will be randomly selected from all participants to receive the following rewards."}(now().luckStones, now().luckWinners); },
            luckyPrize, [] { return until(now().luckEnd); }, [] { return Text{"今日充值仙石：{0}", "Recharged today: {0}"}(now().luckToday); }, luckyOnes}},
    {.name = {"限时签到", "Limited Time Sign-in"}, .runs = [] { return now().signedDays != ActivityInfo::notNow; },
        .lines = {{"活动期间每天登录，在此签到就有奖励。", "During the activity period, log in and sign in on this page to receive rewards."}, [] { return until(now().signEnd); }},
        .rewards = signIns, .claim = signIn},
    {.name = {"活跃奖励", "Activity Rewards"}, .runs = Runs<activeDays>,
        .lines = {{"活动期间累计活跃度达到要求，可领取泡泡；累计充值也达到要求，可再领一份。",
                      "During the activity period, if the cumulative activity value meets the specified conditions, you can receive the Bubble item. Additionally, if the cumulative recharge amount meets the corresponding conditions, you can get another Bubble item."},
            [] { return until(now().activeEnd); }, [] { return Text{"累计活跃度:{0}", "Total Activity Value:{0}"}(now().activity); },
            [] { return Text{"累计充值仙石:{0}", "Total Recharged Immortal Stone:{0}"}(now().recharged); }},
        .rewards = activeClaims, .claim = claimActive},
    {.name = {"新服冲级", "New Server Rush"}, .runs = Runs<levelRace>, .ask = askStages<levelRace>, .lines = {about<levelRace>, untilStage<levelRace>}, .rewards = stageClaims<levelRace>, .claim = claimStage<levelRace>},
    {.name = {"限时抽奖", "Limited Time Draw"}, .runs = [] { return Runs<draw>() && first(draw).id; }, .lines = {about<draw>, [] { return until(now().drawEnd); }},
        .rewards = drawClaims, .claim = drawOne, .below = prizeList},
    {.name = {"限时单笔充值", "Limited-Time Single Recharge"}, .runs = Runs<singleRecharge>, .ask = askStages<singleRecharge>, .lines = {about<singleRecharge>, untilStage<singleRecharge>}, .below = singleStages},
    {.name = {"限时每日充值", "Limited-Time Daily Recharge"}, .runs = Runs<dailyRecharge>, .ask = askStages<dailyRecharge>,
        .lines = {about<dailyRecharge>, untilStage<dailyRecharge>, [] { return Text{"今日已累计充值：{0}", "Recharged today: {0}"}(welfare().stages[dailyRecharge].recharged); }},
        .rewards = stageClaims<dailyRecharge>, .claim = claimStage<dailyRecharge>},
    {.name = {"限时累计充值", "Limited-Time Total Recharge"}, .runs = Runs<totalRecharge>, .ask = askStages<totalRecharge>,
        .lines = {about<totalRecharge>, untilStage<totalRecharge>, [] { return Text{"当前已累计充值：{0}", "Total recharged: {0}"}(welfare().stages[totalRecharge].recharged); }},
        .rewards = stageClaims<totalRecharge>, .claim = claimStage<totalRecharge>},
    {.name = {"限时双倍", "Limited Double"}, .runs = [] { return !now().doubled.empty(); }, .lines = {doubled}},
    {.name = {"首充奖励", "First Recharge"}, .runs = Runs<firstRecharge>, .ask = askStages<firstRecharge>, .lines = {about<firstRecharge>}, .rewards = stageClaims<firstRecharge>, .claim = claimStage<firstRecharge>,
        .below = [](auto& tab) { tab.Button({"充值", "Recharge"}, [] { open("Recharge"); }); }},
    {.name = {"成长基金", "Growth Fund"}, .runs = [] { return now().fund < 2; },
        .lines = {{"60级及以下可花费1000仙石购买成长基金，每高一级多花费25仙石。40级起每升10级可领取灵石，到130级共可领取750000灵石，十倍返还。",
            "At level 60 and below, you can spend 1000 immortal stones to purchase a growth fund. For every level exceeded, an additional 25 immortal stones will be spent. After reaching level 40, you will receive a certain amount of spirit stones for every 10 levels gained. Upon reaching level 130, you will receive a total of 750000 spirit stones (a ten-fold rebate)."}},
        .above = [](auto& tab) { tab.Plain(fundState, buyTheFund); }, .rewards = fundClaims, .claim = claimFund},
    {.name = {"等级礼包", "Level Gift"}, .runs = [] { return home().ServerId >= 13; }, .rewards = levelClaims, .claim = claimLevel},
    {.name = {"节日礼包", "Festival Gift"}, .rewards = festivalClaims, .claim = claimFestival, .below = [](auto& tab) { tab.Plain(nextFestival); }},
    {.name = {"限时优惠", "Limited Discount"},
        .lines = {discount,
            {"每日签到有机会获得10小时限时优惠，期间充值可额外获得25%的灵石。充值超过2500元时按2500元返利，最多返利468750灵石。",
                "Daily sign-ins offer a chance to obtain a 10-hour limited-time discount. During this period, any recharge will come with an additional 25% bonus in Spirit Stones. If the recharge amount exceeds 2500 yuan, a 25% rebate will be applied based on 2500 yuan, with a maximum rebate of 468,750 Spirit Stones."},
            {"距离上次获得限时优惠越久，再次获得的机会越大。", "The longer it has been since the last time the limited-time discount was available, the higher the probability of obtaining the limited-time discount again."},
            {"每次充值活动期间，首次签到必定获得限时优惠。", "During each recharge activity, the first sign-in will definitely grant a limited-time discount."},
            {"无论有没有限时优惠，单笔充值达到4000元都返利468750灵石，且不影响限时优惠状态。",
                "Whether there is a limited-time discount or not, whenever a single recharge reaches 4,000 yuan, a rebate of 468,750 Spirit Stones will be granted, and the limited-time discount status will not be affected."}}},
    {.name = {"每日充值奖励", "Daily Recharge Reward"}, .ask = Fetch<RechargedToday>,
        .lines = {{"每日累计充值达到指定金额，额外奖励灵石。", "If the daily cumulative recharge reaches the specified amount, an additional Spirit Stone reward will be given."},
            {"每日累计充值金额在北京时间0点重置，奖励通过邮件发放。", "The daily cumulative recharge amount is reset at 0:00 Beijing time every day. Rewards are sent via email."}},
        .rewards = todaysClaims, .claim = claimToday,
        .below = [](auto& tab) { tab.Plain([] { return Text{"今日已累计充值{0}元", "Recharged {0} yuan today"}(welfare().today.yuan); }); }},
    {.name = {"累计充值奖励", "Total Recharge Reward"}, .ask = fetchInAll,
        .lines = {{"累计充值达到指定金额可领取奖励，奖励通过邮件发放。", "If the total cumulative recharge reaches the specified amount, an additional reward will be given via mail after received."},
            [] { return Text{"已累计充值{0}元", "Accumulated recharge {0} yuan"}(welfare().inAll.counts.yuan); }},
        .rewards = claimsInAll, .claim = claimInAll},
    {.name = {"礼包码兑换", "Gift Code Exchange"},
        .lines = {{"参加官方举办的活动可获得礼包码，凭礼包码兑换礼包。每个礼包码只能使用一次，请不要告诉别人。",
            "By participating in officially organized activities, you can obtain gift code. Use the gift code to exchange for gifts. Each gift code can only be used once. Please do not share the gift code with others."}},
        .below = giftCode},
    {.name = {"找回经验", "Retrieve Exp"}, .ask = Fetch<LostExp>, .lines = {lostWords}, .below = lostExp},
};

// Inside, one begins where there is something to take, and so does the screen.
class FuliLayer : public GameBase {
public:
    FuliLayer() {
        finishSound = "Sound/UI/Award";
        for (auto& tab : tabs) add(tab);
        auto waits = std::ranges::find_if(tabs, &Tab::Waiting);
        if (waits != tabs.end()) elements.current = int(waits - tabs.begin());
    }

private:
    void add(const Tab& tab) {
        auto name = [&tab] {
            int waiting = tab.Waiting();
            return waiting ? tab.name + Text{"，{0}份可领", ", {0} to claim"}(waiting) : tab.name;
        };
        auto& element = elements.Plain(name).When(tab.runs);
        for (auto& line : tab.lines) element.Plain(line).When([&line] { return !line().empty(); });
        if (tab.above) tab.above(element);
        int before = int(element.children.size());
        if (tab.claim) AddClaims(element, tab.rewards, tab.claim);
        if (tab.below) tab.below(element);
        element.Before([=, &tab, &element] { return enter(tab, element, before); });
    }
    static Routine enter(const Tab& tab, ScreenElement& element, int before) {
        if (tab.ask) co_await tab.ask();
        element.current = tab.FirstOpen() < 0 ? 0 : before + tab.FirstOpen();
    }
};

RoutineFor<std::unique_ptr<FuliLayer>> openWelfare() {
    co_await net().ask<ActivityInfo>();
    co_return std::make_unique<FuliLayer>();
}

void told(const ActivityInfo::Reply& info) {
    now() = info;
    for (auto activity : {levelRace, firstRecharge, dailyRecharge, totalRecharge})
        if (info.Runs(activity)) refresh(activity);
}

Routine tellWhatWaits() {
    auto isThere = whoPlays();
    co_await net().ask<ActivityInfo>({}, Wait::quiet);
    co_await wait(1);                                   // the stages come meanwhile
    if (!isThere()) co_return;
    int all = 0;
    for (auto& tab : tabs) all += tab.Waiting();
    if (all) Mention(Text{"{0}份福利可领", "{0} welfare reward{s} to claim"}(all), Urgency::atEntry);
}
}

std::vector<SignInPrize> TimedPrizes() {
    std::vector<SignInPrize> timed;
    std::ranges::copy_if(signInPrizes.all(), std::back_inserter(timed), [](auto& prize) { return prize.kind == SignInPrize::atAnEvent; });
    return timed;
}

int NextAward(std::vector<ClaimedAward> claimed) {
    std::ranges::stable_sort(claimed, {}, &ClaimedAward::mail);
    int next = lastOfToday + 1;
    for (auto& award : claimed)
        if (award.id <= next) next = award.id + 1;
    return next;
}

Recoverable LostYesterday(const LostExp::Reply& told) {
    static Table<Growth> day{"PlayerLv", {"PlayerLv", "DailyExp"}};
    i64 most = day[told.level].exp;
    return {std::max<i64>(0, most - told.gained), most};
}

void welfareScreen(Feature& f) {
    f.screen("Fuli", openWelfare);
    f.on<ActivityInfo>(told);
    f.on<RechargedToday>([](auto& told) { welfare().today = told; });
    f.on<RechargedInAll>([](auto& told) { welfare().inAll = told; });
    f.on<LostExp>([](auto& told) { welfare().lost = told; });
    f.on<GiftCode>([](auto& now, const ReplyFrame& frame) {
        home<Purse>().Lingshi = now.spiritStones;
        if (!frame.serial) Report().gain({"灵石{0}", "{0} Spirit Stone{s}"}, now.gained).tell();         // it wasn't for a code
    });
    f.atEntry([] { game().routines.start(tellWhatWaits()); });
}
