// How keys and fingers walk and turn the role.
#include "core/conductor.hpp"
#include "core/prefs.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "ui/fingers.hpp"
#include "ui/keyboard.hpp"
#include "world/guide.hpp"
#include "world/my_world.hpp"
#include "world/orientation.hpp"
#include "world/team.hpp"

#include <cmath>

namespace {
// The directions of a finger, of the stick and of keys, in eighths of a turn clockwise from ahead. −1: none
int eighth(float right, float up, int of = 8) {
    int part = int(std::lround(std::atan2(right, up) / degree / 360 * float(of)));
    return (part + of) % of * 8 / of;
}
int stickDirection(const TouchMove& stick, int of) {
    if (!stick.finger || std::hypot(stick.finger->x, stick.finger->y) < 10) return -1;          // it has only landed there
    return eighth(stick.finger->x, stick.finger->y, of);
}
int keyDirection(const Keyboard& keys) {
    int up = keys.isHeld("W") ? 1 : keys.isHeld("S") ? -1 : 0, right = keys.isHeld("A") ? -1 : keys.isHeld("D") ? 1 : 0;
    return up || right ? eighth(float(right), float(up)) : -1;
}
}

std::vector<TouchMove> handControls() {
    return {{{"移动控制区域", "Walking control area"}}, {{"转向控制", "Direction control"}}};
}

void MyWorldLayer::hands() {
    controls = handControls();
    for (auto [swipe, turn] : {std::pair{TwoFingersRight, 1}, {TwoFingersLeft, 2}, {TwoFingersRightII, 1}, {TwoFingersLeftII, 2}})
        operations[swipe] = [this, swipe = swipe, turn = turn] {
            if (prefs().IsTouchTts || part->Level().rows) usual(swipe);             // in a list they skip rows
            else if (!isLed()) {
                TouchCtrlTurn(turn);
                turned = {turn == 1 ? "E" : "Q", gameTime() + 1.1};
            }
        };
    operations[ThreeFingersDown] = operations[ThreeFingersDownII] = SetTouchEnable;
    keys["R"] = PlayForwardName;
    keys["X"] = [] { Say(position(), Saying::where); };
}

bool MyWorldLayer::makes(const std::string& movement) const {
    if (Keyboard::instance().isHeld(movement)) return true;
    int held = prefs().GestureEnable && !prefs().IsTouchTts ? Fingers::instance().moveDir() : 0;
    if ((held && movement == std::string(1, "WDSA"[held - 1])) || (movement == turned.key && gameTime() < turned.until)) return true;
    auto &stick = controls[0], &strip = controls[1];
    if (movement == "Q" || movement == "E") return strip.finger && (movement == "Q" ? strip.finger->slid < 0 : strip.finger->slid > 0);
    int direction = stickDirection(stick, 4);
    return direction >= 0 && std::string("WDSA").substr(size_t(direction / 2), 1) == movement;
}

std::optional<Wish> wishOf(const GameBase& screen, std::vector<TouchMove>& controls, int& moveDir) {
    auto &stick = controls[0], &strip = controls[1];
    bool isListening = screens().Listener() == &screen, isSpeaking = IsRecordingVoice();         // then only keys move the role
    if (!isListening || isSpeaking) {
        stick.finger.reset();
        strip.finger.reset();
    }
    if (!isListening) return {};
    auto& keys = Keyboard::instance();
    Wish wish;
    if (strip.finger) wish = {.turn = strip.finger->slid * 0.8f, .looks = true};
    else if (keys.isHeld("Q") || keys.isHeld("E")) wish = {.turn = keys.isHeld("Q") ? -3.0f : 3.0f, .looks = true};

    int direction = -1;
    if (int held = prefs().GestureEnable && !prefs().IsTouchTts && !isSpeaking ? Fingers::instance().moveDir() : 0) {
        direction = (held - 1) * 2;
        if (std::exchange(moveDir, held) != held) Say(moveStrs[direction], Saying::where);
    } else if (direction = stickDirection(stick, prefs().IsLockDir ? 4 : 8); direction < 0) direction = keyDirection(keys);
    if (direction >= 0 && !home<Guide>().isAt(GuideProcess::nav)) wish.walk = float(direction) * 45;
    return wish;
}
std::optional<Wish> MyWorldLayer::wish() { return world.hands ? world.hands() : wishOf(*this, controls, moveDir); }
