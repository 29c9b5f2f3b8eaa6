#include "common/untold.hpp"

void AddUntold(ScreenElement& to, const Text& name, std::function<bool()> isTold, std::function<Routine()> ask) {
    Text words = name + Text{"，还没有收到，点击再问一次", ", not here yet, click to ask again"};
    to.Plain(words, std::move(ask)).When(std::not_fn(std::move(isTold))).standsIn = true;
}
