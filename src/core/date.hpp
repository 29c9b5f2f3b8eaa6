#pragma once
#include "core/text.hpp"
#include "platform/platform.hpp"

#include <chrono>
#include <optional>
#include <string>

// How long something lasts or lies back: "5分钟", "23 hours"
Text GetTimeDes(unsigned seconds);

// This instant, as whatever is kept or sent has it: in whole seconds.
inline std::chrono::sys_seconds RightNow() { return std::chrono::floor<std::chrono::seconds>(platform().now()); }

// Of what has no end, servers name the first day there is, or the last one.
inline bool IsDate(std::chrono::sys_seconds time) { return std::chrono::abs(time - RightNow()) < std::chrono::years(10); }

// The server's clock, eight hours ahead of UTC: its calendar days and hours, for whatever has any.
inline std::chrono::system_clock::time_point ServerNow() { return platform().now() + std::chrono::hours(8); }
// Is it that time there? isHour(12, 14) · isHour(22, 8): over midnight · isHour(16.5, 20, {1, 4}): on Mondays and Thursdays, where 7
// is Sunday. With the setting always_open it always is.
bool isHour(double from, double to, std::initializer_list<int> weekdays = {});

// An instant by the player's clock, as one says it: "3月1日16点半", "March 1, 4:30 PM"; the year only if it is another than this one.
Text SaidTime(std::chrono::system_clock::time_point time);
Text SaidDay(std::chrono::system_clock::time_point time);
Text SaidHour(std::chrono::system_clock::time_point time);
Text SaidHour(double hour);                             // 22.5 is "22点半", "10:30 PM"

// An instant for what nobody listens to, as names of files: dated(now, "%Y%m%d%H%M%S")
std::string dated(std::chrono::system_clock::time_point time, const char* form);

// A time as servers write it, by their clock: "2030-03-01 10:00:00"; none if it isn't one.
std::optional<std::chrono::sys_seconds> serverTime(const std::string& text);
std::string serverTime(std::chrono::sys_seconds time);

// The server's calendar, which is that of UTC+8: days since 1970 began there, and the Monday of this week.
int ServerDay();
int ServerMonday();
