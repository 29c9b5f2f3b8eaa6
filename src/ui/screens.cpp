#include "ui/screens.hpp"

#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "ui/fingers.hpp"
#include "ui/keyboard.hpp"
#include "ui/typing.hpp"

#include <algorithm>

namespace {
// Hears the player while an answer is awaited, so that nothing else is started meanwhile.
class WaitReqLayer : public GameBase {
public:
    WaitReqLayer() {
        elements.Plain([] { return gameTime() - screens().waitingSince().value_or(gameTime()) > 2 ? Text{"加载中", "Loading"} : Text(); });
        operations[Back] = [] { PlayAudio("Sound/System/back"); };
        operations[TwoFingersUp] = [] { PlayAudio("Sound/System/click"); };
    }
};
}

Screens::Screens() : waits(std::make_unique<WaitReqLayer>()) {}

Screens::~Screens() {
    while (!open.empty()) open.pop_back();              // what ends here may still ask for the screens below
}

GameBase& Screens::add(std::unique_ptr<GameBase> made, const std::string& name, const std::string& argument, GameBase* above) {
    Late anyway(false);                                 // what stands works as ever
    auto* before = Top();
    auto below = std::ranges::find(open, above, &std::unique_ptr<GameBase>::get);
    auto& screen = **open.insert(below == open.end() ? below : std::next(below), std::move(made));
    screen.name = name;
    screen.argument = argument;
    if (screen.headline.empty()) screen.headline = screen.asks && before && pressed.empty() ? before->headline : pressed;
    if (screen.standsAlone)
        for (auto& other : open)
            if (other.get() != &screen) other->close();
    if (screen.closed) return screen;
    if (Top() == &screen) heard = &screen;
    screen.isMet = true;
    screen.Init();
    return screen;
}

void Screens::stand(std::unique_ptr<GameBase> made, const std::string& name, const std::string& argument) {
    auto* top = Top();
    bool waits = top && top->asks && !top->isRemark && goals[name].isBefore(*top) && !made->standsAlone;
    goals[name].forget();
    if (!waits) return void(add(std::move(made), name, argument));
    auto& screen = queue(std::move(made));
    screen.name = name, screen.argument = argument, screen.headline = pressed;
}

GameBase& Screens::queue(std::unique_ptr<GameBase> question) {           // below the one that the player is on, behind those that wait already
    if (Top()->isRemark) {
        Top()->close();
        return add(std::move(question));
    }
    auto last = std::find_if(open.rbegin(), open.rend(), [this](auto& screen) { return screen->isMet && !screen->closed && screen.get() != Top(); });
    return **open.insert(last.base(), std::move(question));
}

void Screens::askNext(bool isActing) {                  // nobody answers what he hasn't heard
    constexpr double moment = 0.2;                      // in which a talk goes on
    auto* top = Top();
    if (top == heard) {
        if (top) top->wasHeard = true;
        return void(left = gameTime());
    }
    if (top && (top->asks || !top->isMet) && !isActing && gameTime() < left + moment) return;
    if (top && (top->asks || !top->wasHeard)) SayWhere();           // never heard: as a battle that has begun below a talk
    heard = top;
}

GameBase* Screens::find(const std::string& name) {
    for (auto& screen : open)
        if (!screen->closed && screen->name == name) return screen.get();
    return nullptr;
}

GameBase* Screens::Listener() { return waitingSince() ? waits.get() : Top(); }

bool Screens::isOn(const ScreenGestures& part) {
    return std::ranges::any_of(std::array{Top(), Listener()}, [&](auto* screen) { return screen && (&screen->focus == &part || &screen->upper == &part); });
}

GameBase* Screens::Highest(const std::function<bool(GameBase&)>& which) {
    auto highest = std::find_if(open.rbegin(), open.rend(), [&](auto& screen) { return !screen->closed && !screen->hidden && which(*screen); });
    return highest == open.rend() ? nullptr : highest->get();
}

GameBase* Screens::Top() {
    return Highest([](auto&) { return true; });
}

GameBase* Screens::Lowest() {
    auto lowest = std::ranges::find(open, false, [](auto& screen) { return screen->closed; });
    return lowest == open.end() ? nullptr : lowest->get();
}

void Screens::Show(GameBase& screen) {
    auto at = std::find_if(open.begin(), open.end(), [&](auto& other) { return other.get() == &screen; });
    open.splice(open.end(), open, at);
    screen.hidden = false;
    SayWhere();
}

void Screens::SayWhere() {
    if (!(heard = Top())) return;
    if (std::exchange(heard->isMet, true)) heard->ComeBack();
    else heard->Init();
}

void Screens::closeAll(const std::set<std::string>& but) {
    for (auto& screen : open)
        if (!but.contains(screen->name)) screen->close();
}

bool Screens::holdWork() const {
    return std::ranges::any_of(open, [](auto& screen) { return !screen->closed && screen->holdsWork; });
}

std::function<bool()> WhileHere() {
    auto where = [] { return screens().Top() ? screens().Top()->Where() : Text(); };
    return [where, at = where()] { return where() == at; };
}

void Screens::tick(const Input& input) {
    auto& typing = Typing::instance();
    bool isTouched = std::ranges::any_of(input.touches, [](auto& touch) { return touch.phase == Touch::Began; });
    bool isNew = isTouched || !input.keys.empty() || !input.typed.empty() || input.composed || input.wheel || input.shaken || input.closed;
    bool isActing = isNew || !input.touches.empty();
    if (isActing || !input.held.empty()) conductor().acts(isNew);
    if (isActing && !waitingSince()) acted = gameTime(), pressed = {};
    askNext(isActing);
    typing.follow(Top());                               // what the server tells may have closed its screen
    Fingers::instance().hear(input);
    if (typing) {
        typing.hear(input);
        if (typing) Keyboard::instance().release();
    } else Keyboard::instance().hear(input);

    if (auto* top = Top(); top && input.paused == false && !typing && top->part->Level().current >= 0)
        top->part->ExecuteCurAction();                  // whoever was called away hears where that was
    else if (input.focused == true && !typing && !conductor().isSpeaking())              // and what was said last, back in the window
        PlayTextSound(Speech::instance().OriginalText);

    for (auto& screen : open) {
        if (!screen->closed) screen->routines.tick();
        if (!screen->closed) screen->UpdateAlways();
    }
    if (auto* top = Top()) {
        top->focus.Update();
        top->upper.Update();
        top->UpdateLogic();
    }
    typing.follow(Top());
    if (heard && heard->closed) heard = nullptr;
    open.remove_if([](auto& screen) { return screen->closed && !screen->routines.outlive(); });
    for (auto& screen : open)
        if (screen->closed) screen->guards.clear(), screen->routines.tick();
}

Until openNamed(const std::string& name, const std::string& argument) {
    auto door = screens().doors.find(name);
    if (Late::is && screens().offered.contains(name)) return until([] { return true; });
    if (door == screens().doors.end()) notOpenYet();
    else door->second(argument);
    return until([name] { return !screens().isOpen(name); });
}

void openOffered(const std::string& name) { screens().offered.contains(name) ? void(open(name)) : notOpenYet(); }

void notOpenYet() { Msg({"尚未开放", "Not open yet"}); }
