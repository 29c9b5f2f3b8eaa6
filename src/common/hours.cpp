#include "common/hours.hpp"

#include "core/date.hpp"
#include "core/settings.hpp"
#include "data/table.hpp"

#include <algorithm>
#include <ctime>

namespace {
struct Row { int id; std::string time; };
Table<Row> rows{"Schedule", {"ID", "Time"}};
constexpr int day = 24 * 60;
const Text weekdays[] = {{"一", "Monday"}, {"二", "Tuesday"}, {"三", "Wednesday"}, {"四", "Thursday"}, {"五", "Friday"}, {"六", "Saturday"}, {"日", "Sunday"}};
const Text onWeekday{"周{0}{1}", "{1} on {0}"};

int minutesOf(const std::string& time) {                // "20:30"
    auto parts = split(time, ":");
    return parts.size() == 2 ? wholeNumber(parts[0]).value_or(0) * 60 + wholeNumber(parts[1]).value_or(0) : 0;
}

int onClock(int minutes, int ahead) { return ((minutes + ahead) % day + day) % day; }

Text joined(const std::vector<Text>& all, const Text& by, const Text& last = {}) {          // last: before the last one, if not the same
    Text words;
    for (auto& each : all) words += (words.empty() ? Text() : &each == &all.back() && !last.empty() ? last : by) + each;
    return words;
}
}

int AheadOfServer() {
    std::time_t now = std::chrono::system_clock::to_time_t(platform().now());
    std::tm local{};
    localtime_r(&now, &local);
    return int(local.tm_gmtoff / 60) - 8 * 60;
}

int ServerMinute() {
    using std::chrono::floor, std::chrono::minutes;
    return (ServerDay() - ServerMonday()) * day + int(floor<minutes>(ServerNow().time_since_epoch()).count() % day);
}

bool IsOpen(Hours::Row row, int early) {
    int now = ServerMinute(), minute = now % day;
    return settings().on("always_open") || std::ranges::any_of(OpeningsOn(rows[row].time, now / day + 1), [=](auto& open) {
        return minute >= open.from - early && minute < open.to;
    });
}

Opening OnceAWeek(Hours::Row row) {
    for (int midnight = 0; midnight < 7 * day; midnight += day)
        for (auto& open : OpeningsOn(rows[row].time, midnight / day + 1)) return {midnight + open.from, midnight + open.to};
    return {};
}

Text OpensNext(Hours::Row row) { return IsOpen(row) ? Text() : OpensNext(rows[row].time, ServerMinute(), AheadOfServer()); }
Text Later(const Text& words, const Text& when) { return when.empty() ? words : words + Text{"，", ", "} + when; }
Text HoursOf(Hours::Row row) { return OpeningHours(rows[row].time, AheadOfServer(), false); }
Text MidnightThere() { return ClockTime(0, AheadOfServer()); }

Text ClockTime(int minutes, int ahead) { return SaidHour(onClock(minutes, ahead) / 60.); }
Text ToTheMinute(int minutes, int ahead) {
    int there = onClock(minutes, ahead);
    return {Text("{0}点{1}分")(there / 60, there % 60).zh, ClockTime(minutes, ahead).en};
}

std::vector<Opening> OpeningsOn(const std::string& hours, int weekday) {
    std::vector<Opening> all;
    for (auto& segment : split(hours, "|")) {
        if (wholeNumber(segment)) {                     // every hour
            all.push_back({0, day});
            continue;
        }
        auto parts = split(segment, "@");
        auto days = split(parts.size() == 2 ? parts[1] : "", "&");
        auto begins = [&](int daysBefore) { return parts.size() != 2 || std::ranges::count(days, std::to_string((weekday + 6 - daysBefore) % 7 + 1)); };
        for (auto& span : split(parts[0], "&")) {
            size_t gap = span.find('-');
            int from = minutesOf(span.substr(0, gap)), to = gap == span.npos ? day : minutesOf(span.substr(gap + 1));
            for (int before = (to - 1) / day; before >= 0; --before)            // what lasts for days is still on
                if (begins(before)) all.push_back({from - before * day, to - before * day});
        }
    }
    return all;
}

Text OpensNext(const std::string& hours, int minuteOfWeek, int ahead) {
    constexpr int soon = 15;
    int today = minuteOfWeek / day;
    for (int midnight = today * day; midnight <= (today + 7) * day; midnight += day)
        for (auto& [from, to] : OpeningsOn(hours, midnight / day % 7 + 1)) {
            int begins = midnight + from;
            if (minuteOfWeek >= midnight + to) continue;
            if (minuteOfWeek >= begins - soon) return {};
            int there = begins + ahead + 7 * day, nights = there / day - (minuteOfWeek + ahead + 7 * day) / day;
            Text when = nights == 0 ? Text{"今天{1}", "{1} today"} : nights == 1 ? Text{"明天{1}", "{1} tomorrow"} : onWeekday;
            return when(weekdays[there / day % 7], ClockTime(begins, ahead));
        }
    return {};
}

Text OpeningHours(const std::string& hours, int ahead, bool isNamed) {
    if (hours.empty()) return {};
    std::vector<Text> segments;
    for (auto& segment : split(hours, "|")) {
        if (auto minute = wholeNumber(segment)) {
            segments.push_back(Text{"每小时{0}分", "at minute {0} of every hour"}(((*minute + ahead) % 60 + 60) % 60));
            continue;
        }
        auto parts = split(segment, "@");
        if (parts.size() > 2) continue;
        std::vector<Text> spans, days;
        auto weekday = parts.size() == 2 ? wholeNumber(parts[1]) : std::nullopt;
        auto said = [&](int minutes) {                  // on another day, if it lasts so long
            Text hour = isNamed ? ToTheMinute(minutes, ahead) : ClockTime(minutes, ahead);
            return weekday && minutes > day ? onWeekday(weekdays[(*weekday - 1 + (minutes + ahead + 7 * day) / day) % 7], hour) : hour;
        };
        for (auto& span : split(parts[0], "&")) {
            std::vector<Text> times;
            for (auto& time : split(span, "-")) times.push_back(said(minutesOf(time)));
            Text from = isNamed ? Text() : times.size() > 1 ? Text{"", "from "} : Text{"", "at "};
            spans.push_back(from + joined(times, {"到", " to "}));
        }
        int first = minutesOf(parts[0].substr(0, parts[0].find_first_of("-&"))) + ahead, later = first < 0 ? -1 : first / day;
        if (parts.size() == 2)                          // there the day may be another one when it begins
            for (auto& number : split(parts[1], "&"))
                if (auto weekday = wholeNumber(number)) days.push_back(weekdays[(*weekday + 6 + later) % 7]);
        Text when = days.empty() ? (isNamed ? Text{"每日", ""} : Text{"每天", "every day "}) : Text{"每周", "every "} + joined(days, {"、", ", "}, {"、", " and "}) + (isNamed ? Text{"：", ", "} : Text{"", " "});
        segments.push_back(when + joined(spans, isNamed ? Text{"、", ", "} : Text{"和", " and "}));
    }
    return (isNamed ? Text{"开启时间：", "Open: "} : Text()) + joined(segments, {"；", "; "});
}
