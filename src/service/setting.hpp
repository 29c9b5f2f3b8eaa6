#pragma once
#include "core/prefs.hpp"
#include "ui/screens.hpp"

// The settings: four tabs of rows, each change applied and kept at once, then the doors to the services.
class SettingLayer : public GameBase {
public:
    SettingLayer();

private:
    // A setting that is on or off: its name, what it does, where it is kept, what else a change does.
    struct Row {
        Text name, about;
        Pref<bool>& value;
        std::function<void(bool)> also = {};
    };
    ScreenElement& tab(const Text& name, const Text& about);
    static void rows(ScreenElement& tab, const std::vector<Row>& rows);

    // One of several: what is kept, and its name.
    struct Choice {
        int value;
        Text name;
    };
    static void oneOf(ScreenElement& group, Pref<int>& setting, const std::vector<Choice>& choices, std::function<void()> also = {});

    void functionTab();
    void messageTab();
    void soundTab();
    void graphicsTab();
    void services();
    void guide(ScreenElement& help);                    // a newcomer is led to the help
    void instead(const char* name);                     // opens another screen, and closes this one once that stands

    Routine chooseHidden();                             // which players around are heard
    Routine probeDelay();
    Routine feedback();
    Routine OnQuit();

    std::optional<double> viewDelayTime;                // when the last probe left
};

void OnQuitAction();                                    // leaves the game for the login screen
