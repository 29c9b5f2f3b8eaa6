// Fights that one looks for: against players of the practice world, beside Lu Xingzhou, who follows every cry at night, or with what a
// scroll calls.
#include "battle/practice_battle.hpp"
#include "battle/training.hpp"
#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/messages.hpp"
#include "common/moving.hpp"
#include "common/people.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "growth/souls.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"
#include "practice/sayings.hpp"
#include "social/duels.hpp"
#include "town/errands.hpp"
#include "world/parties.hpp"

namespace {
constexpr u32 challenger = 900'014;
constexpr int level = 20;

void fight(Role& role, const Fellow& who) {
    ComeCloser(role, who.id, Closer::fight);
    auto says = [&who](std::string_view how) { return [&who, how](Role& role) { Whisper(role, who, AnswerOf(role, who, how)); }; };
    BeginPracticeBattle(role, {0, {i32(who.id)}, 100}, says("yielded"), says("winner"));
}

void challenge(Role& role) {
    int& today = role.get<Limits>().today("challenge");
    if (role.level < level || !FindFellow(challenger)->IsOn() || today || !IsTurn(role, Chatter::whisper)) return;
    ++today;
    role.tell<Duel>({challenger, FindFellow(challenger)->name.str(), 0});
}

// Whoever walks with him comes along.
constexpr u32 captain = 900'001;
constexpr int exorcism = 2001;
bool walksAlong(const Role& role) {
    auto* party = Parties::instance().of(role.id);
    return party && party->captain() == captain && party->followers.contains(role.id) && role.map == MapId::town;
}
struct Walk {                                           // as a visitor knows it
    double since = gameTime();
    bool hasHeard = false;                              // that something is there
    int done = 0;                                       // exorcisms today
};
void hunt(Role& role, Walk& walk) {
    constexpr double hears = 40, arrives = 50, rests = 600;           // rests: until whoever hasn't answered is asked again
    constexpr double asks = 60;                         // so long he may think about another one
    int done = TimesToday(role, Hours::exorcism);
    if (role.level < level || !walksAlong(role) || done >= MostToday(Hours::exorcism)) walk = {.done = done};
    else if (done != walk.done) walk = {.since = gameTime() + asks, .done = done};
    else if (gameTime() >= walk.since + arrives) {
        walk = {.since = gameTime() + rests, .done = done};
        BeginErrand(role, exorcism);
    } else if (gameTime() >= walk.since + hears && !std::exchange(walk.hasHeard, true))
        role.tell<Notice>({Text{"陆行舟停了一步：{0}", "Lu Xingzhou stops for a moment: “{0}”"}(AnswerOf(role, *FindFellow(captain), "hunt")).str()});
}

Routine live() {
    constexpr double arrives = 120;
    std::map<int, std::pair<double, Walk>> known;       // by visit: when it began, and the walk
    for (;; co_await wait(5))
        for (auto& visit : practice().visits) {
            if (!visit.role) continue;
            auto& role = *visit.role;
            auto& [since, walk] = known.try_emplace(visit.number, gameTime(), Walk()).first->second;
            if (role.get<Training>().arena) {
                walk = {};
                continue;
            }
            hunt(role, walk);
            if (role.account && role.map == MapId::town && gameTime() >= since + arrives) challenge(role);
        }
}

void intoTheVoid(Role& role) {                          // where everybody may attack everybody
    MoveTo(role, MapId::voidLand, {120, 70}, Moves::isSent);
}
}

void bouts(Feature& f) {
    f.offer(voidEnvoy, {"去虚空之地", "Go to the Void Land"}, intoTheVoid, 50);
    f.practice<AnswerDuel>([](auto& answer, Role& role) {
        if (auto* who = FindFellow(answer.player); who && answer.agrees) fight(role, *who);
    });
    f.practice<GetBattle>([](auto& asked, Role& role) {
        auto* who = FindFellow(u32(asked.player));
        if (!who || !who->IsOn()) throw Refusal{{"对方现在不能切磋", "They can't duel now"}};
        fight(role, *who);
    });
    f.practice<GetAtk>([](auto& asked, Role& role) {
        constexpr int evil = 20;
        auto* who = FindFellow(u32(asked.player));
        if (!who || !who->IsOn()) throw Refusal{{"找不到这位玩家", "This player can't be found"}};
        GainEvil(role, evil);
        BeginPracticeBattle(role, {0, {i32(who->id)}, 100}, [who](Role& winner) { Whisper(winner, *who, {"下次先问一声。", "Next time, ask first."}); });
    });
    practice().used.push_back([](Role& role, int item, int count) {
        constexpr int snowScroll = 13001, reward = 13000;
        static const Opponents called{0, {11, 5}, 100, aLeader};           // a cold voice, and a wolf
        for (; item == snowScroll && count; --count) BeginPracticeBattle(role, called, [](Role& winner) { GiveReward(winner, reward); });
    });
    practice().run(live());
}
