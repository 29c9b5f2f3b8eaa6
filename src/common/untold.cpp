#include "common/untold.hpp"

#include "ui/screens.hpp"

namespace {
Routine askAgain(std::function<Routine()> ask) {
    co_await ask();
    if (!Late::is) screens().SayWhere();                // the list stands there now
}
}

void AddUntold(ScreenElement& to, const Text& name, std::function<bool()> isTold, std::function<Routine()> ask) {
    to.Plain(name + Text{"，还没有收到，点击再问一次", ", not here yet, click to ask again"}, [ask = std::move(ask)] { return askAgain(ask); }).When(std::not_fn(std::move(isTold)));
}
