#include "common/pages.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "game/feature.hpp"

// What the guild did, a page at a time.
namespace {
struct GangNews {
    static constexpr int id = 2986;
    struct Request { u8 page; };
    struct Event { Ticks time; std::string content; };
    struct Reply { u8 page, totalPage; Run<Event, u8> events; };
};

Text when(const GangNews::Event& event) { return {dated(event.time, "%m月%d日%H时%M分"), dated(event.time, "%m-%d %H:%M")}; }
std::string key(const GangNews::Event& event) { return when(event).en + event.content; }

class GangNewsLayer : public GameBase {
public:
    explicit GangNewsLayer(GangNews::Reply first) : news(std::move(first)) {
        auto& events = elements.List({"帮派事件", "Gang Events"}, [this]() -> auto& { return news.events; }, key,
                                     [](auto& event) { return ParseServerString(event.content); },
                                     [](auto& event) { PlayTextSound(when(event)); });
        AddPages(events, [this] { return PageOf{news.page, news.totalPage}; }, [this](int page) { return turn(page); });
    }

private:
    GangNews::Reply news;

    Routine turn(int page) { news = co_await net().ask<GangNews>({u8(page)}); }
};

// What happened in the practice world's guild, the latest first.
const Text happened[] = {
    {"沈青禾捐献了200帮派资金", "Shen Qinghe donated 200 to the gang's funds"},
    {"陆行舟完成了帮派任务", "Lu Xingzhou finished a gang task"},
    {"帮派商店升到3级", "The gang's shop reached level 3"},
    {"苏晚晴加入了帮派", "Su Wanqing joined the gang"},
    {"沈青禾成为副帮主", "Shen Qinghe became vice master"},
    {"秦墨离开了帮派", "Qin Mo left the gang"},
    {"帮派升到2级", "The gang reached level 2"},
    {"陆行舟加入了帮派", "Lu Xingzhou joined the gang"},
    {"沈青禾加入了帮派", "Shen Qinghe joined the gang"},
    {"帮派成立了", "The gang was founded"},
};

GangNews::Reply newsPage(const GangNews::Request& asked, Role&) {
    constexpr int perPage = 4, all = int(std::size(happened)), pages = (all + perPage - 1) / perPage;
    if (asked.page < 1 || asked.page > pages) throw Refusal{{"没有这一页", "There is no such page"}};
    GangNews::Reply reply{asked.page, pages, {}};
    auto now = std::chrono::floor<std::chrono::seconds>(platform().now());
    for (int i = (asked.page - 1) * perPage; i < std::min(all, asked.page * perPage); ++i)
        reply.events.push_back({now - (i + 1) * std::chrono::hours(7), happened[i].str()});
    return reply;
}
}

void gangNews(Feature& f) {
    f.screen<GangNewsLayer, GangNews>("GangNews");
    f.practice<GangNews>(newsPage);
}
