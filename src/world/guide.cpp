// Leads a newcomer by the hand: walking and turning, then people, then the help.
#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "core/prefs.hpp"
#include "core/spoken.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "ui/coaching.hpp"
#include "ui/fingers.hpp"
#include "world/folk.hpp"
#include "world/guide.hpp"
#include "world/my_world.hpp"

#include <algorithm>

namespace {
constexpr double often = 4, seldom = 30, soon = 3;      // seconds until something is said again, or for the first time
constexpr float enough = 3;                             // seconds that each movement takes
constexpr double shortest = 0.5;                        // walk with a finger; else it is a swipe
constexpr int lastOfAll = oldWhitebrow;                 // whose talk ends the walk from one to the next

struct Movement {
    std::string key;
    Text what, dragged, withFingers, sliding;           // dragged: by a mouse; sliding: without touch browsing
};
const Movement movements[] = {
    {"W", {"前进", "walk forward"}, {"上", "up"}, {"请触摸屏幕左下方移动区域向上推动前进", "Touch the lower left of the screen and push up to walk forward"},
        {"手指向上滑并停住，就能前进", "Slide up and stay there to walk forward"}},
    {"S", {"后退", "walk back"}, {"下", "down"}, {"请触摸屏幕左下方移动区域向下推动后退", "Touch the lower left of the screen and push down to walk back"},
        {"手指向下滑并停住，就能后退", "Slide down and stay there to walk back"}},
    {"A", {"左移", "step left"}, {"左", "left"}, {"请触摸屏幕左下方移动区域向左推动左移", "Touch the lower left of the screen and push left to step left"},
        {"手指向左滑并停住，就能左移", "Slide left and stay there to step left"}},
    {"D", {"右移", "step right"}, {"右", "right"}, {"请触摸屏幕左下方移动区域向右推动右移", "Touch the lower left of the screen and push right to step right"},
        {"手指向右滑并停住，就能右移", "Slide right and stay there to step right"}},
    {"Q", {"向左旋转", "turn left"}, {"左", "left"}, {"请触摸屏幕右下方旋转区域向左推动旋转人物朝向", "Touch the lower right of the screen and push left to turn left"},
        {"两指左滑三次，向左转身", "Swipe left with two fingers, three times, to turn left"}},
    {"E", {"向右旋转", "turn right"}, {"右", "right"}, {"请触摸屏幕右下方旋转区域向右推动旋转人物朝向", "Touch the lower right of the screen and push right to turn right"},
        {"两指右滑三次，向右转身", "Swipe right with two fingers, three times, to turn right"}},
};
const Text browseFirst{"请用三指下滑打开触摸浏览，再进行新手引导", "Swipe down with three fingers to turn on touch browsing, then the guide begins"};
const Text orShake{"也可以摇一摇手机，或者两指向下再向右滑", "Shaking the phone does it as well, and so do two fingers down, then right"};      // some phones keep three fingers for themselves
const Text toPeople{"请将焦点移动到主城导航列表，再按上光标确定", "Go left or right to Main City Navigation, and press up"};
const Text intoPeople{"请按上光标进入主城导航列表", "Press up to go into Main City Navigation"};           // the same for whoever is there already
const Text inTheMiddle{"请在屏幕中间滑动", "Swipe in the middle of the screen"};          // the lower corners walk and turn
const Text toSomebody{"请切换到{0}，再按上光标确定", "Go left or right to {0}, and press up"};
const Text toThem{"请按上光标确定，走到{0}那里", "Press up to walk to {0}"};
const Text toFunctions{"请将焦点移动到功能列表，再按上光标确定", "Go left or right to Functions, and press up"};
const Text intoFunctions{"请按上光标进入功能列表", "Press up to go into Functions"};
const Text toSettings{"请将焦点切换到设置按钮，再按上光标确定", "Go left or right to Settings, and press up"};
const Text toOpen{"请按上光标打开设置", "Press up to open the settings"};
const Text toMenu{"请按下光标退出到主菜单", "Press down to return to the main menu"};

Pref<int> firstFight() { return {prefs().store, "FirstFight" + std::to_string(home().RoleId), 0}; }       // 1: it is still to come

Text instruction(const Movement& movement, bool slides) {
    auto& fingers = Fingers::instance();
    bool turns = movement.key == "Q" || movement.key == "E";
    if (fingers.isMouse && Layout::isDrawn()) return Text{"请按住{0}往{1}拖，{2}", "Hold the {0} and drag {1} to {2}"}(handControls()[turns].name, movement.dragged, movement.what);
    if (!fingers.areUsed) return Text{"请按住{0}键{1}", "Hold {0} to {1}"}(movement.key, movement.what);
    return prefs().IsTouchTts ? movement.withFingers : slides ? movement.sliding : browseFirst;
}

Said praise(double lasts) { return conductor().say({.text = Text{"很好", "Well done"}.str(), .kind = Saying::brought, .recording = "Voice/Wine/guli", .matters = within(lasts)}); }

// Says how to make a movement: as it begins, when the player takes to fingers or keys, and now and then to whoever waits.
class Instructor {
public:
    void begin(const Movement& next) {
        bool isFirst = !std::exchange(movement, &next);
        due = gameTime() + isFirst;                     // where one is comes first
        slides = !isFirst && Fingers::instance().areUsed && !prefs().IsTouchTts;
        *said = instruction(next, slides);
    }
    void end() { *said = {}; }                          // what still waits is worth nothing
    void repeat(double after = 0) { due = gameTime() + after; }
    void walks() {                                      // he has found out by himself how a finger walks
        if (slides || !Fingers::instance().areUsed || prefs().IsTouchTts) return;
        slides = true;
        *said = instruction(*movement, slides);
        due = gameTime() + often;
    }
    void tick() {
        Text now = instruction(*movement, slides);
        bool isNew = now != *said;
        if (gameTime() < due && !isNew) return;
        say(*said = now, isNew ? Saying::hint : Saying::told);              // a new one comes after what has brought it about
        if (now == browseFirst && ++told % 2 == 0) say(told % 4 ? orShake : movement->sliding, Saying::hint);
        due = gameTime() + (now == browseFirst ? ReadingTime(now.str()) + often : seldom);
    }

private:
    const Movement* movement = nullptr;
    bool slides = false;                                // he has walked without touch browsing, and goes on so
    const std::shared_ptr<Text> said = std::make_shared<Text>();            // what is to be done now
    double due = 0;
    int told = 0;                                       // how often, that touch browsing comes first

    void say(const Text& words, Saying kind) const {
        conductor().say({.text = words.str(), .kind = kind, .isBound = kind == Saying::hint, .matters = [said = said, now = *said] { return *said == now; }});
    }
};

// How long somebody has made a movement. Whoever stops too early hears that it takes longer.
class Exercise {
public:
    bool isEnough(bool makes) {
        if (makes) seconds += 1.0f / Clock::ticksPerSecond, last = gameTime();
        else if (last && gameTime() > last + 1) PlayTextSound({"很好，再久一点", "Good. A little longer"}), last = 0;
        return seconds > enough;
    }

private:
    float seconds = 0;
    double last = 0;
};
}

Routine MyWorldLayer::learnToMove() {
    Instructor instructor;
    lesson = [&](auto& key) {                           // whoever presses something else hears again what is to be done
        if (std::ranges::find(movements, key, &Movement::key) == std::end(movements)) instructor.repeat();
    };
    for (auto& movement : movements) {
        bool isLast = &movement == std::end(movements) - 1;
        Exercise exercise;
        instructor.begin(movement);
        co_await until([&] {
            if (screens().Listener() != this) return instructor.repeat(1), false;           // who comes back, from the settings of the voice, say, hears it again
            if (std::ranges::any_of(movements, [this](auto& each) { return makes(each.key); })) {
                instructor.walks();
                if (!makes(movement.key)) instructor.repeat(1);             // something else: he hears again what is to be done
            }
            instructor.tick();
            return exercise.isEnough(makes(movement.key));
        });
        instructor.end();
        Said well = isLast ? nullptr : praise(2);
        co_await until([&] { return !makes(movement.key) && (!well || well->isOver()); });
        if (movement.key == "Q" || isLast) co_await wait(soon);             // what lies ahead is said first
    }
    lesson = {};
}

// Whoever has done what was said, and stops there, hears what comes next; whoever waits, or walks on and on while people are to be
// found, hears it again.
Routine MyWorldLayer::remind(std::function<Text()> words, std::function<bool()> isDone) {
    auto isHeld = [this] { return controls[0].finger || controls[1].finger; };
    auto moves = [=, this] { return isHeld() || std::ranges::any_of(movements, [this](auto& each) { return makes(each.key); }); };
    Text told = words();
    Said hint;
    auto isNew = [&] { return words() != told || (hint && hint->isOver() && !hint->began); };            // or he has gone on before it began
    double free = 0;                                    // from when on: the walk that follows a talk doesn't begin at once
    for (double next = gameTime() + seldom; !isDone();) {
        co_await until([&] {
            bool isBusy = screens().Listener() != this || world.role.isAutoMoving();
            if (isBusy) free = gameTime() + 1;
            if (isBusy || conductor().isSpeaking()) next = gameTime() + seldom;         // he may have just heard it
            return isDone() || (gameTime() > free && isNew()) || gameTime() >= next || (!isBusy && home<Guide>().isAt(GuideProcess::nav) && moves());
        });
        if (!isDone() && isNew()) {
            told = words();
            hint = conductor().say({.text = Coached(told).str(), .kind = Saying::hint, .isBound = true, .matters = [isHere = WhileHere()] {
                return isHere() && !::world().role.isAutoMoving();
            }});
            next = gameTime() + seldom;
            continue;
        }
        double since = gameTime();
        bool byFinger = isHeld();
        co_await until([&] { return isDone() || !moves() || gameTime() > since + enough; });
        if (isDone()) co_return;
        if (byFinger && gameTime() < since + shortest) {                    // it was meant to be a swipe
            co_await wait(0.1);                         // after what lies ahead
            PlayQueueTextSound(inTheMiddle, Channel::common);
        } else if (moves() || gameTime() >= next) {
            PlayTextSound(Coached(words()));
            next = gameTime() + seldom;
            co_await until([&] { return isDone() || !moves(); });
        }
    }
}

Routine MyWorldLayer::guide() {
    Undisturbed undisturbed;
    auto at = [](GuideProcess step) { return home<Guide>().isAt(step); };
    firstFight() = 1;
    co_await learnToMove();
    auto somebody = std::ranges::find_if(world.map.people, [](auto& npc) { return npc.inList && npc.kind; });
    if (somebody == world.map.people.end()) co_return void(home<Guide>().process = GuideProcess::finished);
    elements.forget();                                  // before all of them: either way, the first step leads to the list
    list->currentKey = std::to_string(somebody->id);    // there it opens: with somebody whom the server lets talk
    focus.JumpToLayer(elements, -1, false);
    home<Guide>().process = GuideProcess::nav;
    PlayTextSound(Text{"做得很好，你已经学会了移动和转向。", "Well done, you have learned to move and turn. "} + Coached(toPeople));
    auto toNext = [this, name = somebody->name, key = list->currentKey] {
        if (&focus.Level() != list) return focus.Focused() == list ? intoPeople : toPeople;
        return list->currentKey == key ? toThem(name) : toSomebody(name);
    };
    co_await attempt(remind(toNext, [=] { return at(GuideProcess::help); }));
    focus.JumpToLayer(elements, 0, false);              // out of the list, from where the functions are found
    auto isSetting = [] { return screens().find("Setting") != nullptr; };
    while (!at(GuideProcess::finished)) {
        co_await attempt(remind([this] {
            if (&focus.Level() != functions) return focus.Focused() == functions ? intoFunctions : toFunctions;
            return focus.Focused() == functions->children[0].get() ? toOpen : toSettings;
        }, isSetting));
        home<Guide>().process = GuideProcess::help1;
        PlayQueueTextSound(Coached({"请把焦点左右切换到帮助按钮,按上光标确定", "Go left or right to Help, and press up"}));
        co_await until([isSetting] { return !isSetting(); });
        if (at(GuideProcess::help1)) home<Guide>().process = GuideProcess::help;          // it was left without that
    }
    Msg(Coached({"新手引导已结束，请把焦点左右切换到你要了解的内容，按上光标进入",
                 "That was the newcomer guide. Go left or right to what you want to know, and press up"}));
}

Text MyWorldLayer::detour() {
    auto *level = &focus.Level(), *element = focus.Focused();
    if (home<Guide>().isAt(GuideProcess::nav)) return level == list || element == list ? Text() : toPeople;
    if (!home<Guide>().isAt(GuideProcess::help) || element == functions) return {};
    if (level == &elements) return toFunctions;
    if (level != functions) return toMenu;
    return element == functions->children[0].get() ? Text() : toSettings;
}

Text HowToFight() {
    auto isDue = firstFight();
    if (!isDue.get()) return {};
    isDue = 0;
    return Fingers::instance().areUsed ? Text{"左右滑选做什么，向上滑确定。两指下滑，就交给自动模式", "Swipe left or right to choose what to do, up to confirm. Slide two fingers down to leave it to automatic mode"}
                                       : Text{"左右光标选做什么，上光标确定。Ctrl加下光标，就交给自动模式", "Left and Right choose what to do, Up confirms. Control with Down leaves it to automatic mode"};
}

// A walk by itself begins. After the last talk of the guide it doesn't: something else is to be learnt.
bool OverGuide2() {
    auto& guide = home<Guide>();
    if (!guide.isAt(GuideProcess::task) || guide.answered != lastOfAll) return true;
    guide.process = GuideProcess::help;
    praise(seldom);                                     // behind what the quest has brought
    PlayQueueTextSound(Coached(phrases[Phrase::quests].text));
    return false;
}
