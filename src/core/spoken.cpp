#include "core/spoken.hpp"

#include "core/text.hpp"

#include <algorithm>
#include <utility>

std::string WithoutColours(std::string text) {
    if (text.find("</color>") == std::string::npos) return text;
    replaceAll(text, "</color>", "");
    for (size_t at = 0; (at = text.find("<color=", at)) != std::string::npos;) {
        size_t end = text.find('>', at);
        if (end == std::string::npos) break;
        text.erase(at, end - at + 1);
    }
    return text;
}

std::string GetRichTextString(std::string text) {
    text = WithoutColours(std::move(text));
    replaceAll(text, "\n", Text::english ? ". " : "、");
    if (!Text::english) replaceAll(text, " ", "，");
    return text;
}

std::string ReplaceSymbol(std::string text) {
    replaceAll(text, "\n", Text::english ? ". " : "，");
    if (Text::english) return text;
    for (auto [symbol, said] : {std::pair{"(", "，"}, {")", "，"}, {"：", "，"}, {"+", "加"}, {"*", "乘"}, {"-", "减"}})
        replaceAll(text, symbol, said);
    for (size_t at; (at = text.find('%')) != std::string::npos;) {
        text.erase(at, 1);
        size_t digits = text.find_last_not_of("0123456789.", at ? at - 1 : 0);
        bool fromStart = at == 0 || digits == std::string::npos;
        if (at > 0) text.insert(fromStart ? 0 : digits + 1, "百分之");
    }
    return text;
}

double ReadingTime(const std::string& text) {           // figures take longer than they look
    auto digits = std::ranges::count_if(text, [](char c) { return c >= '0' && c <= '9'; });
    return length(text) * (Text::english ? 0.07 : 0.25) + double(digits) * (Text::english ? 0.3 : 0.1);
}
