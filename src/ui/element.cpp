#include "ui/element.hpp"

#include "core/speech.hpp"
#include "ui/screens.hpp"

#include <algorithm>

void runHere(Routine routine) { screens().Top()->run(std::move(routine)); }

ScreenElement& ScreenElement::Plain(Words words, Step act) {
    auto& child = *children.emplace_back(std::make_unique<ScreenElement>());
    child.text = std::move(words);
    child.press = std::move(act);
    child.parent = this;
    return child;
}

ScreenElement& ScreenElement::Button(Words words, Step act) {
    auto& button = Plain(std::move(words), std::move(act));
    button.control = [&button] { return button.usable() ? Text{"按钮", " Button"} : Text{"按钮不可点击", " Button, not clickable"}; };
    return button;
}

ScreenElement& ScreenElement::Toggle(Words words, std::function<bool()> state, std::function<void(bool)> set) {
    auto& toggle = Plain(std::move(words), [state, set = std::move(set)] { set(!state()); });
    toggle.on = std::move(state);
    toggle.control = [&toggle] {
        return Text{"选择框,", " Toggle, "} + toggle.selected() + (toggle.usable() ? Text() : Text{"不可点击", ", not clickable"});
    };
    return toggle;
}

ScreenElement& ScreenElement::AskedToggle(Words words, std::function<bool()> state, std::function<Routine(bool)> ask) {
    auto& toggle = Toggle(std::move(words), std::move(state), [](bool) {});
    toggle.answersLater = true;
    toggle.press = [&toggle, ask = std::move(ask)] {
        auto answered = [](ScreenElement& toggle, Routine asking) -> Routine {
            co_await asking;
            PlayTextSound(Late::is ? toggle.text() + toggle.control() : toggle.selected());          // he may be at another one by now
        };
        runHere(answered(toggle, ask(!toggle.on())));
    };
    return toggle;
}

ScreenElement& ScreenElement::Input(Words words, Entry& field) {
    auto& input = Plain(std::move(words));
    input.entry = &field;
    input.control = [&input, &field] {
        Text typed;
        if (field.hidden && !field.text.empty())
            typed = Text{"已输入{0}位密码", ", {0} character{s} typed"}(length(field.text));
        else if (!field.text.empty()) typed = Text{"已输入{0}", ", typed: {0}"}(field.text);
        return Text{"输入框", " Input box"} + typed +
               (input.usable() ? Text{"，点击输入", ", click to type"} : Text{"不可编辑", ", can't be changed"});
    };
    return input;
}

ScreenElement& ScreenElement::Slider(Words words, const Text& inside, std::function<int()> value, std::function<void(int)> set) {
    auto& slider = Plain(std::move(words));
    slider.control = [value] {
        int now = value();
        return now >= 10  ? Text{"滑块{0}已最大", " Slider, {0}, the most"}(now)
               : now <= 0 ? Text{"滑块{0}已最小", " Slider, {0}, the least"}(now)
                          : Text{"滑块{0}", " Slider, {0}"}(now);
    };
    slider.Plain([inside, value] { return inside(value()); });
    slider.value = value;
    slider.slide = [value = std::move(value), set = std::move(set)](int by) {
        int now = std::clamp(value() + by, 0, 10);
        set(now);
        return Text(std::to_string(now)) + (by > 0 && now == 10  ? Text{"已最大", " max"}
                                            : by < 0 && now == 0 ? Text{"已最小", " min"}
                                                                 : Text());
    };
    return slider;
}

ScreenElement& ScreenElement::list(Words words, std::unique_ptr<ListRows> rows) {
    auto& list = Plain(words);
    list.rows = std::move(rows);
    auto tellsCount = [](const Text& name) { return name.zh.find("{0}") != name.zh.npos; };
    list.text = [=, &list] {
        Text name = words();
        return tellsCount(name) ? name(list.size()) : name;
    };
    list.control = [=, &list] {
        Text name = words();
        if (tellsCount(name)) return Text();
        bool isKnown = !list.before || list.asked;
        Text kind{name.zh.ends_with("列表") ? "" : "列表", isKnown || lower(name.en).ends_with("list") ? "" : ", list"};
        if (!isKnown) return kind;
        int n = list.size(), most = list.limit ? list.limit() : 0;
        return kind + (n ? Text{"，共{0}项", ", {0} item{s}"}(n) : Text{"空", ", empty"}) +
               (most > 0 ? Text{"，上限{0}", ", limit {0}"}(most) : Text());
    };
    return list;
}

bool ScreenElement::holdsAnything() const {
    if (rows) return rows->ask() > 0;
    for (int i = 0; i < int(children.size()); ++i)
        if (!skips(i)) return true;
    return false;
}

ScreenElement* ScreenElement::onlyList() const {
    if (!entersOnlyList) return nullptr;
    ScreenElement* only = nullptr;
    for (int i = 0; i < int(children.size()); ++i)
        if (!skips(i) && std::exchange(only, children[i].get())) return nullptr;
    return only && only->rows && !only->before && only->holdsAnything() ? only : nullptr;
}

void ScreenElement::forget() {
    current = touched = -1;
    currentKey.clear();
    asked = false, goal.forget();
    for (auto& child : children) child->forget();
}

int ScreenElement::find(int size) const {
    if (current >= 0 && current < size && rows->key(current) == currentKey) return current;
    for (int row = 0; row < size; ++row)
        if (rows->key(row) == currentKey) return row;
    return -1;
}

int ScreenElement::focusedRow() const { return find(rows->ask()); }

int ScreenElement::settle() {
    int now = size();
    if (rows && now && !currentKey.empty())
        if (int row = find(now); row >= 0) current = row;
    current = std::clamp(current, 0, std::max(0, now - 1));
    auto meets = [this](int child) { return child >= 0 && child < int(children.size()) && !skips(child); };
    bool there = rows || (current == touched ? now && touches(current) : meets(current));
    if (!there)                                         // hidden meanwhile: the next one that is there, else the one before
        for (int by = 1; by < now; ++by)
            if (int near = meets(current + by) ? current + by : current - by; meets(near)) return current = near, now;
    return now;
}
