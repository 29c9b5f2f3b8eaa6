#pragma once
#include "core/text.hpp"
#include "net/wire.hpp"

// What was won or lost. The model knows it at once; the player hears it in one message when no battle goes on.
//     Report().gain({"仙币{0}", "Immortal Coin {0}"}, coins).line(note).tell();
class Report {
public:
    Report& line(const Text& text);
    Report& gain(const Text& text, i64 count);          // nothing gained is not worth a word
    void tell() const;

private:
    Text words;
};
