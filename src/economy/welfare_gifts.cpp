// What the welfare screen always has: gifts for levels, festivals and what was recharged, codes, and lost experience.
#include "common/gate.hpp"
#include "common/hours.hpp"
#include "common/reward.hpp"
#include "core/conductor.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "economy/welfare_tabs.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "world/states.hpp"

namespace {
// As the server told them last
ActivityInfo::Reply& now() { return home<ActivityInfo::Reply>(); }
RechargedToday::Reply& today() { return home<RechargedToday::Reply>(); }
RechargedInAll::Reply& inAll() { return home<RechargedInAll::Reply>(); }
LostExp::Reply& yesterday() { return home<LostExp::Reply>(); }
struct ToldOn { int day = 0; };                         // which yesterday that is

// The fund and the gifts for levels

std::vector<Reward> fundClaims() {
    std::vector<Reward> all;
    for (int i = 0; i < tenths; ++i)
        all.push_back({firstOfFund + i, Text{"角色达到{0}级可领取{1}灵石", "At level {0}, {1} Spirit Stones"}(FundLevel(i), FundPays(i)),
            StateOf(now().fundClaimed >> i & 1, now().fund == 1 && home().RoleLv >= FundLevel(i))});
    return all;
}
Routine claimFund(int id) {
    co_await ClaimReward(id);
    now().fundClaimed |= 1 << (id - firstOfFund);
}
int costs(int level) { return FundPrice(level, IsPracticeWorld()); }
Text fundTerms() {
    int first = costs(60);
    return Text{"60级及以下可花费{0}仙石购买成长基金，每高一级多花费{1}仙石。40级起每升10级可领取灵石，到130级共可领取750000灵石，{2}返还。",
        "Up to level 60 the fund costs {0} Immortal Stones, and {1} more for each level above. From level 40 on it pays Spirit Stones every 10 levels, 750000 in all by level 130: {2} its price."}(
        first, costs(61) - first, IsPracticeWorld() ? Text{"五倍", "five times"} : Text{"十倍", "ten times"});
}
Text fundState() {
    if (now().fund == 1) return {"您已购买成长基金", "You have the growth fund"};
    return Text{"您还未购买成长基金，您可以花费{0}仙石购买，点击购买", "Buy the growth fund for {0} Immortal Stones"}(costs(home().RoleLv));
}
Routine pay(int price) {                                // also if the screen closes meanwhile
    auto paid = Paying(Currency::immortalStones, price);
    co_await ClaimReward(buyFund, {"购买成功", "Bought"});
    paid();
    now().fund = 1;
}
Routine buyTheFund() {
    if (now().fund == 1) co_return PlayTextSound(fundState());
    int price = costs(home().RoleLv);
    co_await UseItemPasswordSure(Text{"你确定要花费{0}仙石购买成长基金吗？", "Buy the growth fund for {0} Immortal Stones?"}(price));
    game().routines.start(pay(price));
}

std::vector<Reward> levelClaims() {
    std::vector<Reward> all;
    for (int i = 0; i < tenths; ++i) {
        auto& [item, count, coins] = levelGifts[i];
        all.push_back({firstLevelGift + i, Text{"等级达到{0}级，可获得{1}和{2}仙币", "At level {0}, you get {1} and {2} Immortal Coins"}(GiftLevel(i), Pieces(item, count), coins),
            StateOf(now().levelsClaimed >> i & 1, home().RoleLv >= GiftLevel(i))});
    }
    return all;
}
Routine claimLevel(int id) {
    co_await ClaimReward(id);
    now().levelsClaimed |= 1 << (id - firstLevelGift);
}

// Festivals

Routine claimFestival(int id) {
    co_await ClaimReward(id);
    for (auto& festival : now().festivals)
        if (festival.id == id) festival.isClaimed = true;
}
Text nextFestival() {
    auto next = std::ranges::find_if(feasts.all(), [](auto& feast) { return feast.Day() > ServerDay(); });
    if (next == feasts.all().end()) return {};
    auto noon = std::chrono::sys_days(std::chrono::days(next->Day())) + std::chrono::hours(12);
    return Text{"下次节日：{0}{1}", "Next festival: {1}, {0}"}(SaidDay(noon), next->name);
}
void festivals(ScreenElement& tab) {
    for (size_t i = 0; i < 2; ++i) {
        auto now = [i] { return i < ::now().festivals.size() ? ::now().festivals[i] : ActivityInfo::Festival(); };
        auto isThere = [now] { return feasts.has(now().id); };
        tab.Plain([now] { return feasts[now().id].name; }).When(isThere);
        tab.Plain([now] { return feasts[now().id].about; }).When(isThere);
        tab.Plain([now] { return now().isClaimed ? Text{"已领取", "Claimed"} : Text{"领取奖励", "Claim the reward"}; }, [now] { return claimFestival(now().id); })
            .Enabled([now] { return !now().isClaimed; })
            .When(isThere);
    }
    tab.Plain(nextFestival);
}

// What was recharged, in yuan

bool Reaches(float paid, int yuan) { return std::lround(paid * 10) >= 10 * yuan; }         // it is sent as a fraction that is only nearly right
std::vector<Reward> todaysClaims() {
    std::vector<Reward> all;
    auto& [times, yuan, timesAnywhere, yuanAnywhere, claimed] = today();
    for (int id = 1; id <= lastOfToday; ++id)
        all.push_back({id, awards[id].about, StateOf(std::ranges::count(claimed, id, &ClaimedAward::id), Reaches(yuan, awards[id].yuan))});
    return all;
}
Routine claimToday(int id) {
    co_await net().ask<ClaimToday>({id});
    Msg({"今天的积累充值活动奖励已领取成功，请查看邮件", "Claimed. It comes by mail"});
    net().ask<RechargedToday>({}, Wait::quiet);
}

std::vector<Reward> claimsInAll() {
    std::vector<Reward> all;
    int next = NextAward(inAll().claimed);
    for (auto& [id, about, yuan] : awards.all())
        if (id > lastOfToday) all.push_back({id, about, StateOf(id < next, Reaches(inAll().counts.yuan, yuan))});
    return all;
}
Routine askInAll() {
    co_await net().ask<RechargedInAll>();
    co_await UseItemPasswordSure();
}
Routine claimInAll(int id) {
    auto all = claimsInAll();
    if (id != std::ranges::find(all, Reward::open, &Reward::state)->id) co_await Refuse({"请先领取上一级奖励", "Claim the reward before it first"});
    co_await net().ask<ClaimInAll>({id});
    Msg({"总积累充值活动奖励已领取成功，请查看邮件", "Claimed. It comes by mail"});
    net().ask<RechargedInAll>({}, Wait::quiet);
}

// Codes, and lost experience

void giftCode(ScreenElement& tab) {
    auto redeem = [](std::string code) -> Routine {
        if (length(code) != 10) co_await Refuse({"请输入10位正确的礼包码", "A gift code has 10 characters"});
        auto got = co_await net().ask<GiftCode>({code});
        Msg(Text{"礼包码兑换成功，获得灵石{0}", "The code brings you {0} Spirit Stone{s}"}(got.gained), {.isGain = true});
    };
    auto code = std::make_shared<Entry>();
    code->ended = [] { screens().Top()->Operate(FingerRight); };
    tab.Input({"礼包码", "Gift Code"}, *code);
    tab.Button({"兑换", "Exchange"}, [=] { return redeem(code->text); });
}

Text price(int payment) {
    return Money(payment ? Currency::spiritStones : Currency::immortalStones, LostYesterday(yesterday()).Costs(payment));
}
Text lostWords() {
    auto& told = yesterday();
    auto lost = LostYesterday(told);
    if (!lost.most) return {"无可找回的经验", "There is no experience to get back"};
    if (told.isFound) return Text{"今日已找回经验{0}", "You got back {0} experience today"}(told.gained);
    if (!lost.all) return {"昨天活动已达到最大经验值，无可找回的经验", "Yesterday was a full day: there is nothing to get back"};
    return Text{"昨日通过（驱魔、封妖、虚空恶魔、虚空之主、师门任务、副本、科举答题）获得的总经验：{0}\n", "Yesterday's quests and dungeons brought {0} experience\n"}(told.gained) +
           Text{"可找回的经验：{0}\n", "You can get back {0} experience\n"}(lost.all) +
           Text{"可找回的出战宠物经验：{0}\n", "and {0} for the pet that fights for you\n"}(lost.PetGains(0)) +
           Text{"可花费{0}找回{1}(100%)经验\n", "All of it, {1} experience, costs {0}\n"}(price(0), lost.Gains(0)) +
           Text{"可花费{0}找回{1}(75%)经验", "Three quarters, {1} experience, cost {0}"}(price(1), lost.Gains(1));
}
bool isAnyLost() { return !yesterday().isFound && LostYesterday(yesterday()).all > 0; }
Routine findExp(int payment) {
    if (home<ToldOn>().day != ServerDay()) {            // midnight has passed: there is something else to get back, or nothing
        co_await net().ask<LostExp>();
        if (!isAnyLost()) co_return PlayTextSound(lostWords());
    }
    auto lost = LostYesterday(yesterday());
    co_await UseItemPasswordSure(Text{"找回{0}经验和{1}出战宠物经验需要花费{2}（找回时如没有出战宠物则不会获得宠物经验），确定要找回经验吗",
        "Get back {0} experience, and {1} for the pet that fights for you, for {2}?"}(lost.Gains(payment), lost.PetGains(payment), price(payment)));
    auto paid = Paying(payment ? Currency::spiritStones : Currency::immortalStones, lost.Costs(payment));
    auto [exp, petExp] = co_await net().ask<FindExp>({u8(payment)}, [paid](auto& found) {
        paid();
        return found;
    });
    yesterday().isFound = true;
    yesterday().gained = exp;
    Text found = Text{"成功找回{0}经验和{1}出战宠物经验", "You got back {0} experience, and {1} for your fighting pet"}(exp, petExp);
    Msg(found);
    AddSystemChat(found);
}
void lostExp(ScreenElement& tab) {
    tab.Button({"仙石找回", "Pay with Immortal Stones"}, [] { return findExp(0); }).Enabled(isAnyLost);
    tab.Button({"灵石找回", "Pay with Spirit Stones"}, [] { return findExp(1); }).Enabled(isAnyLost);
}

const Text claimable{"可领取", "Claim"};
Text discount() {
    return home<States>().left(States::discounted) ? Text{"你已获得限时优惠状态", "You have the limited discount"}
                                                   : Text{"你未获得限时优惠状态", "You have no discount now"};
}
}

const std::vector<WelfareTab> giftTabs = {
    {.name = {"成长基金", "Growth Fund"}, .runs = [] { return now().fund < 2; },
        .lines = {fundTerms}, .above = [](auto& tab) { tab.Plain(fundState, buyTheFund); }, .rewards = fundClaims, .claim = claimFund, .open = claimable, .saysStateFirst = true},
    {.name = {"等级礼包", "Level Gift"}, .runs = [] { return home().ServerId >= 13; }, .rewards = levelClaims, .claim = claimLevel, .open = claimable, .saysStateFirst = true},         // the first servers have none
    {.name = {"节日礼包", "Festival Gift"}, .above = festivals},
    {.name = {"限时优惠", "Limited Discount"},
        .lines = {discount,
            {"每日签到有机会获得10小时限时优惠，期间充值可额外获得25%的灵石。充值超过2500元时按2500元返利，最多返利468750灵石。",
                "A daily check-in sometimes brings a discount for 10 hours: each recharge then pays 25% more in Spirit Stones, up to 2500 yuan, which is 468750 Spirit Stones."},
            {"距离上次获得限时优惠越久，再次获得的机会越大。", "The longer ago the last discount, the likelier the next."},
            {"每次充值活动期间，首次签到必定获得限时优惠。", "The first check-in of each recharge event always brings the discount."},
            {"无论有没有限时优惠，单笔充值达到4000元都返利468750灵石，且不影响限时优惠状态。",
                "Whoever recharges 4000 yuan at once gets the 468750 Spirit Stones with or without a discount, and keeps it."}}},
    {.name = {"每日充值奖励", "Daily Recharge Reward"}, .ask = Fetch<RechargedToday>,
        .lines = {{"每日累计充值达到指定金额，额外奖励灵石。", "Enough in one day brings Spirit Stones on top."},
            [] { return Text{"每日累计充值金额在{0}重置，奖励通过邮件发放。", "What you recharge in a day counts until {0}. Rewards come by mail."}(MidnightThere()); }},
        .rewards = todaysClaims, .claim = claimToday, .open = {"可以领取", "Claim"},
        .below = [](auto& tab) { tab.Plain([] { return Text{"今日已累计充值{0}元", "Recharged {0} yuan today"}(today().yuan); }); }},
    {.name = {"累计充值奖励", "Total Recharge Reward"}, .ask = askInAll,
        .lines = {{"累计充值达到指定金额可领取奖励，奖励通过邮件发放。", "Once your recharges add up to this, the reward comes by mail."},
            [] { return Text{"已累计充值{0}元", "{0} yuan recharged in all"}(inAll().counts.yuan); }},
        .rewards = claimsInAll, .claim = claimInAll, .open = claimable},
    {.name = {"礼包码兑换", "Gift Code Exchange"},
        .lines = {{"参加官方举办的活动可获得礼包码，凭礼包码兑换礼包。每个礼包码只能使用一次，请不要告诉别人。",
            "Official events hand out gift codes. Each works once, so keep it to yourself."}},
        .below = giftCode},
    {.name = {"找回经验", "Get Back Experience"}, .ask = Fetch<LostExp>, .lines = {lostWords}, .below = lostExp},
};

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

void welfareGifts(Feature& f) {
    f.on<RechargedToday>([](auto& told) { today() = told; });
    f.on<RechargedInAll>([](auto& told) { inAll() = told; });
    f.on<LostExp>([](auto& told) { yesterday() = told, home<ToldOn>().day = ServerDay(); });
    f.on<GiftCode>([](auto& now, const ReplyFrame& frame) {
        home<Purse>().Lingshi = now.spiritStones;
        if (!frame.serial) Report().money(Currency::spiritStones, now.gained).tell();         // it wasn't for a code
    });
}
