#include "core/date.hpp"

#include "platform/platform.hpp"

#include <ctime>

std::string dated(std::chrono::system_clock::time_point time, const char* form) {
    std::time_t seconds = std::chrono::system_clock::to_time_t(time);
    std::tm local{};
    localtime_r(&seconds, &local);
    char text[100];
    return {text, std::strftime(text, sizeof text, form, &local)};
}

Text GetTimeDes(unsigned seconds) {
    if (seconds < 60) return {"1分钟", "1 minute"};
    if (seconds < 3600) return Text{"{0}分钟", "{0} minute{s}"}(seconds / 60);
    if (seconds < 86400) return Text{"{0}小时", "{0} hour{s}"}(seconds / 3600);
    return Text{"{0}天", "{0} day{s}"}(seconds / 86400);
}

int ServerDay() {
    using namespace std::chrono;
    return int(floor<days>(platform().now() + hours(8)).time_since_epoch().count());
}

int ServerMonday() {
    int day = ServerDay();
    return day - (day + 3) % 7;                         // the first day was a Thursday
}
