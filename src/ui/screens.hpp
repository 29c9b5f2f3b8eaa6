#pragma once
#include "core/clock.hpp"
#include "platform/live.hpp"
#include "ui/handed.hpp"
#include "ui/screen.hpp"

// The open screens, the lowest first. Only the highest that is not hidden hears the player.
class Screens : public Live<Screens> {
public:
    Screens();
    ~Screens();

    // Opens a screen by its type. Open already, it comes to the front. A question that the player hasn't set off himself waits
    // until the one that he is on has been answered, or his battle is over, unless it has seconds.
    template <class Screen, class... Arguments> Screen& LoadScene(Arguments&&... arguments) {
        for (auto& screen : open)
            if (auto* same = dynamic_cast<Screen*>(screen.get()); same && !same->closed && !same->asks && !Late::is) return Show(*same), *same;
        auto made = std::make_unique<Screen>(std::forward<Arguments>(arguments)...);
        if (Late::is) made->closed = true;
        auto* top = Top();
        bool isBusy = dynamic_cast<Screen*>(top) || (top && top->name == "Battle");
        bool waits = made->asks && !made->isPressing && !made->closed && acted < gameTime() && isBusy;
        return static_cast<Screen&>(waits ? queue(std::move(made)) : add(std::move(made)));
    }
    GameBase& add(std::unique_ptr<GameBase> screen, const std::string& name = "", const std::string& argument = "", GameBase* above = nullptr);      // else above all
    void stand(std::unique_ptr<GameBase> screen, const std::string& name, const std::string& argument);         // as add(), but below a question that has come since he sought it
    template <class Screen> Screen* GetSceneLayerController();

    GameBase* find(const std::string& name);            // an open screen
    GameBase* Highest(const std::function<bool(GameBase&)>& which);          // neither closed nor hidden
    GameBase* Top();                                    // the one that the player is on
    GameBase* Lowest();
    GameBase* Listener();                               // what hears gestures and keys: while an answer is awaited, not the screen
    bool isOn(const ScreenGestures& part);              // the player
    void Show(GameBase& screen);                        // comes to the front, hidden or not, and says where one is
    void SayWhere();                                    // on the screen that has come to the top again
    void closeAll(const std::set<std::string>& but = {});           // without a word; `but` names screens
    bool holdWork() const;                              // one of them does

    std::map<std::string, Goal> goals;                  // screens that open later, with an answer
    bool isOpen(const std::string& name) { return find(name) || goals[name].isSought(); }

    void tick(const Input& input);

    std::function<std::optional<double>()> waitingSince = [] { return std::nullopt; };         // for an answer

    // What can be opened by name: screens, and other things that rooms start for each other.
    std::map<std::string, std::function<void(const std::string& argument)>> doors;
    std::set<std::string> offered;                      // those that a server may open as well

    Text pressed;                                       // what the player pressed last, as long as he does nothing else
    double acted = -1;                                  // when he last did something: nothing while he waits for an answer

private:
    std::unique_ptr<GameBase> waits;
    std::list<std::unique_ptr<GameBase>> open;
    GameBase* heard = nullptr;                          // the one that has said where one is
    double left = 0;                                    // when the player was last there

    GameBase& queue(std::unique_ptr<GameBase> question);
    void askNext(bool isActing);
};
inline Screens& screens() { return Screens::instance(); }

// Opens what a feature reported under this name and hands it numbers and texts. Awaited, it goes on when that screen has closed.
// What nobody reported says that it is not open yet.
Until openNamed(const std::string& name, const std::string& argument);
template <class... Values> Until open(const std::string& name, const Values&... values) { return openNamed(name, handed::packed(values...)); }
template <class... Values> Until open(const char* name, const Values&... values) { return openNamed(name, handed::packed(values...)); }
inline Until open(const char* name, int value) { return openNamed(name, std::to_string(value)); }         // never the system's open()

std::function<bool()> WhileHere();                      // .matters = WhileHere(): a hint for the element that the player is at

// A screen that needs no class of its own: a function adds its elements.
class ElementsLayer : public GameBase {
public:
    explicit ElementsLayer(const std::function<void(ScreenElement&)>& add) { add(elements); }
};

void openOffered(const std::string& name);              // what a server names: never a door that is only ours
void notOpenYet();                                      // what a door says whose screen isn't built yet

template <class Screen> Screen* Screens::GetSceneLayerController() {
    for (auto& screen : open)
        if (auto* found = dynamic_cast<Screen*>(screen.get()); found && !screen->closed) return found;
    return nullptr;
}
