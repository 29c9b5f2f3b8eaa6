#pragma once
#include "core/speech.hpp"
#include "ui/element.hpp"

// Pages that the server sends one at a time, counted from 1: which one it is, the one before, the next.
//     AddPages(events, [this] { return PageOf{news.page, news.totalPage}; }, [this](int page) { return ask(page); });
// What is asked becomes the list's rows, which are then read from the top.
struct PageOf {
    int page, all;
};
void AddPages(ScreenElement& list, std::function<PageOf()> now, std::function<Routine(int page)> ask);

// What the server sends in parts: for (auto& part : InParts(ids, 20)) add(co_await net().ask<Members>({part}));
template <class Id> std::vector<std::vector<Id>> InParts(const std::vector<Id>& ids, std::size_t most) {
    std::vector<std::vector<Id>> parts;
    for (std::size_t from = 0; from < ids.size(); from += most)
        parts.emplace_back(ids.begin() + long(from), ids.begin() + long(std::min(from + most, ids.size())));
    return parts;
}
