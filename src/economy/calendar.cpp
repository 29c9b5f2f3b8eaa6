// The practice world's calendar: which activities run for a role, and what it has had of them.
#include "core/date.hpp"
#include "economy/presents.hpp"
#include "practice/fellows.hpp"
#include "practice/practice.hpp"

namespace {
struct Season { int activity, from, days, every; };     // from the role's nth day on for so many; 0: only once
const Season calendar[] = {
    {levelRace, 1, 60, 0}, {firstRecharge, 1, 10'000, 0}, {firstWeek, 1, 7, 0}, {timedSignIn, 1, 14, 28}, {draw, 1, 7, 28},
    {activeDays, 8, 7, 28}, {luckyStar, 15, 7, 28}, {singleRecharge, 15, 7, 28}, {dailyRecharge, 22, 7, 28}, {totalRecharge, 1, 28, 28},
};
}

std::chrono::sys_seconds Span::end() const { return std::chrono::sys_days(std::chrono::days(until)) - std::chrono::hours(8); }

std::optional<Span> Running(const Role& role, int activity) {
    auto season = std::ranges::find(calendar, activity, &Season::activity);
    if (season == std::end(calendar)) return {};
    int day = DaysOpen(role) - season->from;
    if (day >= 0 && season->every) day %= season->every;
    if (day < 0 || day >= season->days) return {};
    return Span{ServerDay() - day, ServerDay() - day + season->days};
}
Span StillRunning(const Role& role, int activity) {
    if (auto now = Running(role, activity)) return *now;
    throw Refusal{{"活动已经结束", "This event is over"}};
}

bool Presents::Has(int reward, const Span& span) const {
    auto found = claimed.find(reward);
    return found != claimed.end() && found->second >= span.since;
}
void Presents::Claim(int reward, const Text& lacks, const Span& span) {
    if (Has(reward, span)) throw Refusal{{"已经领取", "Already claimed"}};
    if (!lacks.empty()) throw Refusal{lacks};
    claimed[reward] = ServerDay();
}
