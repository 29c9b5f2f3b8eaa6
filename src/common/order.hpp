#pragma once
#include "core/speech.hpp"
#include "ui/element.hpp"

#include <algorithm>

// Rows in the order that the player chooses; chosen again, a key turns round.
//     Order<Member> order{{{{"等级排序", "Sort by Level"}, Falling(&Member::level), {"已按等级降序排列", …}, {"已按等级升序排列", …}}, …}};
//     elements.List(words, [this] { return order(home().gang.members); }, …);
//     order.AddTo(elements, {"帮派成员列表排序方式选择", "Sort Member List"});
template <class Row> class Order {
public:
    using Less = std::function<bool(const Row&, const Row&)>;
    struct Key {
        Text name;
        Less less;                                      // as it is chosen first
        Text first, second;                             // what is said then, and the second time
        Less turned = {};                               // the second time, if that isn't the first turned round
    };
    explicit Order(std::vector<Key> keys, Less usual = {}) : keys(std::move(keys)), usual(std::move(usual)) {}

    std::vector<Row> operator()(std::vector<Row> rows) const {
        if (usual) std::ranges::stable_sort(rows, usual);
        for (auto [number, isSecond] : chosen) {        // what the latest doesn't tell apart stays as it was
            auto& key = keys[std::size_t(number)];
            std::ranges::stable_sort(rows, [&](auto& a, auto& b) { return !isSecond ? key.less(a, b) : key.turned ? key.turned(a, b) : key.less(b, a); });
        }
        return rows;
    }
    void AddTo(ScreenElement& elements, Words words) {
        auto& choice = elements.Plain(std::move(words));
        for (int key = 0; key < int(keys.size()); ++key) choice.Plain(keys[std::size_t(key)].name, [this, key] { Choose(key); });
    }
    void Choose(int key) {
        last = {key, last == std::pair(key, false)};
        std::erase(chosen, last);
        chosen.push_back(last);
        PlayTextSound(last.second ? keys[std::size_t(key)].second : keys[std::size_t(key)].first);
    }
    void Reset() {                                      // they are new: as the server has them, or in the usual order
        chosen.clear();
        if (usual) last = none;
    }

private:
    using Choice = std::pair<int, bool>;                // which key, and whether for the second time
    static constexpr Choice none{-1, false};

    std::vector<Key> keys;
    Less usual;
    std::vector<Choice> chosen;                         // the latest is the last
    Choice last = none;
};

auto Rising(auto of) {
    return [of](auto& a, auto& b) { return std::invoke(of, a) < std::invoke(of, b); };
}
auto Falling(auto of) {
    return [of](auto& a, auto& b) { return std::invoke(of, b) < std::invoke(of, a); };
}
