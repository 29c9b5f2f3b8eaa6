#pragma once
#include "core/date.hpp"

#include <ctime>

// Instants that are sent as text stand in the server's own clock: "2027-01-01 16:00:00"
inline std::string asServerTime(std::chrono::sys_seconds time) {
    std::time_t there = std::chrono::system_clock::to_time_t(time + std::chrono::hours(8));
    char text[32];
    return {text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", std::gmtime(&there))};
}
inline std::chrono::sys_seconds fromServerTime(const std::string& text) {          // now, if it can't be read
    std::tm there{};
    if (!strptime(text.c_str(), "%Y-%m-%d %H:%M:%S", &there) && !strptime(text.c_str(), "%Y/%m/%d %H:%M:%S", &there))
        return std::chrono::floor<std::chrono::seconds>(platform().now());
    return std::chrono::sys_seconds(std::chrono::seconds(timegm(&there))) - std::chrono::hours(8);
}
