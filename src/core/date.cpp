#include "core/date.hpp"

#include "core/settings.hpp"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <ctime>

std::string dated(std::chrono::system_clock::time_point time, const char* form) {
    std::time_t seconds = std::chrono::system_clock::to_time_t(time);
    std::tm local{};
    localtime_r(&seconds, &local);
    char text[100];
    return {text, std::strftime(text, sizeof text, form, &local)};
}

Text SaidHour(double hour) {
    int all = int(std::lround(hour * 60)), at = all / 60, minute = all % 60, half = at % 12 ? at % 12 : 12;
    std::string past = (minute < 10 ? "0" : "") + std::to_string(minute);
    Text chinese = minute == 30 ? Text("{0}点半")(at) : minute ? Text("{0}点{1}分")(at, past) : Text("{0}点")(at);
    if (!minute && at % 12 == 0) return {chinese.zh, at == 12 ? "noon" : "midnight"};
    return {chinese.zh, std::to_string(half) + (minute ? ":" + past : "") + (at % 24 < 12 ? " AM" : " PM")};
}

Text SaidDay(std::chrono::system_clock::time_point time) {
    Text day{dated(time, "%-m月%-d日"), dated(time, "%B %-d")};
    std::string year = dated(time, "%Y");
    return year == dated(platform().now(), "%Y") ? day : Text{"{0}年{1}", "{1}, {0}"}(year, day);
}

Text SaidHour(std::chrono::system_clock::time_point time) { return SaidHour(std::stoi(dated(time, "%H")) + std::stoi(dated(time, "%M")) / 60.); }
Text SaidTime(std::chrono::system_clock::time_point time) { return SaidDay(time) + Text("", ", ") + SaidHour(time); }

Text GetTimeDes(unsigned seconds) {
    if (seconds < 60) return {"1分钟", "1 minute"};
    if (seconds < 3600) return Text{"{0}分钟", "{0} minute{s}"}(seconds / 60);
    if (seconds < 86400) return Text{"{0}小时", "{0} hour{s}"}(seconds / 3600);
    return Text{"{0}天", "{0} day{s}"}(seconds / 86400);
}

std::optional<std::chrono::sys_seconds> serverTime(const std::string& text) {
    using namespace std::chrono;
    int year, month, day, hour, minute, second = 0;
    if (std::sscanf(text.c_str(), "%d%*1[-/]%d%*1[-/]%d%*1[ T]%d:%d:%d", &year, &month, &day, &hour, &minute, &second) < 5) return {};
    year_month_day date{std::chrono::year(year), std::chrono::month(unsigned(month)), std::chrono::day(unsigned(day))};
    if (!date.ok() || year < 1970 || year > 2200) return {};
    return sys_days(date) + hours(hour - 8) + minutes(minute) + seconds(second);
}
std::string serverTime(std::chrono::sys_seconds time) {
    std::time_t there = std::chrono::system_clock::to_time_t(time + std::chrono::hours(8));
    std::tm date{};
    gmtime_r(&there, &date);
    char text[40];
    return {text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &date)};
}

int ServerDay() {
    using namespace std::chrono;
    return int(floor<days>(ServerNow()).time_since_epoch().count());
}

int ServerMonday() {
    int day = ServerDay();
    return day - (day + 3) % 7;                         // the first day was a Thursday
}

bool isHour(double from, double to, std::initializer_list<int> weekdays) {
    using namespace std::chrono;
    auto now = ServerNow(), today = time_point<system_clock>(floor<days>(now));
    double hour = duration<double, std::ratio<3600>>(now - today).count();
    if (to <= from && hour < to) today -= days(1), hour += 24;          // it began yesterday
    int day = int(weekday(floor<days>(today)).iso_encoding());
    bool isDay = weekdays.size() == 0 || std::ranges::count(weekdays, day);
    return (isDay && hour >= from && hour < (to <= from ? to + 24 : to)) || settings().on("always_open");
}
