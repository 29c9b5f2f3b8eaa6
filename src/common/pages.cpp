#include "common/pages.hpp"

#include "ui/screens.hpp"

namespace {
Text about(PageOf now) { return Text{"第{0}页，共{1}页", "Page {0} of {1}"}(now.page, now.all); }

Routine show(ScreenElement& list, Routine asking, std::function<PageOf()> now) {
    auto* screen = screens().Top();
    co_await asking;
    list.forget();
    if (screens().Top() == screen) PlayTextSound(about(now()));
}
}

void AddPages(ScreenElement& list, std::function<PageOf()> now, std::function<Routine(int page)> ask) {
    auto turn = [=, &list](int by) {
        auto [page, all] = now();
        page += by;
        if (page < 1) return void(Msg({"已经是第一页了", "This is the first page"}));
        if (page > all) return void(Msg({"已经是最后一页了", "This is the last page"}));
        auto wanted = list.goal.seek(std::to_string(page));
        auto unlessHeReadsOn = [wanted] { return wanted() == Ready::yes ? Ready::yes : Ready::never; };
        if (wanted) runHere(show(list, ask(page), now).asLongAs(unlessHeReadsOn));
    };
    auto& to = *list.parent;
    to.Plain([now] { return about(now()); });
    to.Button({"上一页", "Previous Page"}, [=] { turn(-1); });
    to.Button({"下一页", "Next Page"}, [=] { turn(+1); });
}
