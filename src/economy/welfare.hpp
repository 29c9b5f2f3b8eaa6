#pragma once
#include "common/sign_in_prizes.hpp"
#include "net/message.hpp"

#include <map>

// What the game gives away: which activities run, what they pay, and what of that has been claimed. Both sides know these messages.
enum Giveaway : u8 { singleRecharge, firstRecharge, totalRecharge, levelRace, draw, dailyRecharge, activeDays };

struct ActivityInfo {
    static constexpr int id = 1832;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Running { u8 id; };
    struct Doubled { u8 id; Ticks end; };
    struct Festival { u8 id; bool isClaimed; };
    static constexpr u8 notNow = 255;                   // in place of the days signed in
    struct Reply {
        Rows<Running, u8> running;
        Rows<Doubled, u8> doubled;
        Rows<Festival, u8> festivals;
        std::chrono::sys_seconds drawEnd;
        i16 draws;                                      // left today
        u8 active;                                      // 0: being active isn't rewarded now
        i32 activity, recharged, claimed, claimedAgain; // since it is; the last two a bit for each reward
        Ticks activeEnd;
        u8 signedDays = notNow;
        Ticks signEnd;
        u8 luckyStar;                                   // 1: every day some who have recharged are drawn
        Ticks luckEnd;
        u16 luckStones;                                 // how many one has to recharge for that
        u8 luckWinners;
        u16 luckItem;
        u8 luckItems;
        u32 luckToday;                                  // recharged so far
        Run<std::string, u8> luckyOnes;
        u8 fund = 2;                                    // 0 for sale, 1 bought, 2 not offered
        u16 fundClaimed, levelsClaimed;

        void wire(auto& io) {
            io(running, doubled, festivals);
            if (Runs(draw)) io(drawEnd, draws);
            io(active);
            if (active) io(activity, recharged, claimed, claimedAgain, activeEnd);
            io(signedDays);
            if (signedDays != notNow) io(signEnd);
            io(luckyStar);
            if (luckyStar == 1) io(luckEnd, luckStones, luckWinners, luckItem, luckItems, luckToday, luckyOnes);
            io(fund);
            if (fund == 1) io(fundClaimed);
            io(levelsClaimed);
        }
        bool Runs(Giveaway activity) const {
            return std::ranges::count(running, activity, &Running::id) || (activity == activeDays && active == activeDays);
        }
    };
};

struct ActivityStages {                                 // of those with rewards in stages
    static constexpr int id = 1814;
    struct Request { u8 activity; };
    struct Stage { i16 id; u8 state; };                 // 2: claimed; of the first recharge 1: can be
    struct Reply {
        Ticks end;
        u32 recharged;
        i32 times;
        Rows<Stage, u8> stages;
    };
};

struct TimedSignIn {
    static constexpr int id = 3203;
    struct Request {};
    struct Reply {};
};
struct ClaimActive {                                    // activity is rewarded once, and once more to those who have recharged
    static constexpr int id = 5006;
    struct Request { u8 reward; };
    struct Reply { i32 claimed, claimedAgain; };
};
constexpr struct { int activity, stones, bubbles; } activeRewards[] = {{150, 500, 10}, {300, 1000, 20}, {450, 1500, 30}, {600, 2000, 40}, {750, 2500, 50}, {900, 3000, 60}};

struct GiftCode {
    static constexpr int id = 1833;
    struct Request { std::string code; };
    struct Reply { i32 gained, spiritStones; };
};

struct LostExp {                                        // what yesterday could still have brought
    static constexpr int id = 1834;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { u16 level; i32 gained; bool isFound; };         // once it is, gained is what was found
};
struct FindExp {
    static constexpr int id = 1835;
    struct Request { u8 payment; };                     // 0 immortal stones for all of it, 1 spirit stones for three quarters
    struct Reply { i32 exp, petExp; };
};
struct Recoverable {
    i64 all = 0, most = 0;                              // experience, of what a day can bring
    i64 Gains(int payment) const { return payment ? all * 3 / 4 : all; }
    i64 PetGains(int payment) const { return all * (payment ? 33 : 44) / 80; }
    i64 Costs(int payment) const { return most ? all * (payment ? 3750 : 50) / most : 0; }
};
Recoverable LostYesterday(const LostExp::Reply& told);

struct ClaimedAward { i32 role, id, mail; std::chrono::sys_seconds when; };
struct RechargedToday {
    static constexpr int id = 1810;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { i32 times; float yuan; i32 timesAnywhere; float yuanAnywhere; Rows<ClaimedAward> claimed; };
};
int NextAward(std::vector<ClaimedAward> claimed);        // of those for all that was recharged, which are claimed in order
struct ClaimToday {
    static constexpr int id = 1811;
    struct Request { i32 award; static constexpr Keys keys{"ActivityId"}; };
    struct Reply {};
};
struct RechargedInAll {
    static constexpr int id = 1812;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Sum { i32 times; float yuan; };
    struct Reply { Sum role, server, earlier, account, movedHere, counts; Rows<ClaimedAward> claimed; };
};
struct ClaimInAll {
    static constexpr int id = 1813;
    struct Request { i32 award; static constexpr Keys keys{"ActivityId"}; };
    struct Reply {};
};

// What activities say and need
struct Stage { int id, school, activity; Text about, reward, rewardElsewhere; int recharge, level; };
inline Table<Stage> stages{"LimitTimeActivity.bytes"};
struct Award { int id; Text about; int yuan; };         // 1 to 3 for what is recharged in a day, the others for all of it
inline Table<Award> awards{"RechargeActivity", {"ID", "Describe", "RechargeMin"}};
constexpr int lastOfToday = 3;
std::vector<SignInPrize> TimedPrizes();
struct Feast {
    int id;
    Text name, about;
    std::string date;                                   // "2030.3.1"

    int Day() const {                                   // the server's; 0: none of its own
        int year = 0, month = 0, day = 0;
        bool isDate = std::sscanf(date.c_str(), "%d.%d.%d", &year, &month, &day) == 3;
        return isDate ? std::chrono::sys_days(std::chrono::year(year) / month / day).time_since_epoch().count() : 0;
    }
};
inline Table<Feast> feasts{"Festival", {"ID", "Name", "Des", "Date"}};

// By which numbers rewards are claimed, beside those of the table
constexpr int buyFund = 300, firstOfFund = 301, firstLevelGift = 311, tenths = 10;
constexpr int FundPrice(int level, bool inPractice) {    // twice as much where stones cost no money
    return (level > 60 ? 25 * level - 500 : 1000) * (inPractice ? 2 : 1);
}
constexpr int FundLevel(int reward) { return 40 + 10 * reward; }
constexpr int FundPays(int reward) { return 30'000 + 10'000 * reward; }
struct LevelGift { int item, count, coins; };
constexpr LevelGift levelGifts[tenths] = {{10121, 5, 200'000}, {20104, 8, 400'000}, {13227, 4, 600'000}, {10121, 8, 800'000}, {13209, 8, 800'000},
    {20113, 18, 1'200'000}, {13236, 40, 1'400'000}, {10101, 10, 1'600'000}, {13201, 15, 1'800'000}, {12304, 5, 2'000'000}};
constexpr int GiftLevel(int reward) { return 35 + 10 * reward; }

constexpr int coinItem = 22, spiritStoneItem = 23;
struct Prize { int item, count; };                      // of the draw
// clang-format off
inline constexpr auto prizes = std::to_array<Prize>({
    {coinItem, 40'000}, {coinItem, 80'000}, {spiritStoneItem, 500}, {spiritStoneItem, 1'000}, {12237, 1}, {10101, 1}, {10111, 1}, {10121, 1},
    {12235, 1}, {12236, 1}, {12240, 1}, {12301, 1}, {12302, 1}, {12303, 1}, {12304, 1}, {12201, 3},
    {12001, 3}, {10002, 1}, {10003, 1}, {10004, 1}, {10005, 1}, {10006, 1}, {10007, 1}, {10008, 1},
    {10009, 1}, {10010, 1}, {10011, 1}, {10012, 1}, {10013, 1}, {10014, 1}, {12223, 1}, {13389, 1}});
// clang-format on
