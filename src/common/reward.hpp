#pragma once
#include "core/text.hpp"
#include "net/wire.hpp"

enum class Currency : u8;
struct HomePet;

// What has come of something, in the words of whoever tells it. The model knows it at once; the player hears it when no battle goes on.
// What comes while that still waits is added to it.
//     Report().thing(item, 3).money(Currency::coins, 500).line(note).tell();         "Got 3 Iron Ore", "Got 500 Immortal Coins"
class Report {
public:
    Report& gain(const Text& what, i64 count);          // {0} tells how many; of the same the sum, none isn't worth a word
    Report& thing(int item, i64 count, const Text& what = {"获得{0}个{1}", "Got {0} {1}{s}"});
    Report& money(Currency currency, i64 amount);       // or experience
    Report& won(const Text& text);                      // a sentence of its own
    Report& won(std::function<Text(i64 times)> what);   // the same, for all that come together
    Report& line(const Text& text);                     // what else is to be said with it
    Report& level(const Text& what, int now);           // of several the last counts
    Report& done(const Text& text) { return success = text, *this; }          // heard only where nothing else tells that it has worked
    void grows(HomePet& pet, int level, i32 exp);       // has these now; if that is another level, one is told, and hears it
    void tell() const;
    static bool hasJustCome();                          // words that the server says with it belong to it

private:
    struct Gain {
        std::function<Text(i64)> what;
        i64 count = 1;
        enum { isWon, isLevel, isSaid } kind = isWon;
    };
    std::vector<Gain> gains;
    Text success;
    Report& add(const Gain& gain);
    void add(const Report& more);
    Text words() const;
};

// One press, one sentence: whatever is reported while one of these lives is told together, once it has ended.
class OneReport {
public:
    OneReport();

private:
    std::shared_ptr<Report> all;
};
