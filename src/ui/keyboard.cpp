#include "ui/keyboard.hpp"

#include "core/audio.hpp"
#include "core/prefs.hpp"
#include "core/speech.hpp"
#include "ui/screens.hpp"

#include <algorithm>

namespace {
struct Key {
    const char* chord;
    GestureOperation operation;
    bool repeats = false;
};
constexpr Key gestures[] = {
    {"Left", FingerLeft, true}, {"Right", FingerRight, true}, {"Up", FingerUp}, {"Down", FingerDown},
    {"Home", FingerLeftII, true}, {"End", FingerRightII, true}, {"Tab", FingerRightII, true}, {"Shift+Tab", FingerLeftII, true},
    {"Return", FingerUpII}, {"Space", FingerUpII}, {"Backspace", FingerDownII},
    {"Shift+Left", FingerLeftII, true}, {"Shift+Right", FingerRightII, true}, {"Shift+Up", FingerUpII}, {"Shift+Down", FingerDownII},
    {"Ctrl+Left", TwoFingersLeft}, {"Ctrl+Right", TwoFingersRight}, {"Ctrl+Up", TwoFingersUp}, {"Ctrl+Down", TwoFingersDown},
    {"Ctrl+Home", TwoFingersLeftII}, {"Ctrl+End", TwoFingersRightII}, {"F1", TwoFingersUpII}, {"Ctrl+Backspace", TwoFingersDownII},
    {"Ctrl+Shift+Left", TwoFingersLeftII}, {"Ctrl+Shift+Right", TwoFingersRightII},
    {"Ctrl+Shift+Up", TwoFingersUpII}, {"Ctrl+Shift+Down", TwoFingersDownII},
    {"PageUp", ThreeFingersLeft}, {"PageDown", ThreeFingersRight},
    {"Alt+Left", ThreeFingersLeft}, {"Alt+Right", ThreeFingersRight}, {"Alt+Up", ThreeFingersUp}, {"Alt+Down", ThreeFingersDown},
    {"Ctrl+PageUp", ThreeFingersLeftII}, {"Ctrl+PageDown", ThreeFingersRightII},
    {"Shift+Alt+Left", ThreeFingersLeftII}, {"Shift+Alt+Right", ThreeFingersRightII},
    {"Shift+Alt+Up", ThreeFingersUpII}, {"Shift+Alt+Down", ThreeFingersDownII},
};

// The keypad's + and −, with what is held beside them
struct VolumeKey {
    const char* beside;
    Pref<float> GamePrefs::* volume;
    Text name;
};
const VolumeKey volumeKeys[] = {
    {"Ctrl+Shift+", &GamePrefs::MusicVolume, {"音乐音量", "Music Volume "}},
    {"Ctrl+", &GamePrefs::SoundVolume, {"音效音量", "Sound Volume "}},
    {"Alt+", &GamePrefs::VoiceVolume, {"语音音量", "Voice Volume "}},
};
void changeVolume(const VolumeKey& key, int by) {
    auto& volume = prefs().*key.volume;
    SetVolume(volume, TenthsOf(volume) + by);
    int now = TenthsOf(volume);
    PlayTextSound(key.name + std::to_string(now) + (now == 10  ? Text{"已最大", ", the most"}
                                                    : now == 0 ? Text{"已最小", ", the least"}
                                                               : Text()));
    PlayVolumeSample(volume);
}
}

void Keyboard::hear(const Input& input) {
    down.insert(input.keys.begin(), input.keys.end());
    std::erase_if(down, [&](auto& key) { return !input.held.contains(key.substr(key.find_last_of('+', key.size() - 2) + 1)); });
    for (auto& key : input.keys) press(key);
    if (repeat.key.empty()) return;
    if (!input.held.contains(repeat.key)) repeat.key.clear();
    else if (gameTime() > repeat.next) {
        repeat.next = gameTime() + 0.08;
        if (auto* listener = screens().Listener()) listener->Operate(repeat.operation);
    }
}

void Keyboard::press(const std::string& key) {
    auto* listener = screens().Listener();
    if (!listener) return;
    if (key == "Escape") return escape();
    if (!prefs().GestureEnable && key == "Right") return EnableGestures();
    if (!prefs().GestureEnable) return void(everywhere(key));
    if (listener->lesson) return everywhere(key) ? void() : listener->lesson(key);
    if (auto own = listener->keys.find(key); own != listener->keys.end()) return own->second();
    if (auto known = std::ranges::find(gestures, key, &Key::chord); known != std::end(gestures)) {
        if (known->repeats) repeat = {key.substr(key.rfind('+') + 1), known->operation, gameTime() + 0.5};
        return listener->Operate(known->operation);
    }
    if (everywhere(key)) return;

    auto* field = listener->focus.Focused();
    if (field && field->entry && key.size() == 1 && key != "Y") return PlayTextSound({"先按上光标，再输入", "Press Up first, then type"});
    if (key == "Ctrl+C") CopyToClipboard();
    if (key == "Ctrl+Alt+C") CopyOriginalTextToClipboard();
    if (key == "Ctrl+D") CopyAllClipboard();
    if (key == "Ctrl+T") Translate();
    if (key == "Ctrl+Q") listener->ShakeLogic();
    if (key == "Y" || key == "Ctrl+Y") listener->tellMore(key == "Ctrl+Y");
    if (key == "Delete") PlayAudio("Sound/System/back");
}

bool Keyboard::everywhere(const std::string& key) {
    for (auto& volume : volumeKeys)
        for (auto [sign, by] : {std::pair{"Keypad +", +1}, {"Keypad -", -1}})
            if (key == volume.beside + std::string(sign)) return changeVolume(volume, by), true;
    if (key == "Alt+Y") open("TtsSetting");
    else if (key == "Ctrl+M") {
        prefs().MuteAllSound = !prefs().MuteAllSound;
        ApplyVolumes();
        PlayTextSound(prefs().MuteAllSound ? Text{"已静音", "Sounds off"} : Text{"已取消静音", "Sounds on"});
    } else if (key == "F3") {
        if (screens().find("MyWorld")) open("Setting");
        PlayAudio("Sound/System/click");
    } else if (key == "Ctrl+Return") {
        bool isLeft = prefs().IsFullScreen;
        if (screens().find("Setting")) PlayTextSound(isLeft ? Text{"已关闭全屏显示", "Full screen is off"} : Text{"已开启全屏显示", "Full screen is on"});
        else PlayTextSound(isLeft ? Text{"窗口显示", "Window display"} : Text{"全屏显示", "Full screen display"});
        prefs().IsFullScreen = !prefs().IsFullScreen;
        platform().fullScreen(prefs().IsFullScreen);
    } else return false;
    return true;
}
