#pragma once
#include "core/routine.hpp"
#include "core/text.hpp"

#include <memory>
#include <optional>

// What is typed into a field.
struct Entry {
    std::string text = {};
    int limit = 0;                              // characters; 0 is no limit
    bool hidden = false, digits = false;        // a password; numbers only
    std::function<void()> ended = {};           // where Return leads, if not back to the field
};

void runHere(Routine routine);                          // with the screen that the player is on

// The rows of a list, asked for anew at each gesture.
struct ListRows {
    virtual ~ListRows() = default;
    virtual int ask() = 0;                          // how many there are now; what follows speaks of these
    virtual std::string key(int row) const = 0;     // tells rows apart, so that the focus stays on its row when the list changes
    virtual Text say(int row) const = 0;
    virtual void press(int row) const = 0;
};
template <class Row> struct RowDetails;

// One spoken element of a screen. Words, states and rows are asked for when they are spoken, so nothing is ever refreshed.
class ScreenElement {
public:
    struct Step : std::function<void()> {               // what a pressed element does; a routine runs with the screen
        Step() = default;
        Step(std::function<void()> act) : function(std::move(act)) {}
        template <std::invocable Act> Step(Act act) : function(started(std::move(act))) {}

    private:
        template <class Act> static auto started(Act act) {
            if constexpr (std::is_same_v<std::invoke_result_t<Act&>, Routine>) return [act = std::move(act)] { runHere(act()); };
            else return act;
        }
    };
    enum class Reach { walked, touched, jumped };       // touched: drawn, but met by fingers only; jumped: only JumpToLayer leads here

    Words text, detail, chosen;                         // chosen: said instead, where it is the chosen one of several
    Step press, back;                                   // back: what the back gesture does here instead of leaving
    std::function<Text()> control;                      // the spoken name of the kind of control, with its state
    std::function<bool()> shown, enabled, on;           // on: a toggle's state
    std::function<Text(int)> slide;                     // left and right change a value while the focus is inside; gives the new one
    std::function<int()> value;                         // that value, 0 to 10
    Entry* entry = nullptr;
    std::unique_ptr<ListRows> rows;
    Reach reach = Reach::walked;

    std::vector<std::unique_ptr<ScreenElement>> children;
    ScreenElement* parent = nullptr;
    bool answersLater = false;                          // a toggle that the server decides
    ScreenElement* opens = nullptr;                     // a list's hidden section, which its rows open
    ScreenElement* from = nullptr;                      // where back leads after a jump to here
    int current = -1;                                   // the focused child or row, kept while the focus is elsewhere
    std::string currentKey;
    int touched = -1;                                   // where a finger went; keys may pass over that
    int columns = 1;                                    // a board is drawn and touched as a grid

    // What a screen is built of.
    ScreenElement& Plain(Words words, Step act = {});
    ScreenElement& Button(Words words, Step act);
    ScreenElement& Toggle(Words words, std::function<bool()> state, std::function<void(bool)> set);
    ScreenElement& AskedToggle(Words words, std::function<bool()> state, std::function<Routine(bool)> ask);     // says its state when answered
    ScreenElement& Option(Words words, Words chosen, std::function<bool()> state, Step choose);         // one of several
    ScreenElement& Input(Words words, Entry& field);
    // Its value is 0 to 10, and said for {0} when one goes inside.
    ScreenElement& Slider(Words words, const Text& inside, std::function<int()> value, std::function<void(int)> set);

    // rows() is asked at each gesture; key tells its rows apart: a member or a function. Words with {0} tell how many there are.
    template <class Source> ScreenElement& List(Words words, Source rows, auto key, auto say, auto act);
    // A pressed row opens what is added to the result: auto thing = List(…); thing.Plain(about); thing.Button(name, act);
    template <class Source> auto List(Words words, Source rows, auto key, auto say);

    ScreenElement& Detail(Words words) { return detail = std::move(words), *this; }
    ScreenElement& When(std::function<bool()> holds) { return shown = std::move(holds), *this; }
    ScreenElement& Enabled(std::function<bool()> holds) { return enabled = std::move(holds), *this; }
    ScreenElement& Hidden() { return reach = Reach::jumped, *this; }
    ScreenElement& TouchOnly() { return reach = Reach::touched, *this; }
    ScreenElement& Columns(int count) { return columns = count, *this; }
    ScreenElement& Limit(int most) { return limit = most, *this; }       // a list says how many it can hold

    bool usable() const { return !enabled || enabled(); }
    bool isShown() const { return !shown || shown(); }
    Text said() const { return chosen && on() ? chosen() : text(); }
    Text selected() const { return chosen ? chosen() : on() ? Text{"已选择", "Selected"} : Text{"未选择", "Not selected"}; }

    // What a level knows of its children or rows.
    int size() const { return rows ? rows->ask() : int(children.size()); }
    bool touches(int child) const { return rows || (children[child]->reach != Reach::jumped && children[child]->isShown()); }
    bool skips(int child) const { return !touches(child) || (!rows && children[child]->reach == Reach::touched); }
    int settle();                                       // finds the focused row again after the rows have changed; gives size()
    int focusedRow() const;                             // −1 once it is gone
    int find(int size) const;                           // the same, of the rows that were asked for last
    bool orphan() const { return reach == Reach::jumped && from && from->rows && from->focusedRow() < 0; }

private:
    int limit = 0;
};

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
template <class Row> void press(const auto& act, const Row& row) {       // a routine takes its row by value: it may be gone by then
    if constexpr (std::is_same_v<std::invoke_result_t<decltype(act), const Row&>, Routine>) runHere(std::invoke(act, row));
    else std::invoke(act, row);
}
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
        list_detail::press(act, pressed);
    }
};
}

template <class Source>
ScreenElement& ScreenElement::List(Words words, Source source, auto key, auto say, auto act) {
    auto& list = Plain(words);
    list.rows = std::make_unique<list_detail::Rows<Source, decltype(key), decltype(say), decltype(act)>>(
        std::move(source), std::move(key), std::move(say), std::move(act));
    auto tellsCount = [](const Text& name) { return name.zh.find("{0}") != name.zh.npos; };
    list.text = [=, &list] {
        Text name = words();
        return tellsCount(name) ? name(list.size()) : name;
    };
    list.control = [=, &list] {
        if (tellsCount(words())) return Text();
        int n = list.size();
        Text most = list.limit > 0 ? Text{"，上限{0}", ", Upper limit {0}"}(list.limit) : Text();
        return (n ? Text{"列表，共{0}项", " List, Total of {0} items"}(n) : Text{"列表空", " List, Empty"}) + most;
    };
    return list;
}

// What a pressed row opens. Its elements are asked of the row as it is now; once it is gone, they close by themselves.
template <class Row> struct RowDetails {
    ScreenElement *list, *section;

    std::optional<Row> row() const {
        int now = list->focusedRow();
        return now < 0 ? std::nullopt : std::optional(static_cast<const list_detail::RowsOf<Row>&>(*list->rows).at(now));
    }
    Words asked(auto say) const {                                   // of the row
        return [*this, say] {
            auto now = row();
            return now ? Text(std::invoke(say, *now)) : Text();
        };
    }
    ScreenElement& Plain(auto say) const { return section->Plain(asked(say)); }
    ScreenElement& Button(Words name, auto act) const {
        return section->Button(std::move(name), [*this, act] {
            if (auto now = row()) list_detail::press(act, *now);
        });
    }
    template <std::invocable<const Row&> Say> ScreenElement& Button(Say name, auto act) const { return Button(asked(name), act); }
    std::function<bool()> when(auto holds) const {                  // for .When and .Enabled
        return [*this, holds] {
            auto now = row();
            return now && std::invoke(holds, *now);
        };
    }
};
template <class Source> auto ScreenElement::List(Words words, Source source, auto key, auto say) {
    auto& list = List(std::move(words), std::move(source), std::move(key), std::move(say), [](auto&) {});
    list.opens = &Plain("").Hidden();
    return RowDetails<list_detail::RowOf<Source>>{&list, list.opens};
}
