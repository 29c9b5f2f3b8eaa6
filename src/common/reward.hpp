#pragma once
#include "core/text.hpp"
#include "net/wire.hpp"

enum class Currency : u8;
struct HomePet;

// What was won or lost. The model knows it at once; the player hears it when no battle goes on, in one sentence, the best of it first.
// What comes while that still waits is added to it.
//     Report().thing(item, 3).money(Currency::coins, 500).line(note).tell();         "Got 3 Iron Ore, 500 Immortal Coins"
class Report {
public:
    enum class Worth { next, rare, thing, money, rest, sentence, level };         // first and last come sentences: "Next: …", "Fire Fox got {0} experience", "Fire Fox has level {0}"
    Report& gain(const Text& what, i64 count, Worth worth = Worth::rest);         // {0} tells how many; none isn't worth a word
    Report& thing(int item, i64 count);
    Report& money(Currency currency, i64 amount);       // or experience
    Report& line(const Text& text);                     // a sentence that stands behind them
    Report& next(const Text& text) { return gain(text, 1, Worth::next); }         // what to do now, or what was said: before them
    Report& done(const Text& text);                     // "Claimed": heard only where nothing else tells that it has worked
    Report& level(const Text& what, int now) { return gain(what, now, Worth::level); }          // of several the last counts
    bool grows(HomePet& pet, int level, i32 exp);       // has these now; if that is another level, one is told, and hears it
    void tell() const;

private:
    struct Gain {
        Worth worth;
        std::function<Text(i64)> what;
        i64 count;
    };
    std::vector<Gain> gains;
    Text success;
    void add(const Gain& gain);
    void add(const Report& more);
    Text words() const;
};

// One press, one sentence: whatever is reported while some of these live is told together, once the last has ended. A door's routine
// that belongs to the same press takes one: Routine claim(OneReport).
class OneReport {
public:
    OneReport();

private:
    std::shared_ptr<Report> all;
};
