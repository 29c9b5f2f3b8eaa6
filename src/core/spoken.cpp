#include "core/spoken.hpp"

#include "core/text.hpp"
#include "platform/reading.hpp"

#include <algorithm>
#include <utility>

std::string WithoutColours(std::string text) {
    if (text.find("</color>") == text.npos) return text;
    replaceAll(text, "</color>", "");
    std::string out;
    size_t from = 0;
    for (size_t at, end; (at = text.find("<color=", from)) != text.npos && (end = text.find('>', at)) != text.npos; from = end + 1) out.append(text, from, at - from);
    return out.append(text, from);
}

namespace {
// Where a mark stands already, no other pause is needed.
void pause(std::string& text, const char* at, const char* by) {
    for (std::string mark : {"。", "！", "？", "；", "：", "，", "、", ".", "!", "?", ";", ":", ","}) {
        replaceAll(text, mark + at, Text::english ? mark + " " : mark);
        if (!Text::english) replaceAll(text, at + mark, mark);
    }
    replaceAll(text, at, by);
}
}

std::string GetRichTextString(std::string text) {
    text = WithoutColours(std::move(text));
    pause(text, "\n", Text::english ? ". " : "、");
    if (Text::english) return text;
    auto isEnglish = [](char letter) { return letter >= '!' && letter <= '~'; };
    auto isDigit = [](char letter) { return letter >= '0' && letter <= '9'; };
    for (size_t i = 1; i + 1 < text.size(); ++i)        // between English words a blank is none
        if (text[i] == ' ' && isEnglish(text[i - 1]) && isEnglish(text[i + 1]) && !(isDigit(text[i - 1]) && isDigit(text[i + 1]))) text[i] = '\t';
    pause(text, " ", "，");
    std::ranges::replace(text, '\t', ' ');
    return text;
}

std::string ReplaceSymbol(std::string text) {
    pause(text, "\n", Text::english ? ". " : "，");
    if (Text::english) return text;
    for (auto [symbol, said] : {std::pair{"(", "，"}, {")", "，"}, {"：", "，"}, {"+", "加"}, {"*", "乘"}, {"-", "减"}})
        replaceAll(text, symbol, said);
    std::string out;
    size_t said = 0;                                    // "5%" as "percent 5"
    for (size_t i = 0; i < text.size(); ++i)
        if (text[i] != '%') out += text[i];
        else if (i && text[i - 1] != '%') {
            out.insert(std::max(said, out.find_last_not_of("0123456789.") + 1), "百分之");
            said = out.size();
        }
    return out;
}

std::string ForTheVoice(std::string text) { return GetRichTextString(ReplaceSymbol(std::move(text))); }

double ReadingTime(const std::string& text) { return ReadingTime(text, {.english = Text::english}); }
