#include "ui/screen.hpp"

#include "core/audio.hpp"
#include "core/prefs.hpp"
#include "core/speech.hpp"
#include "ui/screens.hpp"

void GameBase::Init() {
    PlayAudio(finishSound);
    auto* list = elements.onlyList();                   // a screen that is one list begins with its first row
    focus.JumpToLayer(list ? *list : elements, 0);
}

void GameBase::ShakeLogic() { SetTouchEnable(); }

void GameBase::leave() {
    if (Late::is) return;
    bool heard = screens().Top() == this;
    closed = true;
    if (!screens().Top()) closed = false;
    else if (heard) screens().SayWhere();
}

void GameBase::Operate(GestureOperation operation) {
    if (!screens().waitingSince()) screens().acted = gameTime();           // two taps act later than they touch
    auto known = [&] { return operations.contains(operation); };
    if (!hasUpper && isPartII(operation) && !known()) operation = inPartI(operation);         // one part: both halves are part I
    if (operation >= FingerLeft) part = isPartII(operation) && !upper.root.children.empty() ? &upper : &focus;        // a board game's upper half holds nothing
    if (auto stroke = inPartI(operation); !known() && (stroke == FingerUp || stroke == FingerDown)) operation = stroke == FingerUp ? Press : Back;
    known() ? operations[operation]() : usual(operation);
}

void GameBase::usual(GestureOperation operation) {
    static constexpr const char* sounds[] = {"click", "back",
                                             "left_select", "right_select", "click", "back",          // one finger: left, right, up, down
                                             "switch",      "switch",       "click", "back",
                                             "edge",        "edge",         "click", "click"};
    PlayAudio(std::string("Sound/System/") + sounds[inPartI(operation)]);
    switch (inPartI(operation)) {
        case Press:
            screens().pressed = asks ? headline : part->Words();
            return part->TriggerClickEvent();
        case Back:
            if (!part->TriggerReturnEvent() && part == &focus) leave();
            return;
        case FingerLeft: return part->ExecutePreAction();
        case FingerRight: return part->ExecuteNextAction();
        case TwoFingersLeft: return part->SkipToPreItems();
        case TwoFingersRight: return part->SkipToNextItems();
        case TwoFingersUp:
            if (screens().find("MyWorld")) open("ChatKq");
            return;
        case ThreeFingersLeft: return part->SkipToFirstItem();
        case ThreeFingersRight: return part->SkipToEndItem();
        case ThreeFingersUp: return SetGraphicsEnable();
        default: return;
    }
}

void GameBase::tellMore(bool ofUpper) {
    if (ofUpper && hasUpper) return upper.SpeakElementDetail();
    if (auto own = keys.find("Y"); own != keys.end()) return own->second();
    focus.SpeakElementDetail();
}

void EnableGestures() {
    prefs().GestureEnable = true;
    Msg({"辅助功能已开启", "Speech is on"});
}

void TellSilence() {
    Text words{"朗读已关闭。按右光标，或在登录界面滑动一下，就能恢复", "Speech is off. The Right key brings it back, or a swipe on the login screen"};
    platform().speak(0, true, words.str());
}

void SetTouchEnable() {
    if (!prefs().GestureEnable) return;
    PlayAudio("Sound/System/click");
    prefs().IsTouchTts = !prefs().IsTouchTts;
    Msg(prefs().IsTouchTts ? Text{"触摸浏览已开启", "Touch browsing is on"}
                           : Text{"触摸浏览已关闭", "Touch browsing is off"});
}

void Translate() { open("Translate", Speech::instance().CurTTsSoundContent); }

void SetGraphicsEnable() {
    prefs().GraphicsEnable = !prefs().GraphicsEnable;
    Msg(prefs().GraphicsEnable ? Text{"图像显示已打开", "The picture is on"}
                               : Text{"图像显示已关闭", "The picture is off"});
}
