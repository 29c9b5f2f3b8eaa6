#include "core/date.hpp"

#include <ctime>

std::string dated(std::chrono::system_clock::time_point time, const char* form) {
    std::time_t seconds = std::chrono::system_clock::to_time_t(time);
    std::tm local{};
    localtime_r(&seconds, &local);
    char text[100];
    return {text, std::strftime(text, sizeof text, form, &local)};
}
