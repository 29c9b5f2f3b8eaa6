#include "common/pages.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"

// What the guild did, a page at a time.
namespace {
struct GangNews {
    static constexpr int id = 2986;
    struct Request { u8 page; };
    struct Event { Ticks time; std::string content; };
    struct Reply { u8 page, totalPage; Run<Event, u8> events; };
};

std::string key(const GangNews::Event& event) { return SaidTime(event.time).en + event.content; }

class GangNewsLayer : public GameBase {
public:
    explicit GangNewsLayer(GangNews::Reply first) : news(std::move(first)) {
        auto& events = elements.List({"帮派事件", "Gang Events"}, [this]() -> auto& { return news.events; }, key,
                                     [](auto& event) { return ParseServerString(event.content); },
                                     [](auto& event) { PlayTextSound(SaidTime(event.time)); });
        AddPages(events, [this] { return PageOf{news.page, news.totalPage}; }, [this](int page) { return turn(page); });
    }

private:
    GangNews::Reply news;

    Routine turn(int page) { news = co_await net().ask<GangNews>({u8(page)}); }
};

// The practice world's half
GangNews::Reply newsPage(const GangNews::Request& asked, Role& role) {
    constexpr int perPage = 4;
    auto& events = ClanOf(role).events;
    int all = int(events.size()), pages = std::max(1, (all + perPage - 1) / perPage);
    if (asked.page < 1 || asked.page > pages) throw Refusal{{"没有这一页", "There is no such page"}};
    GangNews::Reply reply{asked.page, u8(pages), {}};
    for (int i = (asked.page - 1) * perPage; i < std::min(all, asked.page * perPage); ++i)
        reply.events.push_back({events[size_t(i)].time, events[size_t(i)].what.str()});
    return reply;
}
}

void gangNews(Feature& f) {
    f.screen<GangNewsLayer, GangNews>("GangNews");
    f.practice<GangNews>(newsPage);
}
