#include "platform/english.hpp"

#include <algorithm>
#include <optional>
#include <string_view>

namespace {
using View = std::u32string_view;

struct Short {
    View written, said;
};
constexpr Short shorts[] = {
    {U"EP", U"rage"}, {U"EXP", U"experience"}, {U"Exp", U"experience"}, {U"VIP", U"V I P"}, {U"Lv", U"level"}, {U"LV", U"level"}, {U"Atk", U"attack"},
    {U"ATK", U"attack"}, {U"Def", U"defense"}, {U"DEF", U"defense"}, {U"Spd", U"speed"}, {U"SPD", U"speed"}, {U"STR", U"strength"}, {U"Enh", U"strength"},
    {U"RES", U"resistance"}, {U"Attr", U"attributes"}, {U"Apt", U"aptitude"}, {U"Qual", U"aptitude"}, {U"Adv", U"advanced"}, {U"dmg", U"damage"},
    {U"Msg", U"message"}, {U"Use", U"Yooz"}, {U"mins", U"minutes"}, {U"secs", U"seconds"}, {U"VS", U"versus"}, {U"vs", U"versus"},
};
constexpr Short names[] = {                             // of people and places, by how they sound
    {U"Yuxu", U"Yoo-shoo"}, {U"Yuehua", U"Yoo-eh-wah"}, {U"Chaoyin", U"Chow-yin"}, {U"Huoyun", U"Hoe-yoon"}, {U"Ningguang", U"Ning-gwahng"},
    {U"Changle", U"Chahng-luh"}, {U"Xiaoman", U"Shau-mahn"}, {U"Qinghe", U"Ching-huh"}, {U"Xingzhou", U"Shing-joe"}, {U"Wanqing", U"Wahn-ching"},
    {U"Qin", U"Chin"}, {U"Mo", U"Maw"}, {U"Changfeng", U"Chahng-fung"}, {U"Hanshan", U"Hahn-shahn"}, {U"Qiao", U"Chee-ow"}, {U"Xinghe", U"Shing-huh"},
    {U"Wei", U"Way"}, {U"Baisui", U"By-sway"}, {U"Ji", U"Jee"}, {U"Ruchu", U"Roo-choo"}, {U"Dahai", U"Dah-high"}, {U"Dasheng", U"Dah-shung"},
    {U"Duan", U"Dwahn"}, {U"Yidao", U"Ee-dow"}, {U"Cui", U"Sway"}, {U"Qianshan", U"Chee-en-shahn"}, {U"Yan", U"Yen"}, {U"Beilai", U"Bay-lie"},
    {U"Mancang", U"Mahn-tsahng"}, {U"Ruolan", U"Roe-lahn"}, {U"Sangeng", U"Sahn-gung"}, {U"Yuan", U"Yoo-en"}, {U"Jiujiu", U"Joe-joe"},
    {U"Manjian", U"Mahn-jee-en"}, {U"Chunlai", U"Choon-lie"}, {U"Yuanyuan", U"Yoo-en-yoo-en"}, {U"Banxian", U"Bahn-shee-en"}, {U"Xu", U"Shoo"},
    {U"Wendi", U"When-dee"}, {U"Buyu", U"Boo-yoo"}, {U"Ke", U"Kuh"}, {U"Doudou", U"Doe-doe"}, {U"Rufeng", U"Roo-fung"}, {U"Xia", U"Shah"}, {U"Chan", U"Chahn"},
    {U"Xie", U"Shee-eh"}, {U"Qian", U"Chee-en"}, {U"Jue", U"Joo-eh"}, {U"Zhi", U"Jirr"}, {U"Qi", U"Chee"}, {U"Qilin", U"Chee-lin"}, {U"Xiaoyu", U"Shau-yoo"}, {U"Qiuyue", U"Chew-yoo-eh"},
    {U"Xueqin", U"Shoo-eh-chin"}, {U"Xiang", U"Shee-ahng"}, {U"Zhang", U"Jahng"}, {U"Guo", U"Gwaw"}, {U"Chang", U"Chahng"},
};
constexpr View months[] = {U"January", U"February", U"March", U"April", U"May", U"June", U"July", U"August", U"September", U"October", U"November", U"December"};

bool isDigit(char32_t c) { return c >= '0' && c <= '9'; }
bool isLetter(char32_t c) { return ((c | 0x20) >= 'a' && (c | 0x20) <= 'z') || (c >= 0xC0 && c < 0x2000 && c != U'×' && c != U'÷'); }

struct Sentence {
    View text;
    size_t at = 0;
    std::u32string out = {};

    char32_t ahead(size_t by) const { return at + by < text.size() ? text[at + by] : 0; }
    size_t run(bool (*is)(char32_t), size_t by = 0) const {
        size_t count = 0;
        while (is(ahead(by + count))) ++count;
        return count;
    }
    std::u32string number(size_t by, size_t size) const {           // without zeros before it
        while (size > 1 && ahead(by) == '0') ++by, --size;
        return std::u32string(text.substr(at + by, size));
    }

    void word() {
        View written = text.substr(at, run(isLetter));
        auto known = std::ranges::find(shorts, written, &Short::written), name = std::ranges::find(names, written, &Short::written);
        bool isCounted = at && isDigit(text[at - 1]);
        at += written.size();
        if (isCounted && written == U"x") out += U" times";
        else if (isCounted && written == U"k") out += U" thousand";
        else if (written == U"No" && ahead(0) == '.' && ahead(1) == ' ' && isDigit(ahead(2))) out += U"number", ++at;           // else it says no
        else if (name != std::end(names)) out += name->said;
        else if (known == std::end(shorts)) out += written;
        else {
            out += known->said;
            if (ahead(0) == '.' && (isDigit(ahead(1)) || (known->said == U"level" && ahead(1) == ' '))) ++at;            // Lv. 4
            if (isDigit(ahead(0))) out += ' ';
        }
    }

    // 2030-03-01 is March 1, 2030; 03-01 10:30 and 03/01 10:30 are March 1, 10:30.
    bool date() {
        size_t year = run(isDigit) == 4 ? 5 : 0, month = run(isDigit, year), day = run(isDigit, year + month + 1), size = year + month + 1 + day;
        char32_t sign = ahead(year + month);
        bool hasHour = ahead(size) == ' ' && run(isDigit, size + 1) == 2 && ahead(size + 3) == ':';
        if ((sign != '-' && sign != '/') || (year ? ahead(4) != sign : !hasHour) || month < 1 || month > 2 || day < 1 || day > 2) return false;
        int which = std::stoi(std::string(text.begin() + long(at + year), text.begin() + long(at + year + month)));
        if (which < 1 || which > 12) return false;
        out.append(months[which - 1]).append(U" ").append(number(year + month + 1, day));
        if (year) out.append(U", ").append(text.substr(at, 4));
        if (hasHour) out += ',';
        at += size;
        return true;
    }

    void figure() {
        char32_t before = at ? text[at - 1] : 0;
        if (before != '-' && before != '/' && before != '.' && date()) return;
        size_t size = run(isDigit), next = run(isDigit, size + 1);
        char32_t sign = ahead(size), after = ahead(size + 1 + next);
        if (text.substr(at).starts_with(U"00:00") && !isDigit(ahead(5)) && ahead(5) != ':') {
            out += U"midnight";
            at += 5;
            return;
        }
        out += text.substr(at, size);
        at += size;
        bool isPair = next && before != sign && after != sign;
        if (isPair && sign == '/') out += U" of ", ++at;
        else if (isPair && sign == '-') out += U" to ", ++at;
        else if (isPair && sign == '*') out += U" by ", ++at;
        else if (isPair && sign == ':' && next == 2 && ahead(1) == '0') {              // 20:00, 9:05
            out += ahead(2) == '0' ? U" o'clock" : U" oh ";
            at += 2;
            if (ahead(0) == '0') ++at;
        }
    }

    void sign() {
        out += text[at++];
        char32_t last = out.back(), next = ahead(0);
        bool joined = isLetter(next) || (isDigit(next) && at > 1 && !isDigit(text[at - 2]));
        if (View(U",;:!?").find(last) != View::npos && joined) out += ' ';             // else there is no pause, or the sign is named
    }
};
}

std::u32string forEnglish(const std::u32string& text) {
    Sentence all{text};
    while (all.at < text.size())
        if (isLetter(text[all.at])) all.word();
        else if (isDigit(text[all.at])) all.figure();
        else all.sign();
    return std::move(all.out);
}
