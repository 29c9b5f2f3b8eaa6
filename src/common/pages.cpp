#include "common/pages.hpp"

#include "ui/screens.hpp"

namespace {
Text about(PageOf now) { return Text{"第{0}页，共{1}页", "Page {0} of {1}"}(now.page, now.all); }

Routine turn(ScreenElement& list, PageOf now, int by, std::function<PageOf()> then, std::function<Routine(int page)> ask) {
    int page = now.page + by;
    if (page < 1) co_return Msg({"已经是第一页了", "This is the first page"});
    if (page > now.all) co_return Msg({"已经是最后一页了", "This is the last page"});
    auto* screen = screens().Top();
    co_await ask(page);
    list.forget();
    if (screens().Top() == screen) PlayTextSound(about(then()));
}
}

void AddPages(ScreenElement& list, std::function<PageOf()> now, std::function<Routine(int page)> ask) {
    auto& to = *list.parent;
    to.Plain([now] { return about(now()); });
    to.Button({"上一页", "Previous Page"}, [=, &list] { return turn(list, now(), -1, now, ask); });
    to.Button({"下一页", "Next Page"}, [=, &list] { return turn(list, now(), +1, now, ask); });
}
