// Leads a newcomer by the hand: walking and turning, then people, then the help.
#include "common/unasked.hpp"
#include "core/audio.hpp"
#include "core/prefs.hpp"
#include "core/speech.hpp"
#include "core/spoken.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "ui/fingers.hpp"
#include "world/guide.hpp"
#include "world/my_world.hpp"

#include <algorithm>

namespace {
constexpr double often = 4, seldom = 30, soon = 3;      // seconds until something is said again, or for the first time
constexpr float enough = 3;                             // seconds that each movement takes
constexpr int lastOfAll = 1303;                         // whose talk ends the walk from one to the next

struct Movement {
    std::string key;
    Text what, withFingers;
};
const Movement movements[] = {
    {"W", {"前进", "walk forward"}, {"请触摸屏幕左下方移动区域向上推动前进", "Touch the lower left of the screen and push up to walk forward"}},
    {"S", {"后退", "walk back"}, {"请触摸屏幕左下方移动区域向下推动后退", "Touch the lower left of the screen and push down to walk back"}},
    {"A", {"左移", "step left"}, {"请触摸屏幕左下方移动区域向左推动左移", "Touch the lower left of the screen and push left to step left"}},
    {"D", {"右移", "step right"}, {"请触摸屏幕左下方移动区域向右推动右移", "Touch the lower left of the screen and push right to step right"}},
    {"Q", {"向左旋转", "turn left"}, {"请触摸屏幕右下方旋转区域向左推动旋转人物朝向", "Touch the lower right of the screen and push left to turn left"}},
    {"E", {"向右旋转", "turn right"}, {"请触摸屏幕右下方旋转区域向右推动旋转人物朝向", "Touch the lower right of the screen and push right to turn right"}},
};
const Text browseFirst{"请用三指下滑打开触摸浏览，再进行新手引导", "Swipe down with three fingers to turn on touch browsing, then the guide begins"};
const Text orShake{"也可以摇一摇手机", "Shaking the phone does it as well"};      // some phones keep three fingers for themselves
const Text toPeople{"请将焦点移动到主城导航列表，再按上光标确定", "Move the focus to the main city navigation list and press up"};
const Text inTheMiddle{"请在屏幕中间滑动", "Swipe in the middle of the screen"};          // the lower corners walk and turn
const Text toSomebody{"请切换到{0}，再按上光标确定", "Switch to {0} and press up"};
const Text toFunctions{"请将焦点移动到功能列表，再按上光标确定", "Move the focus to the function list and press up"};
const Text toSettings{"请将焦点切换到设置按钮，再按上光标确定", "Switch to the Settings button and press up"};
const Text toMenu{"请按下光标退出到主菜单", "Press down to return to the main menu"};

Text instruction(const Movement& movement) {
    if (!Fingers::instance().areUsed) return Text{"请按住{0}键{1}", "Hold {0} to {1}"}(movement.key, movement.what);
    return prefs().IsTouchTts ? movement.withFingers : browseFirst;
}
}

Routine MyWorldLayer::learnToMove() {
    double next = gameTime() + 1;                       // where one is comes first
    int times = 0;
    lesson = [&](auto& key) {                           // whoever presses something else hears again what is to be done
        if (key.size() > 1) next = gameTime();
    };
    for (auto& movement : movements) {
        float done = 0;
        Text said = instruction(movement);
        co_await until([&] {
            if (screens().Listener() != this) return false;
            Text now = instruction(movement);
            bool isNew = now != said;
            if (gameTime() >= next || isNew) {
                isNew ? PlayQueueTextSound(now) : PlayTextSound(now);           // a new one comes after what has brought it about
                if (now == browseFirst && ++times % 4 == 2) PlayQueueTextSound(orShake, Channel::common);
                next = gameTime() + (now == browseFirst ? ReadingTime(now.str()) + often : seldom);
                said = now;
            }
            if (makes(movement.key)) done += 1.0f / Clock::ticksPerSecond;
            return done > enough;
        });
        if (&movement != std::end(movements) - 1) PlayAudio("Voice/Wine/guli");
        next = gameTime() + soon;
    }
    co_await until([&] { return !makes("E"); });
    co_await wait(soon);                                // what lies ahead is said first
    lesson = {};
}

// Whoever waits, or walks while people are to be found, hears again what to do.
Routine MyWorldLayer::remind(std::function<Text()> words, std::function<bool()> isDone) {
    auto turns = [this] { return controls[1].finger.has_value(); };
    auto walks = [this] { return controls[0].finger || makes("W") || makes("S") || makes("A") || makes("D"); };
    for (double next = gameTime() + seldom; !isDone();) {
        co_await until([&] {
            bool isBusy = screens().Listener() != this || world.role.isAutoMoving();
            if (isBusy) next = gameTime() + seldom;
            return isDone() || gameTime() >= next || (!isBusy && home<Guide>().isAt(GuideProcess::nav) && (walks() || turns()));
        });
        if (!isDone() && !turns()) PlayTextSound(words());
        next = gameTime() + seldom;
        bool isSwipe = controls[0].finger || controls[1].finger;            // or meant to be one
        co_await until([&] { return isDone() || (!walks() && !turns()); });
        if (!isSwipe || isDone()) continue;
        co_await wait(0.1);                             // after what lies ahead
        PlayQueueTextSound(inTheMiddle, Channel::common);
    }
}

Routine MyWorldLayer::guide() {
    Undisturbed undisturbed;
    co_await learnToMove();
    auto somebody = std::ranges::find_if(world.map.people, [](auto& npc) { return npc.inList && npc.kind; });
    if (somebody == world.map.people.end()) co_return void(home<Guide>().process = GuideProcess::finsh);
    list->currentKey = std::to_string(somebody->id);    // there the list opens: with somebody whom the server lets talk
    focus.JumpToLayer(elements, 0, false);
    home<Guide>().process = GuideProcess::nav;
    PlayTextSound(Text{"做得很好，你已经学会了移动和转向。", "Well done, you have learned to move and turn. "} + toPeople);
    auto at = [](GuideProcess step) { return home<Guide>().isAt(step); };
    auto toNext = [this, name = somebody->name] { return &focus.Level() == list ? toSomebody(name) : toPeople; };
    co_await attempt(remind(toNext, [=] { return at(GuideProcess::help); }));
    focus.JumpToLayer(elements, 0, false);              // out of the list, from where the functions are found
    auto isSetting = [] { return screens().find("Setting") != nullptr; };
    while (!at(GuideProcess::finsh)) {
        co_await attempt(remind([this] { return &focus.Level() == functions ? toSettings : toFunctions; }, isSetting));
        home<Guide>().process = GuideProcess::help1;
        PlayQueueTextSound({"请把焦点左右切换到帮助按钮,按上光标确定", "Switch to the Help button and press up"});
        co_await until([isSetting] { return !isSetting(); });
        if (at(GuideProcess::help1)) home<Guide>().process = GuideProcess::help;          // it was left without that
    }
    Msg({"新手引导已结束，请把焦点左右切换到你要了解的内容，按上光标进入",
         "The newcomer guide is over. Switch left or right to what you want to learn about and press up to enter"});
}

Text MyWorldLayer::detour() {
    auto *level = &focus.Level(), *element = focus.Focused();
    if (home<Guide>().isAt(GuideProcess::nav)) return level == list || element == list ? Text() : toPeople;
    if (!home<Guide>().isAt(GuideProcess::help) || element == functions) return {};
    if (level == &elements) return toFunctions;
    if (level != functions) return toMenu;
    return element == functions->children[0].get() ? Text() : toSettings;
}

// A walk by itself begins. After the last talk of the guide it doesn't: something else is to be learnt.
bool OverGuide2() {
    auto& guide = home<Guide>();
    if (!guide.isAt(GuideProcess::task) || guide.answered != lastOfAll) return true;
    guide.process = GuideProcess::help;
    PlayQueueTextSound(phrases[743].text);
    return false;
}
