// Who signs in each day is paid for it: for the days of this month, and for a run of days.
#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/reward.hpp"
#include "common/role_level.hpp"
#include "common/sign_in_prizes.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "economy/membership.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "growth/skills.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "quests/schedule.hpp"

#include <bit>

namespace {
struct Signed { i32 days; u8 run; };                    // days: a bit for each of this month
struct SignInDays {
    static constexpr int id = 3201;
    struct Request {};
    using Reply = Signed;
};
struct SignIn {
    static constexpr int id = 3202;
    struct Request {};
    struct Things { std::string uuid; i32 free, limited; };
    struct Reply {
        i32 days;
        u8 run;
        Run<Things> things;
        i32 coins, spiritStones, exp, petExp;
        i16 activity;
        i32 merit, training, trainingExp;
    };
};

Table<Named> trainings{"Research", {"ID", "ResearchName"}};

struct SignedIn { int days = 0, run = 0; };             // how often the player did, this month and without a gap

void know(i32 days, u8 run) { home<SignedIn>() = {std::popcount(u32(days)), run & 127}; }          // its highest bit is no day

void signedIn(const SignIn::Reply& got) {
    know(got.days, got.run);
    home<Today>().active += got.activity, home<Today>().rewards |= Today::signedIn;
    Text all;
    auto gain = [&](const Text& what, i64 count, const Text& name = {}) {
        if (count > 0) all += (all.empty() ? Text{"签到成功！你获得了", "Checked in! You got "} : Text{",", ", "}) + what(count, name);
    };
    gain({"仙币{0}", "{0} Immortal Coin{s}"}, got.coins);
    gain({"灵石{0}", "{0} Spirit Stone{s}"}, got.spiritStones);
    gain({"经验{0}", "{0} experience"}, got.exp);
    gain({"宠物经验{0}", "{0} experience for your pet"}, got.petExp);
    gain({"活跃度{0}", "{0} activity"}, got.activity);
    gain({"功德值{0}", "{0} merit"}, got.merit);
    gain({"{1}经验{0}", "{0} {1} experience"}, StoreTraining(got.training, got.trainingExp), trainings[got.training].name);
    for (auto& [uuid, free, limited] : got.things) {
        auto* stack = home<Bag>().FindItemByUUID(uuid);
        i64 before = stack ? stack->all() : 0;
        home<Bag>().SetBagItemNum({{uuid, wholeNumber(uuid).value_or(0), free, limited}});
        if ((stack = home<Bag>().FindItemByUUID(uuid))) gain({"{1}{0}个", "{0} {1}{s}"}, stack->all() - before, stack->name());
    }
    (all.empty() ? Report().done({"签到成功", "Checked in"}) : Report().won(all)).tell();
}

void signIn() {
    net().ask<SignIn>({}, [book = Booking()](auto& got) {
        book(Currency::coins, got.coins);
        book(Currency::spiritStones, got.spiritStones);
        book(Currency::experience, got.exp);
    });
}

void signInScreen(ScreenElement& elements) {
    elements.Button({"签到", "Check in"}, signIn);
    auto& month = elements.Plain([] { return Text{"累计签到奖励，本月已累计签到{0}天，每月1日重置", "{0} day{s} of this month, starts again on the 1st"}(home<SignedIn>().days); });
    auto& run = elements.Plain([] { return Text{"连续签到奖励，已连续签到{0}天，连续签到第8天或者签到中断后重置", "{0} day{s} in a row, starts again after 7 days or a gap"}(home<SignedIn>().run); });
    for (auto& prize : signInPrizes.all()) {
        if (prize.kind == SignInPrize::atAnEvent) continue;                    // the others belong to events
        Text what = Text{"{1}个{0}", "{1} {0}{s}"}(items[prize.item()].name, prize.count());
        if (prize.kind == SignInPrize::inARun) run.Plain(Text{"连续签到{0}天奖励{1}", "{0} day{s} in a row: {1}"}(prize.days, what));
        else month.Plain(Text{"累计签到{0}天奖励{1}", "{0} day{s} of a month: {1}"}(prize.days, what));
    }
}
RoutineFor<std::unique_ptr<GameBase>> openSignIn() {
    co_await net().ask<SignInDays>();
    co_return std::make_unique<ElementsLayer>(signInScreen);
}

// The practice world

struct Attendance {
    i32 days = 0;
    int month = 0, run = 0, last = 0;                   // last: the day

    void Turn() {                                       // the page of the calendar
        using namespace std::chrono;
        year_month_day today{floor<std::chrono::days>(ServerNow())};
        if (std::exchange(month, int(unsigned(today.month()))) != month) days = 0;
        if (last < ServerDay() - 1 || (run == 7 && last < ServerDay())) run = 0;
    }
};

Signed asked(const SignInDays::Request&, Role& role) {
    auto& own = role.get<Attendance>();
    own.Turn();
    return {own.days, u8(own.run)};
}

SignIn::Reply sign(const SignIn::Request&, Role& role) {
    auto& own = role.get<Attendance>();
    own.Turn();
    if (own.last == ServerDay()) throw Refusal{{"今天已经签到过了", "You have checked in today"}};
    own.last = ServerDay();
    own.days |= 1 << (unsigned(std::chrono::year_month_day{std::chrono::floor<std::chrono::days>(ServerNow())}.day()) - 1);
    ++own.run;

    constexpr int activity = 10;
    int exp = 5 * role.level, coins = 100 * role.level, spiritStones = 50 + StonesForMembers(role);
    SignIn::Reply got{.days = own.days, .run = u8(own.run), .things = {}, .coins = coins, .spiritStones = spiritStones, .exp = exp, .petExp = 0, .activity = activity, .merit = 0, .training = 0, .trainingExp = 0};
    for (auto& prize : signInPrizes.all())
        if (prize.kind != SignInPrize::atAnEvent && prize.days == (prize.kind == SignInPrize::inARun ? own.run : std::popcount(u32(own.days)))) {
            auto stack = role.get<Bag>().Give(prize.item(), prize.count(), true);
            got.things.push_back({stack.ItemUUID, stack.ItemNum, stack.ItemLimitNum});
        }
    Gain(role, Currency::coins, coins);
    Gain(role, Currency::spiritStones, spiritStones);
    ActivityToday(role) += activity;
    HasSignedInToday(role);
    Gain(role, Currency::experience, exp);
    return got;
}
}

bool HasSignedIn(const Role& role) { return role.get<Attendance>().last == ServerDay(); }

void signIn(Feature& f) {
    f.screen("DailySign", openSignIn);
    f.on<SignInDays>([](auto& now) { know(now.days, now.run); });
    f.on<SignIn>(signedIn);
    f.practice<SignInDays>(asked);
    f.practice<SignIn>(sign);
}
