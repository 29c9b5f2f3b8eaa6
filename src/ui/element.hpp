#pragma once
#include "core/routine.hpp"
#include "core/text.hpp"
#include "ui/goal.hpp"

#include <memory>
#include <optional>

// What is typed into a field.
struct Entry {
    std::string text = {};
    int limit = 0;                              // characters; 0 is no limit
    bool hidden = false, digits = false;        // a password; numbers only
    bool mayBeEmpty = false;                    // where a question or a form needs the others
    std::function<void()> ended = {};           // where Return leads, if not back to the field

    void sent(const std::string& words) {       // and begins anew, unless he is writing something else already
        if (text == words) text.clear();
    }
};

void runHere(Routine routine);                          // with the screen that the player is on
void perform(auto& act, const auto&... rows) {          // what a pressed element does; a routine runs here
    if constexpr (std::is_same_v<std::invoke_result_t<decltype(act), decltype(rows)...>, Routine>) runHere(held(act, rows...));
    else std::invoke(act, rows...);
}

// The rows of a list, asked for anew at each gesture.
struct ListRows {
    virtual ~ListRows() = default;
    virtual int ask() = 0;                          // how many there are now; what follows speaks of these
    virtual std::string key(int row) const = 0;     // tells rows apart, so that the focus stays on its row when the list changes
    virtual Text say(int row) const = 0;
    virtual void press(int row) const = 0;
};
template <class Row> class RowElement;

// One spoken element of a screen. Words, states and rows are asked for when they are spoken, so nothing is ever refreshed.
class ScreenElement {
public:
    struct Step : std::function<void()> {               // what a pressed element does; a routine runs with the screen
        Step() = default;
        Step(std::function<void()> act) : function(std::move(act)) {}
        template <std::invocable Act> Step(Act act) : function([act = std::move(act)]() mutable { perform(act); }) {}
    };

    // What a screen is built of. Each adds a child and gives it, so that more can be said of it: elements.Button(…).Detail(…);
    ScreenElement& Plain(Words words, Step act = {});
    ScreenElement& Button(Words words, Step act);
    ScreenElement& Toggle(Words words, std::function<bool()> state, std::function<void(bool)> set);
    ScreenElement& AskedToggle(Words words, std::function<bool()> state, std::function<Routine(bool)> ask);     // says its state when answered
    ScreenElement& Input(Words words, Entry& field);
    // Its value is 0 to 10, and said for {0} when one goes inside.
    ScreenElement& Slider(Words words, const Text& inside, std::function<int()> value, std::function<void(int)> set);

    // rows() is asked at each gesture; key tells its rows apart: a member or a function. Words with {0} tell how many there are.
    template <class Source> ScreenElement& List(Words words, Source rows, auto key, auto say, auto act);
    // A pressed row opens what is added to the result: auto thing = List(…); thing.Plain(about); thing.Button(name, act);
    template <class Source> auto List(Words words, Source rows, auto key, auto say);

    ScreenElement& Detail(Words words) { return detail = std::move(words), *this; }                     // said on demand
    ScreenElement& When(std::function<bool()> holds) { return shown = std::move(holds), *this; }        // else it isn't there
    ScreenElement& Enabled(std::function<bool()> holds) { return enabled = std::move(holds), *this; }   // else it can't be pressed
    ScreenElement& Before(std::function<Routine()> ask) { return before = std::move(ask), *this; }      // one goes inside once it has ended
    ScreenElement& Anew() { return beginsAnew = true, *this; }                                          // one begins with its first child each time
    ScreenElement& Hidden() { return reach = Reach::jumped, *this; }
    ScreenElement& TouchOnly() { return reach = Reach::touched, *this; }
    ScreenElement& Seen(Words words) { return seen = std::move(words), *this; }                         // stands in the picture instead
    ScreenElement& Columns(int count) { return columns = count, *this; }
    ScreenElement& Limit(int most) { return Limit([most] { return most; }); }          // a list says how many it can hold
    ScreenElement& Limit(std::function<int()> most) { return limit = std::move(most), *this; }

    // What it is. A screen sets here what the functions above don't.
    enum class Reach { walked, touched, jumped };       // touched: drawn, but met by fingers only; jumped: only JumpToLayer leads here

    Words text, detail, seen;
    Step press, back;                                   // back: what the back gesture does here instead of leaving
    std::function<Text()> control;                      // the spoken name of the kind of control, with its state
    std::function<bool()> shown, enabled, on;           // on: a toggle's state, or whether it is the chosen one of several
    std::function<Routine()> before;                    // what must be known before one goes inside
    std::function<Text(int)> slide;                     // left and right change a value while the focus is inside; gives the new one
    std::function<int()> value;                         // that value, 0 to 10
    Entry* entry = nullptr;
    std::unique_ptr<ListRows> rows;
    Reach reach = Reach::walked;
    int columns = 1;                                    // a board is drawn and touched as a grid
    bool answersLater = false;                          // a toggle that says itself what has come of it: the server decides, say
    ScreenElement* opens = nullptr;                     // a list's hidden section, which its rows open
    bool entersOnlyList = true;                         // where it holds nothing but one list, one begins with the first row; false: with the list's name
    bool standsIn = false;                              // for what hasn't come yet: whoever is here hears that as soon as it is there
    bool beginsAnew = false;                            // else one goes on inside where one was, in such a section with another row as well

    std::vector<std::unique_ptr<ScreenElement>> children;
    ScreenElement* parent = nullptr;

    // Where the focus is in it, kept while that is elsewhere
    int current = -1;                                   // the focused child or row
    std::string currentKey;
    int touched = -1;                                   // where a finger went; keys may pass over that
    ScreenElement* from = nullptr;                      // where back leads after a jump to here
    bool asked = false;                                 // what must be known before is known
    Goal goal;                                          // of whoever presses it, on this row or that

    bool usable() const { return !enabled || enabled(); }
    bool isShown() const { return !shown || shown(); }
    Text selected() const { return on() ? Text{"已选择", "Selected"} : Text{"未选择", "Not selected"}; }

    // What a level knows of its children or rows.
    int size() const { return rows ? rows->ask() : int(children.size()); }
    bool touches(int child) const { return rows || (children[child]->reach != Reach::jumped && children[child]->isShown()); }
    bool skips(int child) const { return !touches(child) || (!rows && children[child]->reach == Reach::touched); }
    int settle();                                       // finds the focused row again after the rows have changed; gives size()
    int focusedRow() const;                             // −1 once it is gone
    int find(int size) const;                           // the same, of the rows that were asked for last
    bool orphan() const { return reach == Reach::jumped && from && from->rows && from->focusedRow() < 0; }
    bool holdsAnything() const;                         // that keys can meet now
    bool leadsInside() const { return rows || before || holdsAnything(); }
    ScreenElement* onlyList() const;                    // the one that is entered at once: there is nothing else to meet, and rows in it
    void forget();                                      // where the focus was inside

private:
    std::function<int()> limit;
    ScreenElement& list(Words words, std::unique_ptr<ListRows> rows);
};
