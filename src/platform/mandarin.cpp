#include "platform/mandarin.hpp"

#include "platform/characters.hpp"

#include <algorithm>
#include <array>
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
    {U'+', U"加"}, {U'*', U"乘"}, {U'×', U"乘"}, {U'÷', U"除以"}, {U'/', U"斜杠"}, {U'\\', U"反斜杠"}, {U'=', U"等于"}, {U'>', U"大于"}, {U'&', U"和"}, {U'#', U"井号"},
    {U'@', U"艾特"}, {U'%', U"百分号"}, {U'~', U"到"}, {U'°', U"度"}, {U'℃', U"度"}, {U'$', U"美元"}, {U'¥', U"元"}, {U'の', U"的"},
    // Narrow signs are no pauses to that voice
    {U',', U"，"}, {U';', U"；"}, {U':', U"："}, {U'.', U"。"}, {U'!', U"！"}, {U'?', U"？"}, {U'-', U"，"}, {U'|', U"，"}, {U'—', U"，"}, {U'–', U"，"},
};

// A character, how it is read, and the words in which it is, of which the longest counts; without words, everywhere else.
struct Reading {
    char32_t character;
    View pinyin, words;
};
constexpr Reading readings[] = {
#include "platform/readings.inc"
};
constexpr View doubled =
#include "platform/doubled.inc"
    ;
constexpr View falling =
#include "platform/falling.inc"
    ;

// What is counted: 2 is 两 before it, and 1 changes its tone.
constexpr View counted[] = {U"个", U"只", U"次", U"件", U"条", U"位", U"名", U"张", U"把", U"天", U"种", U"匹", U"倍", U"年", U"分", U"小时", U"秒", U"点", U"项", U"元",
                            U"题", U"道", U"场", U"页", U"份", U"块", U"封", U"颗", U"枚", U"瓶", U"人", U"字", U"周", U"米", U"关", U"头", U"尊", U"格", U"回合", U"仙币", U"仙石",
                            U"灵石", U"金币", U"层", U"轮", U"局", U"句", U"片", U"步", U"样", U"家", U"毫秒"};

bool isDigit(char32_t c) { return c >= '0' && c <= '9'; }
bool isChinese(char32_t c) { return c >= 0x3400 && c < 0xA000; }
bool among(View all, char32_t c) { return c && all.find(c) != all.npos; }

std::u32string singly(View digits) {
    std::u32string out;
    for (char32_t digit : digits) out += U"零一二三四五六七八九"[digit - '0'];
    return out;
}

// 100086 is 十万零八十六, 22000 两万二千.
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
            bool isPair = i == 0 && digits[0] == '2' && place > 2 && (place % 4 == 3 || place % 4 == 0);
            if (isPair) out += U'两';
            else if (digits[i] != '1' || place % 4 != 1 || !out.empty()) out += singly(digits.substr(i, 1));    // 十二, yet 一百一十二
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

    bool date() {                                       // 2030-03-01, 2030/3/1, and without a year before an hour: 03-01 10:30
        size_t year = digitsAt(0) == 4 ? 5 : 0, month = digitsAt(year), day = digitsAt(year + month + 1), size = year + month + 1 + day;
        char32_t line = ahead(year + month);
        auto fits = [](size_t digits) { return digits == 1 || digits == 2; };
        bool hasHour = ahead(size) == ' ' && digitsAt(size + 1) == 2 && ahead(size + 3) == ':';
        if ((line != '-' && line != '/') || (year ? ahead(4) != line : !hasHour) || !fits(month) || !fits(day)) return false;
        auto part = [&](size_t by, size_t size) {
            View digits = text.substr(at + by, size);
            return number(digits.substr(digits[0] == '0' && size > 1));
        };
        if (year) out += singly(text.substr(at, 4)) + U"年";
        out += part(year, month) + U"月" + part(year + month + 1, day) + U"日";
        at += size;
        return true;
    }

    // 两个, yet 第二个, 十点二分 and 二分之一
    bool counts(char32_t earlier) const {
        View next = text.substr(at);
        return !among(U"第点时", earlier) && ahead(1) != U'之' && std::ranges::any_of(counted, [=](View word) { return next.starts_with(word); });
    }

    bool fullHour() {                                    // 16点00分
        size_t end = text.find_first_not_of('0', at);
        if (!among(U"点时", before()) || end == at || end == text.npos || text[end] != U'分' || text.substr(end).starts_with(U"分钟")) return false;
        out += U'整';
        at = end + 1;
        return true;
    }

    std::u32string whole() {
        std::u32string digits(text.substr(at, digitsAt(0)));
        at += digits.size();
        if (digits.size() == 2 && digits[0] == '0' && among(U"月日时点", ahead(0))) return digits.substr(1);
        for (; digits.size() <= 12 && ahead(0) == ',' && digitsAt(1) == 3; at += 4) digits += text.substr(at + 1, 3);          // 1,234,567
        return digits;
    }

    std::u32string fraction() {                         // nothing of 10.0; 1.0.2 is a version
        std::u32string said;
        bool isZero = true, isVersion = false;
        for (size_t count; ahead(0) == '.' && (count = digitsAt(1)); at += 1 + count) {
            View digits = text.substr(at + 1, count);
            isVersion = !said.empty();
            isZero = isZero && digits.find_first_not_of('0') == digits.npos;
            said += U"点" + singly(digits);
        }
        return isZero && !isVersion ? U"" : said;
    }

    void figure() {
        char32_t earlier = before();
        std::u32string digits = whole(), rest = fraction(), said;
        if (digits == U"1" && rest.empty() && !counts(earlier)) said = U"壹";             // which never changes its tone
        else if (digits == U"2" && rest.empty() && counts(earlier)) said = U"两";
        else said = (ahead(0) == U'年' && digits.size() == 4 ? singly(digits) : number(digits)) + rest;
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
        bool isNegative = !isChinese(last) || std::ranges::count(std::u32string_view(U"加减以于"), last);          // 3减-5等于8
        if (c == '-' && isDigit(ahead(1))) out += joins ? U"到" : isNegative ? U"负" : U"减";
        else if ((c == ':' && joins) || (c == '/' && isChinese(last) && isChinese(ahead(1)))) out += U'，';
        else if (c == '/' && joins) out += U"，共";      // 80/120
        else if (known != std::end(signs)) out += known->said;
        else out += c;
        ++at;
    }

    std::u32string read() {
        while (at < text.size())
            if (!isDigit(text[at])) sign();
            else if (!date() && !fullHour()) figure();
        return std::move(out);
    }
};

// 冠guan1冕mian3 is the word 冠冕, and each of its characters may have its syllable.
using Syllables = std::array<View, 2>;
const std::unordered_map<View, Syllables>& doubledWords() {
    static const auto words = [] {
        static std::u32string written;                  // the words without their syllables
        std::vector<Syllables> said;
        for (size_t at = 0; at < doubled.size(); ++at) {
            if (!isChinese(doubled[at])) continue;
            size_t end = std::min(doubled.find_first_not_of(U"abcdefghijklmnopqrstuvwxyz12345", at + 1), doubled.size());
            if (written.size() % 2 == 0) said.emplace_back();
            said.back()[written.size() % 2] = doubled.substr(at + 1, end - at - 1);
            written += doubled[at];
        }
        std::unordered_map<View, Syllables> words;
        for (size_t i = 0; i < said.size(); ++i) words[View(written).substr(2 * i, 2)] = said[i];
        return words;
    }();
    return words;
}

View readingOf(View text, size_t at) {
    static const auto known = [] {
        std::unordered_map<char32_t, std::vector<const Reading*>> known;
        for (auto& reading : readings) known[reading.character].push_back(&reading);
        return known;
    }();
    View found;
    size_t longest = 0;
    for (size_t inside : {0, 1})
        if (auto word = inside > at ? doubledWords().end() : doubledWords().find(text.substr(at - inside, 2)); word != doubledWords().end())
            if (View syllable = word->second[inside]; !syllable.empty() && !longest) found = syllable, longest = 2;
    auto rows = known.find(text[at]);
    if (rows == known.end()) return found;
    for (auto* row : rows->second) {
        if (row->words.empty() && !longest) return row->pinyin;
        for (size_t from = 0, end; from < row->words.size(); from = end + 1) {
            end = std::min(row->words.find(U' ', from), row->words.size());
            View word = row->words.substr(from, end - from);
            if (size_t inside = word.find(text[at]); word.size() > longest && inside <= at && text.substr(at - inside, word.size()) == word)
                found = row->pinyin, longest = word.size();
        }
    }
    return found;
}

// 一 and 不 change with what follows them: yi2 ge4, yi4 tian1, bu2 yong4; between the same verb twice they are light. What is counted
// or numbered keeps its yi1.
View changed(View text, size_t at) {
    constexpr View digits = U"零一二三四五六七八九十", bigger = U"百千万亿", numbered = U"级月号日楼等线区班";
    auto near = [=](size_t by) { return at + by < text.size() ? text[at + by] : 0; };
    char32_t c = text[at], last = at ? text[at - 1] : 0, next = near(1);
    bool isOne = c == U'一';
    if ((!isOne && c != U'不') || !isChinese(next)) return {};
    if (last == next && next != c && next != U'点') return isOne ? U"yi5" : U"bu5";
    if (isOne && !among(bigger, next)) {
        if (among(digits, last) || among(bigger, last) || among(U"点第初周期统唯之其专", last)) return U"yi1";
        if (among(digits, next) || among(numbered, next) || (next == U'点' && among(digits, near(2)))) return U"yi1";
    }
    View after = readingOf(text, at + 1);
    bool falls = after.empty() ? among(falling, next) : after.ends_with(U'4');
    return isOne ? falls ? U"yi2" : U"yi4" : falls ? U"bu2" : View();
}
}

std::u32string forMandarin(const std::u32string& text) {
    std::u32string words = Figures{text}.read(), out;
    std::ranges::transform(words, words.begin(), [](char32_t c) { return c == U'徵' ? c : simplified(c); });         // a note of the scale
    for (size_t at = 0; at < words.size(); ++at) {
        View pinyin = readingOf(words, at);
        if (pinyin.empty()) pinyin = changed(words, at);
        if (pinyin.empty()) out += words[at];
        else out += U" " + std::u32string(pinyin) + U" ";
    }
    return out;
}
