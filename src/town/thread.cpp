// Whoever comes back, or stands somewhere else than where the story goes on, hears once who waits, and how to get there.
#include "battle/training.hpp"
#include "common/messages.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "town/inhabitants.hpp"
#include "town/story.hpp"
#include "town/tale.hpp"
#include "world/answers.hpp"

namespace {
constexpr double soon = 8;                              // seconds after an entry
constexpr double late = 14;                             // after a new quest: else one would be on the way
constexpr double hesitates = 40;                        // without a step, once one was
constexpr double away = 8;                              // longer than one comes back from a lost connection unasked

struct Thread {                                         // as a role has heard it
    int quest = 0;
    Place at = {};
    double seen = -away, tells = 0;                     // tells: then, if nothing happens before
    double guided = -away;                              // when the newcomer guide last led it
};

void remind(const Role& role) {
    int npc = WhomTheStoryAwaits(role);
    Text words = IsWith(role, npc)   ? IsBesideYou(npc)
               : StoryRests(role)    ? Text{"江在叫一个人。{0}听见了。", "The river is calling somebody. {0} has heard it."}(CalledName(npc))
                                     : Text{"{0}在等你。和附近的人说话，选主线任务，就有人带路。",
                                           "{0} is waiting for you. Talk to anybody, and choose the main quest."}(CalledName(npc));
    role.tell<Notice>({words.str()});
}

void follow(Thread& thread, const Role& role) {
    int quest = role.get<Tale>().quest;
    bool enters = gameTime() > std::exchange(thread.seen, gameTime()) + away, isNew = std::exchange(thread.quest, quest) != quest;
    bool isBusy = distance(std::exchange(thread.at, role.at), role.at) > 0.1f || role.get<Training>().arena;
    bool isSpokenTo = !enters && !StoryRests(role) && IsWith(role, WhomTheStoryAwaits(role));
    if (enters || isNew) thread.tells = isSpokenTo ? 0 : gameTime() + (enters ? soon : late);
    else if (isBusy && thread.tells) thread.tells = IsWith(role, WhomTheStoryAwaits(role)) ? 0 : gameTime() + hesitates;          // who arrives is spoken to
    if (!thread.tells || gameTime() < thread.tells) return;
    thread.tells = 0;
    if (!AwaitsAnswer(role, WhomTheStoryAwaits(role))) remind(role);
}

bool isGuided(Thread& thread, const Role& role) {       // from when it first sets out until it leaves
    bool is = !role.map || gameTime() < thread.guided + away;
    if (is) thread.guided = gameTime();
    return is;
}

bool isFollowed(Thread& thread, const Role& role) {
    bool isTold = role.get<Tale>().isTaken || StoryRests(role) || (IsNewcomer(role) && !isGuided(thread, role));
    return role.account && role.map <= MapId::lastOfTheWorld && isTold && WhomTheStoryAwaits(role);
}

Routine hold() {
    std::map<u32, Thread> threads;
    for (;; co_await wait(0.5))
        for (auto& visit : practice().visits) {
            if (!visit.role) continue;
            auto& thread = threads[visit.role->id];
            if (isFollowed(thread, *visit.role)) follow(thread, *visit.role);
            else if (StoryCalls(*visit.role)) thread.seen = gameTime();         // whoever takes up a chapter then hasn't just come
        }
}
}

void storyThread(Feature&) { practice().run(hold()); }
