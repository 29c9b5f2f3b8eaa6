#include "ui/focus.hpp"

#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "core/prefs.hpp"
#include "ui/screens.hpp"
#include "ui/typing.hpp"

#include <algorithm>

namespace {
// "灵力符文0，按钮": without the comma one would hear that buttons are counted.
Text withKind(const Text& name, const Text& kind) {
    auto counts = [](const std::string& words) { return words.find_first_of("0123456789", words.size() - std::min<size_t>(words.size(), 4)) != words.npos; };
    bool isJoined = !kind.zh.empty() && !kind.zh.starts_with("，");
    return name + Text{isJoined && counts(name.zh) ? "，" : "", counts(name.en) && kind.en.starts_with(" ") ? "," : ""} + kind;
}
}

Said ScreenGestures::sayWhere(const Text& words) const {                // unless one is on another screen by now
    return words.empty() || !screens().isOn(*this) ? nullptr : conductor().say({.text = words.str(), .kind = Saying::where, .isBound = true});
}

void ScreenGestures::ExecuteCurAction() { speak(level->settle()); }

void ScreenGestures::speak(int size) {
    if (level->rows ? !size : !level->holdsAnything())
        return void(goUp());                            // the last one has gone: the list says that it is empty
    level->current = std::clamp(level->current, 0, size - 1);
    isNeighbour = false;
    if (level->rows) {
        level->currentKey = level->rows->key(level->current);
        return void(said = sayWhere(level->rows->say(level->current)));
    }
    auto& element = *level->children[level->current];
    Text text = element.text();
    if (text.empty()) return;
    if (element.control) text = withKind(text, element.control());
    if (element.detail && prefs().IsDetail) text += Text{"。", ". "} + element.detail();
    sayWhere(text);
}

void ScreenGestures::SpeakElementDetail() {
    if (auto* element = Focused(); element && element->detail) PlayTextSound(element->detail());
    else PlayAudio("Sound/System/edge");                // there is no more to say
}

bool ScreenGestures::step(int by) {
    for (int i = level->current + by, size = int(level->children.size()); i >= 0 && i < size; i += by)
        if (!level->skips(i)) return level->current = i, true;
    return false;
}

void ScreenGestures::move(int by) {
    if (level->slide) return void(sayWhere(level->slide(by)));
    int before = level->current, size = level->settle();
    bool moved;
    if (before < 0) moved = size > 0;                   // the first step goes to the first element
    else if (level->rows) {
        bool hasGone = !level->currentKey.empty() && level->find(size) < 0, isUnheard = hasGone || (isNeighbour && said && !said->began);
        int to = level->current + (by > 0 && before < size && isUnheard ? 0 : by);          // what has moved up isn't jumped over
        moved = to >= 0 && to < size;
        if (moved) level->current = to;
    } else moved = step(by);
    if (!moved) PlayAudio("Sound/System/edge");
    speak(size);
}

void ScreenGestures::skip(int by) {
    int size = level->settle();
    if (level->rows && by < 0) level->current = std::max(0, level->current + by);
    if (level->rows && by > 0 && level->current + by < size) level->current += by;
    if (level->parent) speak(size);
}

void ScreenGestures::jumpFrom(int index, int by) {
    if (level->slide) return;
    int size = level->size();
    if (level->rows) level->current = by > 0 ? 0 : size - 1;
    else {
        int before = std::exchange(level->current, index);
        if (!step(by)) level->current = before;
    }
    speak(size);
}

void ScreenGestures::TriggerClickEvent() {
    int before = level->current, size = level->settle();
    bool isUnheard = before < 0 || (!level->rows && before != level->current);
    if (isUnheard || !size) return speak(size);         // nobody presses what he hasn't heard
    if (level->rows) {
        std::string heard = std::exchange(level->currentKey, level->rows->key(level->current));
        if (level->opens) return enter(*level->opens);
        bool isAnother = !heard.empty() && heard != level->currentKey;            // it has taken the place of what was heard
        return isAnother ? speak(size) : level->rows->press(level->current);
    }
    auto& element = *level->children[level->current];
    auto* here = level;
    if (!element.usable()) return ExecuteCurAction();   // it says so itself
    if (element.entry) return Typing::instance().begin(*element.entry);
    if (element.press) element.press();
    if (element.answersLater) return;
    if (element.on) return PlayTextSound(element.selected());
    bool inside = element.leadsInside();
    if (level != here || (element.press && !inside)) return;        // the step moved the focus, or was all there is to do
    enter(element);
}

void ScreenGestures::enter(ScreenElement& inside) {
    if (!inside.before) return goInto(inside);
    if (auto wanted = inside.goal.seek(place())) runHere(ask(inside).asLongAs(std::move(wanted)));
}

Routine ScreenGestures::ask(ScreenElement& inside) {
    auto before = std::tuple(screens().Top(), level, place());
    co_await inside.before();
    inside.asked = true;
    if (Late::is || before != std::tuple(screens().Top(), level, place())) co_return;          // whoever has gone on isn't called back
    inside.goal.forget();
    goInto(inside);
}

std::string ScreenGestures::place() const { return level->rows ? level->currentKey : std::to_string(level->current); }

void ScreenGestures::goInto(ScreenElement& inside) {
    if (inside.rows) PlayAudio("Sound/System/click2");
    bool isOfRow = level->opens == &inside;
    if (!inside.holdsAnything() || (isOfRow && level->focusedRow() < 0)) return ExecuteCurAction();
    if (isOfRow) inside.from = level;
    if (inside.beginsAnew && isOfRow) inside.forget();  // all of that was another row's
    auto* to = &inside;
    if (auto* list = inside.onlyList()) (to = list)->from = level;
    if (inside.beginsAnew) to->current = 0, to->currentKey.clear();
    level = to;
    ExecuteCurAction();
}

bool ScreenGestures::TriggerReturnEvent() {
    if (auto* element = Focused(); element && element->back && element->children.empty()) return element->back(), true;
    if (level->back) return level->back(), true;
    return goUp();
}

bool ScreenGestures::goUp() {
    if (root.onlyList() == level) return false;         // where that is the whole screen, one begins and ends in it
    auto* up = std::exchange(level->from, nullptr);
    if (!up) {
        if (!(up = level->parent)) return false;
        int here = int(std::ranges::find(up->children, level, &std::unique_ptr<ScreenElement>::get) - up->children.begin());
        if (!up->skips(here)) up->current = here;       // a key may have led in past it
    }
    level = up;
    ExecuteCurAction();
    return true;
}

void ScreenGestures::JumpToLayer(ScreenElement& to, int index, bool autoSpeak) {
    if (Late::is) return;
    if (to.reach == ScreenElement::Reach::jumped && level != &to) to.from = level;
    level = &to;
    if (index >= 0) {
        to.current = index;
        to.currentKey.clear();
    }
    if (autoSpeak) ExecuteCurAction();
    else if (to.rows && to.settle()) to.currentKey = to.rows->key(to.current);
}

void ScreenGestures::Touch(int index, bool autoSpeak) {
    level->touched = index;
    JumpToLayer(*level, index, autoSpeak);
}

void ScreenGestures::TypeNext(int by) {
    PlayAudio(!step(by) ? "Sound/System/edge" : by > 0 ? "Sound/System/right_select" : "Sound/System/left_select");
    auto* element = Focused();
    if (element && element->entry && element->usable()) Typing::instance().begin(*element->entry, element->text());
    else ExecuteCurAction();
}

void ScreenGestures::Update() {
    if (auto* here = Focused(); here && here->standsIn && !here->isShown()) return ExecuteCurAction();
    if (!level->isShown()) return void(goUp());         // what one was in has gone
    ScreenElement* orphan = nullptr;                    // the outermost one
    for (auto* above = level; above; above = above->parent)
        if (above->orphan()) orphan = above;
    if (!orphan) return;
    level = orphan;
    goUp();
    isNeighbour = true;
}

ScreenElement* ScreenGestures::Focused() {
    if (level->rows || level->current < 0 || level->current >= int(level->children.size())) return nullptr;
    return level->children[level->current].get();
}

Text ScreenGestures::Words() {
    if (auto* element = Focused()) return element->text();
    return level->rows && level->settle() ? level->rows->say(level->current) : Text();
}
