#include "ui/fingers.hpp"

#include "core/audio.hpp"
#include "core/prefs.hpp"
#include "core/speech.hpp"
#include "ui/screens.hpp"
#include "ui/typing.hpp"

#include <algorithm>

namespace {
using Gesture = TouchInput;

// Two legs with two fingers are as good as three fingers.
constexpr std::pair<int, GestureOperation> bent[] = {
    {Gesture::code(2, Gesture::SlideLeftDown), ThreeFingersLeft},
    {Gesture::code(2, Gesture::SlideRightDown), ThreeFingersRight},
    {Gesture::code(2, Gesture::SlideUpRight), ThreeFingersUp},
    {Gesture::code(2, Gesture::SlideDownRight), ThreeFingersDown},
};
// What is done with the words said last
constexpr std::pair<int, void (*)()> words[] = {
    {Gesture::code(1, Gesture::SlideDownLeft), CopyToClipboard},
    {Gesture::code(1, Gesture::SlideDownRight), CopyAllClipboard},
    {Gesture::code(1, Gesture::SlideRightDown), StopTextSoundPlay},
    {Gesture::code(1, Gesture::SlideLeftDown), Translate},
};
constexpr int doubleTap = Gesture::code(1, Gesture::ClickTwo);
}

void Fingers::hear(const Input& input) {
    bool lost = input.focused == false || input.paused == true;
    areUsed = !input.touches.empty() || (areUsed && input.keys.empty());
    auto* top = screens().Top();
    if (std::exchange(touched, top) != top) touch.forget();       // nobody answers what came while a finger was under way
    touch.Update(gameTime(), control(input, lost), lost);
    Layout::instance().hold(touch.touching());
    auto* listener = screens().Listener();
    if (!listener) return;
    if (input.shaken && gameTime() >= calm) {
        calm = gameTime() + 1;
        platform().vibrate();
        listener->ShakeLogic();
    }
    bool waits = listener != screens().Top();           // then nothing on the screen can be touched
    if (!prefs().GestureEnable) {
        bool swiped = touch.gesture && touch.gesture % 100 <= Gesture::SlideDown;
        return waits ? void() : swiped && listener->wakes ? EnableGestures() : see(*listener);
    }
    if (prefs().IsTouchTts && !waits) browse(*listener);
    if (touch.gesture) operate(*listener, touch.gesture);
}

// Gives what is left for gestures. Where those are all that fingers mean, controls don't take any.
std::vector<Touch> Fingers::control(const Input& input, bool lost) {
    auto touches = input.touches;
    auto* screen = screens().Top();
    if (!screen) return touches;
    bool take = !lost && screen == screens().Listener() && (prefs().IsTouchTts || !prefs().GestureEnable);
    for (auto& control : screen->controls) take ? control.hear(touches) : control.finger.reset();
    return touches;
}

// A finger that has slid may become a swipe for half a second; only then does it explore. A tap reads once no second can follow.
void Fingers::browse(GameBase& screen) {
    auto& finger = touch.first;
    double now = gameTime(), delay = prefs().TouchTime, rested = now - finger.began;
    if (finger.began == now) {
        under.reset();
        told = false;
        dragged = finger.y;
    }
    if (!finger.alone && touch.touching() == 2 && rested > 0.5) return scroll();          // before, it may become a swipe
    if (!finger.alone || finger.follows) return;
    bool explores = finger.down && rested > (finger.slid ? std::max(delay, 0.5) : delay);
    bool tapped = !finger.down && !finger.slid && !told && rested > delay && now - finger.ended > 0.25;
    if (!explores && !tapped) return;
    told = true;
    auto spot = Layout::instance().Under(finger.x, finger.y);
    if (spot == std::exchange(under, spot) || !spot || !spot->part) return;
    Typing::instance().end();
    PlayAudio("Sound/System/highlight");
    screen.part = spot->part;
    Layout::instance().touch(*spot);
    spot->part->Touch(spot->index);
}

void Fingers::scroll() {
    auto& finger = touch.first;
    if (Layout::instance().Scroll(finger.x, finger.y, finger.y - std::exchange(dragged, finger.y))) PlayAudio("Sound/System/list");
}

void Fingers::operate(GameBase& screen, int gesture) {
    bool upper = gesture >= 1000;
    int code = gesture % 1000, type = code % 100;
    if (type < Gesture::SlideHold || code == doubleTap) Typing::instance().end();          // a finger that only rests ends nothing
    auto is = [&](auto& row) { return row.first == code; };
    auto operation = [&](int lower) { screen.Operate(GestureOperation(lower + (upper ? FingerLeftII : 0))); };

    if (auto own = screen.touches.find(code); own != screen.touches.end()) return own->second();
    if (code == doubleTap) return prefs().IsTouchTts ? press(screen) : PlayTextSound({"上滑确定", "Swipe up to press it"});
    if (type <= Gesture::SlideDown) return operation(code / 100 * 4 - 4 + type);
    if (auto row = std::ranges::find_if(bent, is); row != std::end(bent)) return operation(row->second);
    if (auto row = std::ranges::find_if(words, is); row != std::end(words)) row->second();
}

// What a finger has met, also where swipes in the upper half do something else.
void Fingers::press(GameBase& screen) {
    if (screen.part != &screen.upper) return screen.Operate(FingerUp);
    PlayAudio("Sound/System/click");
    screen.upper.TriggerClickEvent();
}

void Fingers::see(GameBase& screen) {
    auto& finger = touch.first;
    auto& layout = Layout::instance();
    if (finger.began == gameTime()) dragged = finger.y;
    if (finger.slid) {
        layout.Scroll(finger.x, finger.y, finger.y - std::exchange(dragged, finger.y));
        return;
    }
    auto spot = finger.ended == gameTime() && finger.alone ? layout.Under(finger.x, finger.y) : std::nullopt;
    if (!spot) return;
    Typing::instance().end();
    if (!spot->part) return screen.Operate(FingerDown);
    layout.touch(*spot);
    spot->part->Touch(spot->index, false);
    auto* element = spot->part->Focused();
    if (element && element->slide) element->slide(finger.x < 640 ? -1 : +1);
    else press(screen);
}
