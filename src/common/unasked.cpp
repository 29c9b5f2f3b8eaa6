#include "common/unasked.hpp"

#include "core/audio.hpp"
#include "core/music.hpp"
#include "core/speech.hpp"
#include "player.hpp"
#include "ui/dialogs.hpp"
#include "ui/typing.hpp"
#include "world/guide.hpp"

#include <algorithm>

namespace {
constexpr double patience = 300, between = 180;
constexpr double breath = 3;                            // first one hears where one is
constexpr size_t most = 3;                              // things in one sentence

struct Mentioned {                                      // to the role that plays
    std::vector<Text> atEntry;
    bool hasEntered = false;                            // who comes back after a lost connection has heard it
    double last = -between;
    std::string words = {};                             // said last
};
int absorbing = 0;

void say(const Text& words) {
    auto& said = home<Mentioned>();
    if (said.words == words.str() && gameTime() < said.last + breath) return;          // what has waited twice is still one piece of news
    said.words = words.str(), said.last = gameTime();
    Msg(words);
}

Routine sayLater(Text words) {
    auto isThere = whoPlays();
    double end = gameTime() + patience;
    co_await FreeToListen(patience);
    if (isThere() && gameTime() < end) say(words);
}

Routine sayWhatWaits() {
    auto isThere = whoPlays();
    co_await until([&] { return !isThere() || !home().isEntering; });
    co_await wait(breath);                              // other answers come meanwhile
    if (!isThere()) co_return;
    auto& [things, hasEntered, last, said] = home<Mentioned>();
    hasEntered = true;
    Text all;
    for (auto& thing : things | std::views::take(most)) all += all.empty() ? thing : Text{"，", ", "} + thing;
    Mention(all);
}
}

void Mention(const Text& words, Urgency urgency) {
    auto& [things, hasEntered, last, said] = home<Mentioned>();
    auto start = [](Routine routine) { game().routines.start(std::move(routine)); };
    if (urgency == Urgency::chatter) {
        if (CanListen() && gameTime() >= last + between) say(words);
    } else if (urgency == Urgency::atEntry || urgency == Urgency::tonight) {
        if (!home().UserID || !home<Guide>().isAt(GuideProcess::finsh)) return;          // a newcomer finds it by himself
        if (things.empty()) start(sayWhatWaits());
        if (!hasEntered) things.insert(urgency == Urgency::tonight ? things.begin() : things.end(), words);
    } else if (CanListen()) say(words);
    else start(sayLater(words));
}

bool CanListen() { return !game().isInBattle && !Typing::instance() && !absorbing && !IsTalkedTo(); }

bool IsTalkedTo() {
    auto* top = screens().Top();
    return IsPlayStory() || (top && top->asks) || IsSomebodyTalking();
}

Until FreeToListen(double patience) {
    double freeSince = CanListen() ? gameTime() - breath : gameTime();
    return until([isThere = whoPlays(), end = gameTime() + patience, freeSince]() mutable {
        if (!CanListen()) freeSince = gameTime();
        return !isThere() || gameTime() >= end || gameTime() >= freeSince + breath;
    });
}

Undisturbed::Undisturbed() { ++absorbing; }
Undisturbed::~Undisturbed() { --absorbing; }

bool IsSomebodyTalking() {
    return screens().GetSceneLayerController<DialogLayer>() || std::ranges::any_of(Audio::instance().playing, [](auto& sound) {
        auto& how = sound.how();
        return how.voice && !how.at && !how.loops && !sound.over();
    });
}
