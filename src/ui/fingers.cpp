#include "ui/fingers.hpp"

#include "core/audio.hpp"
#include "core/prefs.hpp"
#include "core/speech.hpp"
#include "ui/screens.hpp"
#include "ui/typing.hpp"

#include <algorithm>
#include <cmath>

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
constexpr int doubleTap = Gesture::code(1, Gesture::ClickTwo), tripleTap = Gesture::code(1, Gesture::ClickThree);
}

void Fingers::hear(const Input& input) {
    bool lost = input.focused == false || input.paused == true;
    if (!input.touches.empty()) isMouse = input.touches.front().isMouse, areUsed = !isMouse;
    else if (!input.keys.empty()) isMouse = areUsed = false;
    auto* top = screens().Top();
    long now = top ? top->number : 0;
    if (std::exchange(touched, now) != now) {           // nobody answers what came while a finger was under way
        touch.forget();
        landed.reset();
        marked.reset();
    }
    touch.Update(gameTime(), control(input, lost), lost);
    Layout::instance().hold(touch.touching());
    if (touch.first.began == gameTime()) land();
    auto* listener = screens().Listener();
    if (!listener) return;
    if (input.shaken && gameTime() >= calm) {
        calm = gameTime() + 1;
        platform().vibrate();
        listener->ShakeLogic();
    }
    bool waits = listener != screens().Top();           // then nothing on the screen can be touched
    if (input.wheel && !waits && Layout::isDrawn()) roll(*listener, input.wheel);
    if (!prefs().GestureEnable) {
        bool swiped = touch.gesture && touch.gesture % 100 <= Gesture::SlideDown;
        return waits ? void() : swiped && listener->wakes ? EnableGestures() : see(*listener);
    }
    if (!waits) prefs().IsTouchTts ? browse(*listener) : point(*listener);
    if (touch.gesture) operate(*listener, touch.gesture);
}

// Gives what is left for gestures. Where those are all that fingers mean, only controls that one sees take any.
std::vector<Touch> Fingers::control(const Input& input, bool lost) {
    auto touches = input.touches;
    auto* screen = screens().Top();
    if (!screen) return touches;
    bool take = !lost && screen == screens().Listener() && (prefs().IsTouchTts || Layout::isDrawn());
    for (auto& control : screen->controls) {
        auto isOver = [&](const Touch& touch) {
            auto spot = Layout::instance().Under(touch.x, touch.y);
            return spot && spot->control == &control;
        };
        take ? control.hear(touches, isOver) : control.finger.reset();
    }
    return touches;
}

void Fingers::land() {
    auto& finger = touch.first;
    landed = Layout::instance().Under(finger.x, finger.y);
    under.reset();
    told = false;
    dragged = finger.y;
}

// A finger that has slid may become a swipe for half a second; only then does it explore. A tap reads once no second can follow.
void Fingers::browse(GameBase& screen) {
    auto& finger = touch.first;
    double now = gameTime(), delay = prefs().TouchTime, rested = now - finger.began;
    if (!finger.alone && touch.touching() == 2 && rested > 0.5) {             // before, it may become a swipe
        float by = finger.y - std::exchange(dragged, finger.y);
        if (landed && Layout::instance().Scroll(*landed, by)) PlayAudio("Sound/System/list");
        return;
    }
    if (!finger.alone || finger.follows) return;
    bool explores = finger.down && rested > (finger.slid ? std::max(delay, 0.5) : delay);
    bool tapped = !finger.down && !finger.slid && !told && rested > delay && now - finger.ended > Gesture::tapGap;
    if (!explores && !tapped) return;
    told = true;
    auto spot = Layout::instance().Under(finger.x, finger.y);
    bool isSame = spot && under && spot->isSame(*under);
    under = spot;
    if (isSame || !spot || !spot->part) return;
    PlayAudio("Sound/System/highlight");
    mark(screen, *spot, true);
}

// The mouse is heard at once; a finger that taps waits whether a second tap follows.
void Fingers::point(GameBase& screen) {
    auto& finger = touch.first;
    if (finger.slow && finger.ended == gameTime() && screen.controls.empty() && !std::exchange(isHasteTold, true))
        PlayQueueTextSound(Text{"滑得快一点才算数", "Swipe faster, then it counts"}, Channel::common);
    bool isTap = !told && !finger.down && !finger.slid && finger.alone && finger.ended < finger.began + 0.5;
    if (!isTap || (Layout::isDrawn() ? !landed : finger.isMouse)) return;
    if (!finger.isMouse && (finger.follows || gameTime() <= finger.ended + Gesture::tapGap)) return;
    told = true;
    if (!Layout::isDrawn()) return answer(screen);
    bool again = marked && std::hypot(finger.x - markedX, finger.y - markedY) < 20 && marked->part->Level().current == marked->index;
    if (again || landed->tile.focused || !landed->part) return act(screen, again ? *marked : *landed);
    marked = landed;
    markedX = finger.x, markedY = finger.y;
    PlayAudio("Sound/System/click");
    mark(screen, *landed, true);
    if (finger.isMouse && !std::exchange(isClickAnswered, true)) PlayQueueTextSound({"再点一下确定", "Click it again to press it"}, Channel::common);
}

// Who taps where there is nothing to see hears where he is, and once how to go on.
void Fingers::answer(GameBase& screen) {
    if (screen.lesson) return screen.lesson({});
    if (screen.operations.contains(FingerLeft)) return;                     // it has a way of its own to go about
    screen.part->ExecuteCurAction();
    if (!std::exchange(isTapAnswered, true)) PlayQueueTextSound({"左右滑切换，向上滑确定", "Swipe left or right to move, up to press"}, Channel::common);
}

void Fingers::see(GameBase& screen) {
    auto& finger = touch.first;
    if (finger.slid && landed) Layout::instance().Scroll(*landed, finger.y - std::exchange(dragged, finger.y));
    else if (finger.ended == gameTime() && finger.alone && landed) {
        told = true;                                    // else it would switch gestures on, and then off as any tap
        act(screen, *landed);
    }
}

// Goes through the list, or moves it where nobody is told.
void Fingers::roll(GameBase& screen, int wheel) {
    if (prefs().GestureEnable) return screen.Operate(wheel > 0 ? FingerLeft : FingerRight);
    for (auto& spot : Layout::instance().spots(screen))
        if (spot.part == &screen.focus) return void(Layout::instance().Scroll(spot, float(-wheel * spot.tile.place.height) * 720 / float(platform().size().height)));
}

void Fingers::operate(GameBase& screen, int gesture) {
    bool upper = gesture >= 1000;
    int code = gesture % 1000, type = code % 100;
    bool presses = code == Gesture::code(1, Gesture::SlideUp) || (code == doubleTap && prefs().IsTouchTts);
    if (presses && Typing::instance().finish()) return;
    if (type < Gesture::SlideHold || code == doubleTap) Typing::instance().end();          // a finger that only rests ends nothing
    auto is = [&](auto& row) { return row.first == code; };
    auto operation = [&](int lower) { screen.Operate(GestureOperation(lower + (upper ? FingerLeftII - FingerLeft : 0))); };

    if (auto own = screen.touches.find(code); own != screen.touches.end()) return own->second();
    if (code == doubleTap) {
        if (prefs().IsTouchTts) screen.Operate(Press);                      // what a finger has met
        else if (!Layout::isDrawn()) PlayTextSound({"上滑确定", "Swipe up to press it"});
        else if (landed && !touch.first.isMouse) act(screen, *landed);
        return;
    }
    if (code == tripleTap) return screen.tellMore(upper);
    if (type <= Gesture::SlideDown) return operation(FingerLeft + code / 100 * 4 - 4 + type);
    if (auto row = std::ranges::find_if(bent, is); row != std::end(bent)) return operation(row->second);
    if (auto row = std::ranges::find_if(words, is); row != std::end(words)) row->second();
}

void Fingers::mark(GameBase& screen, const Spot& spot, bool speaks) {
    Typing::instance().end();
    screen.part = spot.part;
    Layout::instance().touch(spot);
    spot.part->Touch(spot.index, speaks);
}

// What one sees is done: the head leads back, a message goes, a slider follows, all else is pressed.
void Fingers::act(GameBase& screen, const Spot& spot) {
    marked.reset();
    if (spot.tile.look == Tile::caption) return Layout::instance().dismiss(spot);
    if (spot.turns) return Layout::instance().turn(spot);
    if (spot.tile.look == Tile::title) {
        Typing::instance().end();
        if (!screen.part->Level().parent) screen.part = &screen.focus;
        return screen.Operate(Back);
    }
    if (!spot.part) return;
    mark(screen, spot, false);
    auto* element = spot.part->Focused();
    Box slider = sliderOf(spot.tile, Layout::line());
    int at = int(touch.first.x * float(platform().size().height) / 720) - slider.x;
    if (!element || !element->slide) return screen.Operate(Press);
    if (at < 0) return prefs().GestureEnable ? screen.Operate(Press) : void();         // its name, not its knob
    Text now = element->slide((at * 10 + slider.width / 2) / slider.width - element->value());
    if (prefs().GestureEnable) PlayTextSound(now);
}
