#include "practice/limits.hpp"

#include "core/date.hpp"

namespace {
Limits::Count& counted(std::map<std::string, Limits::Count>& counts, const std::string& what, int since, int length) {
    auto& count = counts[what];
    if (count.since != since) count = {since, 0, count.since == since - length ? count.times : 0};
    return count;
}
}

int& DailySums::Today() { return days[ServerDay()]; }
int DailySums::Since(int day) const {
    int all = 0;
    for (auto it = days.lower_bound(day); it != days.end(); ++it) all += it->second;
    return all;
}

int& Limits::today(const std::string& what) { return counted(days, what, ServerDay(), 1).times; }
int Limits::yesterday(const std::string& what) { return counted(days, what, ServerDay(), 1).before; }
int& Limits::thisWeek(const std::string& what) { return counted(weeks, what, ServerMonday(), 7).times; }
