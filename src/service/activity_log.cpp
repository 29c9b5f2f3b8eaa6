#include "service/activity_log.hpp"

#include "core/date.hpp"
#include "game/feature.hpp"

namespace {
std::string key(const LogKqLayer::LogItem& entry) { return std::to_string(entry.time.time_since_epoch().count()) + entry.des; }
Text said(const LogKqLayer::LogItem& entry) { return Text{"{0}。{1}", "{0}. {1}"}(entry.des, SaidHour(entry.time)); }
}

LogKqLayer::LogKqLayer() {
    list = &elements.List({"日志", "Log"}, [this]() -> auto& { return logList; }, key, said, [](auto&) {});
    for (int day : {0, 1, 2}) {
        auto date = platform().now() - std::chrono::days(day);
        elements.Plain(SaidDay(date), [this, day] { GetLogList(day); });
    }
}

void LogKqLayer::GetLogList(int day) {
    curReqIndex = day;
    if (!logLists[day]) return;
    logList = *logLists[day];
    focus.JumpToLayer(*list, 0);
}

void LogKqLayer::UpdateLogList(std::vector<LogItem> entries) {
    logLists[curReqIndex] = std::move(entries);
    GetLogList(curReqIndex);
}

void activityLog(Feature& f) { f.screen<LogKqLayer>("LogKq"); }
