#include "platform/log.hpp"

#include <cstdio>
#include <ctime>
#include <mutex>
#include <utility>

namespace {
std::mutex mutex;                           // speech and sound have threads of their own
std::vector<std::string> fresh;
}

std::string oneLine(const std::string& text) {
    std::string line;
    for (char c : text) c == '\n' ? line += "\\n" : c == '\r' ? line += "\\r" : line += c;
    return line;
}

void LogError(const std::string& what) {
    std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    char time[32];
    std::strftime(time, sizeof time, "%F %T", &local);
    std::fprintf(stderr, "%s %s\n", time, oneLine(what).c_str());
    std::lock_guard lock(mutex);
    if (fresh.size() < 20) fresh.push_back(what);
}

std::vector<std::string> newErrors() {
    std::lock_guard lock(mutex);
    return std::exchange(fresh, {});
}
