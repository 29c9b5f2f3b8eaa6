#include "ui/typing.hpp"

#include "core/audio.hpp"
#include "core/speech.hpp"
#include "ui/keyboard.hpp"
#include "ui/screens.hpp"

#include <algorithm>
#include <cctype>
#include <set>

namespace {
const Text pressedOnly{"密码只收按下的键，请先关掉输入法", "A password takes the keys alone. Switch the input method off first"};
constexpr double patience = 2;                          // seconds

size_t characterBefore(const std::string& text, size_t at) {         // where the character in front begins
    while (at && (text[--at] & 0xC0) == 0x80) {}
    return at;
}
size_t characterAfter(const std::string& text, size_t at) {
    while (at < text.size() && (text[++at] & 0xC0) == 0x80) {}
    return at;
}
size_t wordBefore(const std::string& text, size_t at) {
    while (at && text[at - 1] == ' ') --at;
    while (at && text[at - 1] != ' ') --at;
    return at;
}
size_t wordAfter(const std::string& text, size_t at) { return std::min(text.find_first_not_of(' ', text.find(' ', at)), text.size()); }

bool isFunctionKey(const std::string& chord) {          // F2, Ctrl+F2
    std::string key = chord.substr(chord.rfind('+') + 1);
    return key.size() > 1 && key[0] == 'F';
}
// Chinese characters and signs come from an input method.
bool isFromKeys(const std::string& text) {
    return text.find("\xE2\x80") == text.npos && std::ranges::all_of(text, [](unsigned char c) { return c < 0xE3; });
}
std::string withoutBreaks(std::string text) {           // a field has one line
    std::ranges::replace_if(text, [](unsigned char c) { return c < ' '; }, ' ');
    return text;
}
}

void Typing::begin(Entry& entry, const Text& name, const Text& question) {
    field = &entry;
    screen = screens().Top();
    cursor = entry.text.size();
    replaces = (entry.digits || entry.hidden) && !entry.text.empty();
    knowsCapitals = false;
    platform().edit(entry.digits || entry.hidden ? Writing::keys : Writing::words);
    if (question.empty() || !entry.text.empty()) speak(name);
    else PlayTextSound(question);
}

void Typing::speak(const Text& name) const {
    Text typing = name.empty() ? Text{"正在输入", "Typing"} : Text{"{0}，正在输入", "{0}, typing"}(name);
    PlayTextSound(typing + (field->hidden || field->text.empty() ? Text() : Text{"，{0}", ", {0}"}(field->text)));
}

void Typing::end() {
    if (!field) return;
    field = nullptr;
    composing.clear();
    platform().edit(Writing::none);
}

void Typing::follow(const void* top) {
    if (top != screen) end();
}

std::string Typing::draft() const { return field && !(field->text + composing).empty() ? shown(*field) : ""; }

std::string Typing::shown(const Entry& entry) const {
    size_t at = &entry == field ? std::min(cursor, entry.text.size()) : entry.text.size();
    std::string left = entry.text.substr(0, at), right = entry.text.substr(at);
    for (auto* part : {&left, &right})
        if (entry.hidden) {
            std::string dots;
            for (int i = length(*part); i > 0; --i) dots += "•";
            *part = dots;
        }
    return &entry == field ? left + (entry.hidden ? "" : composing) + "▏" + right : left;
}

void Typing::hear(const Input& input) {
    cursor = std::min(cursor, field->text.size());      // what was typed may have been sent meanwhile
    if (input.paused == false || input.focused == true) speak();                 // after a call
    if (input.composed && input.typed.empty()) compose(*input.composed);
    if (!input.typed.empty()) {
        bool isPressed = std::exchange(composing, "").empty() && isFromKeys(input.typed);
        field->hidden && !isPressed ? PlayTextSound(pressedOnly) : write(input.typed);
        bool isLarge = input.capitals && std::ranges::any_of(input.typed, [](unsigned char c) { return std::isupper(c); });
        if (field->hidden && isLarge && !std::exchange(knowsCapitals, true)) PlayTextSound({"大写锁定开着", "Caps Lock is on"});
    }
    if (!composing.empty()) return;                 // its keys belong to the input method
    for (auto& key : input.keys) {
        if (isFunctionKey(key) && screens().Top()->keys.contains(key)) {
            end();                                      // the screen's own: who holds F2 speaks in place of typing
            return Keyboard::instance().hear(input);
        }
        if (key == "Tab" || key == "Shift+Tab") {
            end();
            return screens().Top()->part->TypeNext(key == "Tab" ? +1 : -1);
        }
        bool isDone = key == "Return" || key == "Keypad Enter";
        if (!isDone && key != "Escape") {
            answer(key);
            if (field) continue;
            return;
        }
        return isDone ? confirm() : leave("Sound/System/back");
    }
}

void Typing::confirm() {
    if (gameTime() > screens().waitingSince().value_or(gameTime()) + patience)            // the line may be lost
        return PlayTextSound({"加载中，写的都还在", "Loading. What you wrote is still here"});
    if (!field->ended) return leave("Sound/System/click");
    auto ended = field->ended;
    end();
    PlayAudio("Sound/System/click");
    ended();
}
void Typing::leave(const std::string& sound) {
    end();
    PlayAudio(sound);
    if (auto* listener = screens().Listener()) listener->focus.ExecuteCurAction();
}
bool Typing::finish() {
    if (!field || field->text.empty() || !composing.empty()) return false;
    confirm();
    return true;
}

// Whoever knows fields from elsewhere tries their keys: each does what it does there, or says that it doesn't.
void Typing::answer(const std::string& pressed) {
    if (Keyboard::instance().everywhere(pressed)) return;
    static const std::set<std::string> reads{"Up", "Down", "PageUp", "PageDown"}, moves{"Left", "Right", "Home", "End"};
    bool withCtrl = pressed.starts_with("Ctrl+");
    std::string key = pressed.substr(withCtrl ? 5 : 0);
    if (key.starts_with("Shift+")) key.erase(0, 6);
    if (reads.contains(key)) {
        speak();
        return PlayQueueTextSound({"按回车确认", "Return confirms it"}, Channel::common);
    }
    if (moves.contains(key)) return field->text.empty() ? speak() : move(key, withCtrl);
    if (key == "Delete" && !withCtrl && !replaces) {    // what stands behind the cursor
        if (cursor == field->text.size()) return void(PlayAudio("Sound/System/edge"));
        cursor = characterAfter(field->text, cursor);
    }
    if ((key == "Backspace" || key == "Delete") && !withCtrl) return erase();
    if (pressed == "Ctrl+V") return write(withoutBreaks(platform().clipboard()));
    if (pressed == "Ctrl+A") return selectAll();
    if (pressed == "Ctrl+C" || pressed == "Ctrl+X") return copy(pressed == "Ctrl+X");
    if (withCtrl || key == "Insert") PlayAudio("Sound/System/edge");
}

// What stands behind the cursor is heard: the character, or after Control the word.
void Typing::move(const std::string& key, bool byWord) {
    auto& text = field->text;
    bool wasSelected = std::exchange(replaces, false), isBack = key == "Left" || key == "Home";
    bool isFar = key == "Home" || key == "End" || wasSelected;
    size_t before = cursor;
    if (isFar) cursor = isBack ? 0 : text.size();
    else if (byWord) cursor = isBack ? wordBefore(text, cursor) : wordAfter(text, cursor);
    else cursor = isBack ? characterBefore(text, cursor) : characterAfter(text, cursor);
    if (cursor == before && !wasSelected) PlayAudio("Sound/System/edge");
    if (cursor == text.size()) return PlayTextSound({"末尾", "End"});
    if (field->hidden) return void(PlayAudio("Sound/System/highlight"));
    size_t end = byWord && !isFar ? wordAfter(text, cursor) : characterAfter(text, cursor);
    PlayTextSound(text.substr(cursor, end - cursor));
}

void Typing::selectAll() {
    replaces = !field->text.empty();
    if (replaces) PlayTextSound({"已全选", "All selected"});
    else PlayAudio("Sound/System/edge");
}

void Typing::copy(bool cuts) {
    if (field->hidden || field->text.empty()) return void(PlayAudio("Sound/System/edge"));
    if (!CopyToClipboard(field->text)) return;
    PlayTextSound(cuts ? Text{"已剪切", "Cut"} : Text{"已复制", "Copied"});
    if (!cuts) return;
    field->text.clear();
    cursor = 0;
}

// Letters are heard as they come and go, and the words they become.
void Typing::compose(const std::string& now) {
    std::string before = std::exchange(composing, now);
    if (field->hidden && before.empty() && !now.empty()) return PlayTextSound(pressedOnly);
    if (field->hidden || now == before) return;
    if (now.starts_with(before)) PlayTextSound(now.substr(before.size()));
    else if (before.starts_with(now)) PlayTextSound(before.substr(now.size()));
    else PlayTextSound(now);
}

void Typing::write(const std::string& typed) {
    std::string fits;
    Text refused;
    int room = field->limit ? field->limit - (replaces ? 0 : length(field->text)) : int(typed.size());
    for (size_t at = 0, next; at < typed.size(); at = next) {
        next = at + 1;
        while (next < typed.size() && (typed[next] & 0xC0) == 0x80) ++next;
        if (field->digits && !std::isdigit(static_cast<unsigned char>(typed[at]))) refused = {"只能输入数字", "Digits only"};
        else if (room-- > 0) fits += typed.substr(at, next - at);
        else refused = Text{"最多{0}个字", "At most {0} characters"}(field->limit);
    }
    if (fits.empty()) PlayAudio("Sound/System/edge");
    else {
        if (std::exchange(replaces, false)) field->text.clear(), cursor = 0;
        field->text.insert(cursor, fits);
        cursor += fits.size();
        if (field->hidden) PlayAudio("Sound/System/highlight");           // heard, but not what
    }
    Text heard = field->hidden ? "" : fits;
    PlayTextSound(heard.empty() || refused.empty() ? heard + refused : Text{"{0}，{1}", "{0}, {1}"}(heard, refused));
}

void Typing::erase() {
    auto& text = field->text;
    bool isAll = std::exchange(replaces, false);
    size_t from = isAll ? 0 : characterBefore(text, cursor), count = isAll ? text.size() : cursor - from;
    if (!count) return void(PlayAudio("Sound/System/edge"));
    if (field->hidden) PlayAudio("Sound/System/highlight");
    else PlayTextSound(text.substr(from, count));
    text.erase(from, count);
    cursor = from;
}
