#include "ui/typing.hpp"

#include "core/audio.hpp"
#include "core/speech.hpp"
#include "ui/keyboard.hpp"
#include "ui/screens.hpp"

#include <algorithm>
#include <cctype>
#include <set>

namespace {
size_t lastCharacter(const std::string& text) {
    size_t at = text.size();
    while (at && (text[--at] & 0xC0) == 0x80) {}
    return at;
}

std::string withoutBreaks(std::string text) {           // a field has one line
    std::ranges::replace_if(text, [](unsigned char c) { return c < ' '; }, ' ');
    return text;
}
}

void Typing::begin(Entry& entry, const Text& name) {
    field = &entry;
    screen = screens().Top();
    replaces = (entry.digits || entry.hidden) && !entry.text.empty();
    platform().edit(true);
    speak(name);
}

void Typing::speak(const Text& name) const {
    Text typing = name.empty() ? Text{"正在输入", "Typing"} : Text{"{0}，正在输入", "{0}, typing"}(name);
    PlayTextSound(typing + (field->hidden || field->text.empty() ? Text() : Text{"，{0}", ", {0}"}(field->text)));
}

void Typing::end() {
    if (!field) return;
    field = nullptr;
    composing.clear();
    platform().edit(false);
}

void Typing::follow(const void* top) {
    if (top != screen) end();
}

std::string Typing::shown(const Entry& entry) const {
    std::string text = entry.text;
    if (entry.hidden) {
        text.clear();
        for (int i = length(entry.text); i > 0; --i) text += "•";
    }
    return &entry != field ? text : text + (entry.hidden ? "" : composing) + "▏";
}

void Typing::hear(const Input& input) {
    if (input.paused == false) speak();                 // after a call
    if (input.composed && input.typed.empty()) compose(*input.composed);
    if (!input.typed.empty()) {
        composing.clear();
        write(input.typed);
    }
    if (!composing.empty()) return;                 // its keys belong to the input method
    for (auto& key : input.keys) {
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
        auto ended = field->ended;
        end();
        PlayAudio(isDone ? "Sound/System/click" : "Sound/System/back");
        if (isDone && ended) ended();
        else if (auto* listener = screens().Listener()) listener->focus.ExecuteCurAction();
        return;
    }
}

// Whoever knows fields from elsewhere tries their keys: each does what it does there, or says that it doesn't.
void Typing::answer(const std::string& pressed) {
    if (Keyboard::instance().everywhere(pressed)) return;
    static const std::set<std::string> reads{"Left", "Right", "Up", "Down", "Home", "End", "PageUp", "PageDown"};
    bool withCtrl = pressed.starts_with("Ctrl+");
    std::string key = pressed.substr(withCtrl ? 5 : 0);
    if (key.starts_with("Shift+")) key.erase(0, 6);
    if (reads.contains(key)) return speak();
    if (key == "Backspace" && !withCtrl) return erase();
    if (key == "Delete" && replaces) return erase();
    if (pressed == "Ctrl+V") return write(withoutBreaks(platform().clipboard()));
    if (pressed == "Ctrl+A") return selectAll();
    if (pressed == "Ctrl+C" || pressed == "Ctrl+X") return copy(pressed == "Ctrl+X");
    if (withCtrl || key == "Delete" || key == "Insert") PlayAudio("Sound/System/edge");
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
    if (cuts) field->text.clear();
}

// Letters are heard as they come and go, and the words they become.
void Typing::compose(const std::string& now) {
    std::string before = std::exchange(composing, now);
    if (field->hidden || now == before) return;
    if (now.starts_with(before)) PlayTextSound(now.substr(before.size()));
    else if (before.starts_with(now)) PlayTextSound(before.substr(now.size()));
    else PlayTextSound(now);
}

void Typing::write(const std::string& typed) {
    std::string before = replaces ? "" : field->text, fits;
    Text refused;
    int room = field->limit ? field->limit - length(before) : int(typed.size());
    for (size_t at = 0, next; at < typed.size(); at = next) {
        next = at + 1;
        while (next < typed.size() && (typed[next] & 0xC0) == 0x80) ++next;
        if (field->digits && !std::isdigit(static_cast<unsigned char>(typed[at]))) refused = {"只能输入数字", "Digits only"};
        else if (room-- > 0) fits += typed.substr(at, next - at);
        else refused = Text{"最多{0}个字", "At most {0} characters"}(field->limit);
    }
    if (fits.empty()) PlayAudio("Sound/System/edge");
    else {
        replaces = false;
        field->text = before + fits;
        if (field->hidden) PlayAudio("Sound/System/highlight");           // heard, but not what
    }
    Text heard = field->hidden ? "" : fits;
    PlayTextSound(heard.empty() || refused.empty() ? heard + refused : Text{"{0}，{1}", "{0}, {1}"}(heard, refused));
}

void Typing::erase() {
    if (field->text.empty()) {
        PlayAudio("Sound/System/edge");
        return;
    }
    size_t at = std::exchange(replaces, false) ? 0 : lastCharacter(field->text);
    if (field->hidden) PlayAudio("Sound/System/highlight");
    else PlayTextSound(field->text.substr(at));
    field->text.erase(at);
}
