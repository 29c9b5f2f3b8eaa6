#include "practice/limits.hpp"

#include "core/date.hpp"

namespace {
int& counted(std::map<std::string, Limits::Count>& counts, const std::string& what, int since) {
    auto& count = counts[what];
    if (count.since != since) count = {since};
    return count.times;
}
}

int& Limits::today(const std::string& what) { return counted(days, what, ServerDay()); }
int& Limits::thisWeek(const std::string& what) { return counted(weeks, what, ServerMonday()); }
