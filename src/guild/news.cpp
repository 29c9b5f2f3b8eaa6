#include "guild/news.hpp"

#include "core/speech.hpp"

namespace {
Text when(std::chrono::sys_seconds time) {
    auto day = std::chrono::floor<std::chrono::days>(time);
    std::chrono::year_month_day date{day};
    std::chrono::hh_mm_ss clock{time - day};
    char zh[40], en[40];
    std::snprintf(zh, sizeof zh, "%02u月%02u日%02d时%02d分", unsigned(date.month()), unsigned(date.day()), int(clock.hours().count()), int(clock.minutes().count()));
    std::snprintf(en, sizeof en, "%02u-%02u %02d:%02d", unsigned(date.month()), unsigned(date.day()), int(clock.hours().count()), int(clock.minutes().count()));
    return {zh, en};
}
}

GangNewsLayer::GangNewsLayer(GangNews first) : news(std::move(first)) {
    elements.List({"帮派事件", "Gang Events"}, [this]() -> auto& { return news.events; },
                  [](auto& event) { return when(event.time).en + event.content.en; }, &GangNews::Event::content,
                  [](auto& event) { PlayTextSound(when(event.time)); });
    elements.Plain([this] { return pageInfo(); });
    elements.Button({"上一页", "Previous Page"}, [this] { turn(-1); });
    elements.Button({"下一页", "Next Page"}, [this] { turn(+1); });
}

Text GangNewsLayer::pageInfo() const { return Text{"第{0}页，共{1}页", "Page {0}, Total {1}"}(news.page, news.totalPage); }

void GangNewsLayer::turn(int by) {
    if (news.page + by < 1) Msg({"已经是第一页了", "It is already the first page"});
    else if (news.page + by > news.totalPage) Msg({"已经是最后一页了", "It is already the last page"});
    else notOpenYet();
}
