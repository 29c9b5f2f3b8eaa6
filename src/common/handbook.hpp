#pragma once
#include "ui/list.hpp"

// Categories, their entries, and what stands there about an entry, which is added to the result:
//     auto title = Handbook(elements, {"称号分类", "Title Categories"}, chapters, TitleName);
//     title.Plain(about);                              Text about(int title)
struct Chapter {
    Text name;
    std::vector<int> entries;
};
inline RowElement<int> Handbook(ScreenElement& to, const Text& name, std::vector<Chapter> chapters, std::function<Text(int)> say) {
    auto key = [](auto& chapter) { return chapter.name.zh; };
    auto chapter = to.List(name, [chapters]() -> auto& { return chapters; }, key, &Chapter::name);
    return chapter.List("", &Chapter::entries, std::identity(), say);
}
