#pragma once
#include "ui/screens.hpp"

#include <chrono>

// What the player did today and in the two days before. Whoever opens it hands over the entries of the day that is awaited.
class LogKqLayer : public GameBase {
public:
    struct LogItem {
        std::chrono::system_clock::time_point time;
        std::string des;
    };
    LogKqLayer();
    void UpdateLogList(std::vector<LogItem> entries);
    int curReqIndex = 0;                                // the awaited day: 0 today, 1 yesterday, 2 the day before

private:
    std::optional<std::vector<LogItem>> logLists[3];
    std::vector<LogItem> logList;                       // the day that is shown
    ScreenElement* list;

    void GetLogList(int day);
};
