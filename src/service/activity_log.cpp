#include "service/activity_log.hpp"

#include "core/date.hpp"
#include "game/feature.hpp"

namespace {
std::string key(const LogKqLayer::LogItem& entry) { return std::to_string(entry.time.time_since_epoch().count()) + entry.des; }
std::chrono::system_clock::time_point before(int days) { return platform().now() - std::chrono::days(days); }
int dayOf(const LogKqLayer::LogItem& entry) { return SaidDay(entry.time) == SaidDay(before(0)) ? 0 : SaidDay(entry.time) == SaidDay(before(1)) ? 1 : 2; }
Text said(const LogKqLayer::LogItem& entry) { return Text{"{0}。{1}", "{0}. {1}"}(entry.des, SaidHour(entry.time)); }
}

LogKqLayer::LogKqLayer() {
    list = &elements.List({"日志", "Log"}, [this]() -> auto& { return logList; }, key, said, [](auto&) {});
    for (int day : {0, 1, 2}) elements.Plain(SaidDay(before(day)), [this, day] { GetLogList(day); });
}

void LogKqLayer::GetLogList(int day) {
    curReqIndex = day;
    if (!logLists[day]) return;
    logList = *logLists[day];
    focus.JumpToLayer(*list, 0);
}

void LogKqLayer::UpdateLogList(std::vector<LogItem> entries) {          // which may come late, once another day has been chosen
    int day = entries.empty() ? curReqIndex : dayOf(entries[0]);
    logLists[day] = std::move(entries);
    if (day == curReqIndex) GetLogList(day);
}

void activityLog(Feature& f) { f.screen<LogKqLayer>("LogKq"); }
