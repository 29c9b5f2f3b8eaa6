#include "platform/mandarin.hpp"

#include "platform/characters.hpp"

#include <algorithm>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace {
using View = std::u32string_view;

struct Sign {
    char32_t written;
    View said;
};
constexpr Sign signs[] = {
    {U'+', U"加"}, {U'*', U"乘"}, {U'×', U"乘"}, {U'÷', U"除以"}, {U'/', U"斜杠"}, {U'\\', U"反斜杠"}, {U'=', U"等于"}, {U'&', U"和"}, {U'#', U"井号"},
    {U'@', U"艾特"}, {U'%', U"百分号"}, {U'~', U"到"}, {U'°', U"度"}, {U'℃', U"度"}, {U'$', U"美元"}, {U'¥', U"元"}, {U'の', U"的"},
    // Narrow signs are no pauses to that voice
    {U',', U"，"}, {U';', U"；"}, {U':', U"："}, {U'.', U"。"}, {U'!', U"！"}, {U'?', U"？"}, {U'-', U"，"}, {U'|', U"，"}, {U'—', U"，"}, {U'–', U"，"},
};

// A character, how it is read, and the words in which it is; without words, everywhere else.
struct Reading {
    char32_t character;
    View pinyin, words;
};
constexpr Reading readings[] = {
#include "platform/readings.inc"
};

bool isDigit(char32_t c) { return c >= '0' && c <= '9'; }
bool among(View all, char32_t c) { return c && all.find(c) != all.npos; }

std::u32string singly(View digits) {
    std::u32string out;
    for (char32_t digit : digits) out += U"零一二三四五六七八九"[digit - '0'];
    return out;
}

// 100086 is 十万零八十六.
std::u32string number(View digits) {
    static constexpr View units[] = {U"", U"十", U"百", U"千"}, groups[] = {U"", U"万", U"亿", U"万亿"};
    if ((digits[0] == '0' && digits.size() > 1) || digits.size() > 16) return singly(digits);
    std::u32string out;
    bool skipped = false, any = false;                  // a zero before this digit; a digit in this group
    for (size_t i = 0; i < digits.size(); ++i) {
        size_t place = digits.size() - 1 - i;
        if (digits[i] == '0') skipped = true;
        else {
            if (std::exchange(skipped, false) && !out.empty()) out += U'零';
            if (digits[i] != '1' || place % 4 != 1 || !out.empty()) out += singly(digits.substr(i, 1));         // 十二, yet 一百一十二
            out += units[place % 4];
            any = true;
        }
        if (place % 4 == 0 && std::exchange(any, false)) out += groups[place / 4];
    }
    return out.empty() ? U"零" : out;
}

// Reads figures from left to right and writes them as words.
struct Figures {
    View text;
    size_t at = 0;
    std::u32string out = {};

    char32_t ahead(size_t by) const { return at + by < text.size() ? text[at + by] : 0; }
    char32_t before() const { return at ? text[at - 1] : 0; }

    size_t digitsAt(size_t by) const {
        size_t count = 0;
        while (isDigit(ahead(by + count))) ++count;
        return count;
    }

    bool date() {                                       // 2030-03-01, 2030/3/1
        char32_t line = ahead(4);
        size_t month = digitsAt(5), day = digitsAt(6 + month);
        auto fits = [](size_t digits) { return digits == 1 || digits == 2; };
        if (digitsAt(0) != 4 || (line != '-' && line != '/') || line != ahead(5 + month) || !fits(month) || !fits(day)) return false;
        auto part = [&](size_t by, size_t size) {
            View digits = text.substr(at + by, size);
            return number(digits.substr(digits[0] == '0' && size > 1));
        };
        out += singly(text.substr(at, 4)) + U"年" + part(5, month) + U"月" + part(6 + month, day) + U"日";
        at += 6 + month + day;
        return true;
    }

    void figure() {
        std::u32string whole(text.substr(at, digitsAt(0))), said;
        char32_t earlier = before();
        at += whole.size();
        while (whole.size() <= 12 && ahead(0) == ',' && digitsAt(1) == 3) {         // 1,234,567
            whole += text.substr(at + 1, 3);
            at += 4;
        }
        bool fraction = ahead(0) == '.' && digitsAt(1);
        if (whole == U"2" && !fraction && earlier != U'第' && among(U"个只次件条位名张把天种匹倍年", ahead(0))) said = U"两";
        else said = ahead(0) == U'年' && whole.size() == 4 ? singly(whole) : number(whole);
        while (ahead(0) == '.' && digitsAt(1)) {
            size_t count = digitsAt(1);
            said += U"点" + singly(text.substr(at + 1, count));
            at += 1 + count;
        }
        if (ahead(0) == '%') {
            ++at;
            said = U"百分之" + said;
        }
        out += said;
    }

    void sign() {
        char32_t c = text[at], last = before();
        bool joins = isDigit(last) && isDigit(ahead(1));
        auto known = std::ranges::find(signs, c, &Sign::written);
        if (c == '-' && isDigit(ahead(1))) out += joins ? U"到" : last >= 0x3400 && last < 0xA000 ? U"减" : U"负";
        else if (c == ':' && joins) out += U'，';
        else if (known != std::end(signs)) out += known->said;
        else out += c;
        ++at;
    }

    std::u32string read() {
        while (at < text.size())
            if (!isDigit(text[at])) sign();
            else if (!date()) figure();
        return std::move(out);
    }
};

View readingOf(View text, size_t at) {
    static const auto known = [] {
        std::unordered_map<char32_t, std::vector<const Reading*>> known;
        for (auto& reading : readings) known[reading.character].push_back(&reading);
        return known;
    }();
    auto rows = known.find(text[at]);
    if (rows == known.end()) return {};
    for (auto* row : rows->second) {
        if (row->words.empty()) return row->pinyin;
        for (size_t from = 0, end; from < row->words.size(); from = end + 1) {
            end = std::min(row->words.find(U' ', from), row->words.size());
            View word = row->words.substr(from, end - from);
            size_t inside = word.find(text[at]);
            if (inside <= at && text.substr(at - inside, word.size()) == word) return row->pinyin;
        }
    }
    return {};
}
}

std::u32string forMandarin(const std::u32string& text) {
    std::u32string words = Figures{text}.read(), out;
    std::ranges::transform(words, words.begin(), simplified);
    for (size_t at = 0; at < words.size(); ++at)
        if (auto pinyin = readingOf(words, at); !pinyin.empty()) out += U" " + std::u32string(pinyin) + U" ";
        else out += words[at];
    return out;
}
