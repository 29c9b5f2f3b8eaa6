/*
 * Splits a text into stretches for a Chinese or an English voice, each with the pause that follows
 * it. The text is cleaned and codes are spelled out; then letters decide the voice, while figures
 * and signs wait in loose until the next letter or the end. Where the voice changes, figures go to
 * the one of the game's language. A text of signs alone is replaced by their names. There is
 * always at least one stretch, even for an empty text.
 */
#include "platform/stretches.hpp"

#include "platform/characters.hpp"
#include "platform/english.hpp"
#include "platform/mandarin.hpp"

#include <algorithm>

namespace {
constexpr size_t longest = 1000;            // characters that a voice is given at once

enum class Script { none, chinese, latin };
Script scriptOf(char32_t c) {               // none: figures and signs, which both voices say
    // Han characters, and の, which is thereby left to the Chinese voice.
    if ((c >= 0x3400 && c < 0xA000) || (c >= 0xF900 && c < 0xFB00) || (c >= 0x20000 && c < 0x40000) || c == U'の') return Script::chinese;
    // Setting bit 0x20 makes capitals small. All from 0xC0 to 0x1FFF but × and ÷ counts as latin,
    // so Greek and Cyrillic go to the English voice, too.
    bool latin = ((c | 0x20) >= 'a' && (c | 0x20) <= 'z') || (c >= 0xC0 && c < 0x2000 && c != U'×' && c != U'÷');
    return latin ? Script::latin : Script::none;
}
bool among(std::u32string_view all, char32_t c) { return all.find(c) != all.npos; }

bool isSeen(char32_t c) {                   // marks that only change how a text is drawn have no sound
    auto within = [c](char32_t first, char32_t last) { return c >= first && c <= last; };
    return !(within(0x300, 0x36F) || within(0x200B, 0x200F) || within(0x2028, 0x202E) || within(0x2060, 0x206F) || within(0xFE00, 0xFE0F) ||
             c == 0xFEFF || c >= 0xE0000);
}

std::u32string clean(const std::string& text) {
    std::u32string out;
    for (char32_t c : characters(text)) {
        if (!isSeen(c)) continue;
        // Wide Ａ, 0xFF21, becomes 0x41, A. The six Chinese marks stay wide; the tables below know
        // them as they are.
        if (c > 0xFF00 && c < 0xFF5F && !among(U"！，．：；？", c)) c -= 0xFEE0;                // wide letters, figures and signs
        out += c == 0x3000 || c < 0x20 || (c >= 0x7F && c < 0xA1) ? U' ' : c;
    }
    return out;
}

// What is to be typed is said digit by digit: behind one of these words the figures get blanks between them.
constexpr std::u32string_view typed[] = {U"验证码", U"手机", U"ID", U"verification code is", U"verification code", U"phone"};
std::u32string spelled(const std::u32string& text) {
    std::u32string out;
    bool spells = false;
    for (char32_t c : text) {
        // Only the first digit of a run looks for a word before it, and spells then holds for the
        // whole run. "ID: 123" becomes "ID: 1 2 3", while "Room 123" stays.
        bool isDigit = c >= '0' && c <= '9', follows = !out.empty() && out.back() >= '0' && out.back() <= '9';
        if (isDigit && !follows) {
            std::u32string_view before = out;
            // Drops blanks and colons between word and figures. If there is nothing else, npos + 1
            // is 0 and the view is empty.
            before = before.substr(0, before.find_last_not_of(U" ：:") + 1);
            spells = std::ranges::any_of(typed, [=](auto word) { return before.ends_with(word); });
        } else if (isDigit && spells) out += U' ';
        out += c;
    }
    return out;
}

struct SignName {
    std::u32string_view signs, chinese, english;
};
constexpr SignName names[] = {
    {U" ", U"空格", U"space"}, {U",，", U"逗号", U"comma"}, {U".．", U"点", U"dot"}, {U"。", U"句号", U"full stop"}, {U"、", U"顿号", U"enumeration comma"},
    {U"?？", U"问号", U"question mark"}, {U"!！", U"叹号", U"exclamation mark"}, {U":：", U"冒号", U"colon"}, {U";；", U"分号", U"semicolon"}, {U"…", U"省略号", U"dots"},
    {U"-", U"减号", U"dash"}, {U"—–", U"破折号", U"dash"}, {U"_", U"下划线", U"underscore"}, {U"+", U"加号", U"plus"}, {U"*", U"星号", U"star"}, {U"=", U"等号", U"equals"},
    {U"/", U"斜杠", U"slash"}, {U"\\", U"反斜杠", U"backslash"}, {U"|", U"竖线", U"bar"}, {U"%", U"百分号", U"percent"}, {U"&", U"和号", U"and"}, {U"#", U"井号", U"hash"},
    {U"@", U"艾特", U"at"}, {U"~", U"波浪号", U"tilde"}, {U"^", U"脱字号", U"caret"}, {U"$", U"美元", U"dollar"}, {U"¥", U"元", U"yuan"}, {U"\"“”", U"引号", U"quote"},
    {U"'‘’`", U"单引号", U"apostrophe"}, {U"(", U"左括号", U"left parenthesis"}, {U")", U"右括号", U"right parenthesis"}, {U"[【", U"左方括号", U"left bracket"},
    {U"]】", U"右方括号", U"right bracket"}, {U"{", U"左花括号", U"left brace"}, {U"}", U"右花括号", U"right brace"}, {U"<", U"小于号", U"less than"}, {U">", U"大于号", U"greater than"},
    {U"《", U"左书名号", U"left title mark"}, {U"》", U"右书名号", U"right title mark"},
};

// Several equal signs in a row are named once. Empty if there is anything else in the text.
std::u32string named(const std::u32string& text, bool english) {
    std::u32string out;
    const SignName* last = nullptr;
    for (char32_t c : text) {
        auto name = std::ranges::find_if(names, [c](auto& row) { return among(row.signs, c); });
        // One character without a name, such as a digit, and the caller keeps the text as it is.
        if (name == std::end(names)) return {};
        // A blank is named only when it is the whole text. It is passed over before last changes,
        // so "! !" is one exclamation mark, just like "!!".
        if ((c == ' ' && text.size() > 1) || name == std::exchange(last, name)) continue;
        out += (english ? name->english : name->chinese);
        out += ' ';
    }
    return out;
}

double pauseAfter(std::u32string_view text) {           // as long as the voices' own
    size_t last = text.find_last_not_of(U' ');
    // Without any character but blanks, c is 0, which is in none of the lists and gives the
    // shortest pause.
    char32_t c = last == text.npos ? 0 : text[last];
    return among(U".。!！?？", c) ? 0.3 : among(U":：;；…", c) ? 0.23 : among(U",，、()", c) ? 0.15 : 0.04;
}

std::string written(bool chinese, const std::u32string& text) {
    std::u32string out;
    for (char32_t c : chinese ? forMandarin(text) : forEnglish(text)) {
        if (c == '[' && out.ends_with('[')) out += ' ';             // [[ would begin phonemes
        out += c;
    }
    return bytes(out);
}
}

std::vector<Stretch> stretches(const std::string& text, bool english) {
    struct Part {
        bool chinese;
        std::u32string text;
    };
    std::vector<Part> parts;
    std::u32string loose;                                           // since the last letter
    for (char32_t c : spelled(clean(text))) {
        Script script = scriptOf(c);
        loose += c;
        // A thousand characters without a letter don't wait any longer; they go to the voice of
        // the game's language.
        if (script == Script::none && loose.size() < longest) continue;
        bool chinese = script == Script::none ? !english : script == Script::chinese;
        // The first part takes all that stood before its first letter, so "3 apples" is English
        // even in a Chinese game.
        if (parts.empty()) parts.push_back({chinese, {}});
        else if (parts.back().chinese != chinese) {
            // In a Chinese game "OK 3个" is split before the 3, because the part that ends is
            // foreign. In "共3 apples" the part that ends is Chinese and keeps the 3.
            size_t figures = parts.back().chinese == english ? loose.find_first_of(U"0123456789+") : loose.npos;
            // The last character is the letter that changed the voice, so it has to go to the new
            // part; this also catches npos.
            figures = std::min(figures, loose.size() - 1);
            parts.back().text += loose.substr(0, figures);
            loose.erase(0, figures);
            parts.push_back({chinese, {}});
        } else if (parts.back().text.size() >= longest) parts.push_back({chinese, {}});
        // The limit is checked before loose is added, so a part can grow beyond 1000 by what was
        // waiting.
        parts.back().text += std::exchange(loose, {});
    }
    if (parts.empty()) {
        // No letter at all: "?" is read as its name, "12" as it is, both in the game's language.
        auto names = named(loose, english);
        parts.push_back({!english, names.empty() ? loose : names});
    } else {
        // Figures at the end leave a foreign part only if the text is mixed or the part ends with
        // ID. In a Chinese game "Level 10" stays English as a whole, while "你的ID 123" has its
        // figures read in Chinese.
        bool isForeign = parts.back().chinese == english, isMixed = parts.size() > 1 || parts.back().text.ends_with(U"ID");
        size_t figures = isForeign && isMixed ? std::min(loose.find_first_of(U"0123456789"), loose.size()) : loose.size();
        parts.back().text += loose.substr(0, figures);
        if (figures < loose.size()) parts.push_back({!english, loose.substr(figures)});
    }

    std::vector<Stretch> out;
    // The pause is taken from the part's own signs, before the text is rewritten for its voice.
    for (auto& part : parts) out.push_back({part.chinese, written(part.chinese, part.text), pauseAfter(part.text)});
    // "ok" would get 0.04 and gets 0.2; a full stop keeps its 0.3.
    out.back().pause = std::max(0.2, out.back().pause);             // before what waits for its turn
    return out;
}
