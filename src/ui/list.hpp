#pragma once
#include "ui/element.hpp"

namespace list_detail {
inline std::string asKey(const std::string& key) { return key; }
template <class Number>
    requires std::is_arithmetic_v<Number> || std::is_enum_v<Number>
std::string asKey(Number key) {
    return std::to_string(+std::int64_t(key));
}

template <class Row> struct RowsOf : ListRows {
    virtual const Row& at(int row) const = 0;
};
template <class Source> using RowOf = typename std::remove_cvref_t<std::invoke_result_t<Source&>>::value_type;

template <class Source, class Key, class Say, class Act> struct Rows : RowsOf<RowOf<Source>> {
    using Given = std::invoke_result_t<Source&>;                // a vector, or a reference to the model's own
    using Row = RowOf<Source>;
    Source source;
    Key keyOf;
    Say sayOf;
    Act act;
    std::conditional_t<std::is_reference_v<Given>, std::remove_cvref_t<Given> const*, std::remove_cvref_t<Given>> now{};

    Rows(Source source, Key keyOf, Say sayOf, Act act)
        : source(std::move(source)), keyOf(std::move(keyOf)), sayOf(std::move(sayOf)), act(std::move(act)) {}
    const auto& all() const {
        if constexpr (std::is_reference_v<Given>) return *now;
        else return now;
    }
    const Row& at(int row) const override { return all()[row]; }
    int ask() override {
        if constexpr (std::is_reference_v<Given>) now = &source();
        else now = source();
        return int(all().size());
    }
    std::string key(int row) const override { return asKey(std::invoke(keyOf, all()[row])); }
    Text say(int row) const override { return Text(std::invoke(sayOf, all()[row])); }
    void press(int row) const override {
        Row pressed = all()[row];                               // pressing may change the list
        perform(act, pressed);
    }
};

// What is asked of a row, or needs none.
template <class Row, class Result> struct Asked : std::function<Result(const Row&)> {
    using Function = std::function<Result(const Row&)>;
    Asked() = default;
    template <std::invocable<const Row&> Ask> Asked(Ask ask) : Function([ask](const Row& row) { return Result(std::invoke(ask, row)); }) {}
    template <std::invocable Ask>
        requires(!std::invocable<Ask, const Row&>)
    Asked(Ask ask) : Function([ask](const Row&) { return Result(ask()); }) {}
};
template <class Row> struct RowWords : Asked<Row, Text> {
    using Asked<Row, Text>::Asked;
    RowWords(Text text) : Asked<Row, Text>([text] { return text; }), always(std::move(text)) {}
    RowWords(const char* both) : RowWords(Text(both)) {}
    RowWords(const char* zh, const char* en) : RowWords(Text(zh, en)) {}
    Text always;                                                // what is true of each row, and before one is on any
};
template <class Row> struct RowStep : std::function<void(const Row&)> {
    using Function = std::function<void(const Row&)>;
    RowStep() = default;
    template <std::invocable<const Row&> Act> RowStep(Act act) : Function([act](const Row& row) { perform(act, row); }) {}
    template <std::invocable Act>
        requires(!std::invocable<Act, const Row&>)
    RowStep(Act act) : Function([act](const Row&) { perform(act); }) {}
};
}

template <class Source>
ScreenElement& ScreenElement::List(Words words, Source source, auto key, auto say, auto act) {
    using Rows = list_detail::Rows<Source, decltype(key), decltype(say), decltype(act)>;
    return list(std::move(words), std::make_unique<Rows>(std::move(source), std::move(key), std::move(say), std::move(act)));
}

// What a list gives whose rows open something, and each element that is added to it. Words, steps and states may be functions of
// the row: they are given it as it is now. Once the row is gone, all that it has opened closes by itself.
template <class Row> class RowElement {
    using Words = list_detail::RowWords<Row>;
    using Step = list_detail::RowStep<Row>;
    using Holds = list_detail::Asked<Row, bool>;

public:
    RowElement(ScreenElement& list, ScreenElement& element, ScreenElement& inside) : list(&list), element(&element), inside(&inside) {}
    ScreenElement* operator->() const { return element; }

    RowElement Plain(Words words, Step act = {}) const { return with(inside->Plain(asked(words), pressed(act))); }
    RowElement Button(Words words, Step act) const { return with(inside->Button(asked(words), pressed(act))); }
    RowElement Input(Words words, Entry& field) const { return with(inside->Input(asked(words), field)); }
    RowElement Toggle(Words words, Holds state, std::function<void(const Row&, bool)> set) const {
        auto change = [*this, set](bool on) {
            if (auto now = row()) set(*now, on);
        };
        return with(inside->Toggle(asked(words), asked(state), change));
    }
    RowElement AskedToggle(Words words, Holds state, std::function<Routine(Row, bool)> ask) const {
        auto change = [*this, ask](bool on) { return of(*this, [=](const Row& row) { return ask(row, on); }); };
        return with(inside->AskedToggle(asked(words), asked(state), change));
    }
    // rows may be a function of the row, act may take both: the row, and the one that is pressed in it.
    ScreenElement& List(Words words, auto rows, auto key, auto say, auto act) const {
        auto both = [*this, act](auto& pressed) {
            if constexpr (!std::invocable<decltype(act)&, const Row&, decltype(pressed)>) perform(act, pressed);
            else if (auto now = row()) perform(act, *now, pressed);
        };
        return inside->List(asked(words), source(rows), key, say, both);
    }
    auto List(Words words, auto rows, auto key, auto say) const { return inside->List(asked(words), source(rows), key, say); }

    RowElement Detail(Words words) const { return with(words.always.empty() ? element->Detail(asked(words)) : element->Detail(words.always)); }
    RowElement When(Holds holds) const { return with(element->When(asked(holds))); }
    RowElement Enabled(Holds holds) const { return with(element->Enabled(asked(holds))); }
    RowElement Anew() const { return with(element->Anew()); }
    // What must be known before one goes inside: into the row, if it takes that, else into the list.
    RowElement Before(std::invocable auto ask) const { return element->Before(ask), *this; }
    template <std::invocable<const Row&> Ask> RowElement Before(Ask ask) const {
        inside->Before([*this, ask] { return of(*this, ask); });
        return *this;
    }

    std::optional<Row> row() const {
        int now = list->focusedRow();
        return now < 0 ? std::nullopt : std::optional(static_cast<const list_detail::RowsOf<Row>&>(*list->rows).at(now));
    }

private:
    ScreenElement *list, *element, *inside;             // what is added goes inside

    RowElement with(ScreenElement& added) const { return {*list, added, &added == element ? *inside : added}; }
    template <class Result> auto asked(const std::function<Result(const Row&)>& ask) const {
        return [*this, ask] {
            auto now = row();
            return now ? ask(*now) : Result();
        };
    }
    ScreenElement::Step pressed(const Step& act) const {
        if (!act) return {};
        return [*this, act] {
            if (auto now = row()) act(*now);
        };
    }
    static Routine of(RowElement element, auto ask) {
        if (auto now = element.row()) co_await ask(*now);
    }
    auto source(auto rows) const {
        if constexpr (!std::invocable<decltype(rows)&, const Row&>) return rows;
        else {
            using Given = std::remove_cvref_t<std::invoke_result_t<decltype(rows)&, const Row&>>;       // by value: the row is a copy
            return [*this, rows] {
                auto now = row();
                return now ? Given(std::invoke(rows, *now)) : Given();
            };
        }
    }
};
template <class Source> auto ScreenElement::List(Words words, Source source, auto key, auto say) {
    auto& list = List(std::move(words), std::move(source), std::move(key), std::move(say), [](auto&) {});
    list.opens = &Plain("").Hidden().Anew();
    return RowElement<list_detail::RowOf<Source>>(list, list, *list.opens);
}
