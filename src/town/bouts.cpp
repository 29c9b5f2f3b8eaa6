// Bouts with the practice world's players. Who is in the ring takes on anybody, and Duan Yidao asks by herself.
#include "battle/practice_battle.hpp"
#include "battle/training.hpp"
#include "common/people.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"
#include "social/duels.hpp"

namespace {
constexpr u32 challenger = 900'014;
constexpr int level = 20;

void fight(Role& role, const Fellow& who) {
    ComeCloser(role, who.id, Closer::fight);
    BeginPracticeBattle(role, {0, {i32(who.id)}, 100}, [&who](Role& winner) { Whisper(winner, who, {"痛快！下次我可不让你了。", "What fun! Next time I won't go easy on you."}); });
}

Routine live() {
    constexpr double arrives = 120;
    std::map<int, double> since;                        // by visit
    for (;; co_await wait(10))
        for (auto& visit : practice().visits) {
            if (!visit.role || gameTime() < since.try_emplace(visit.number, gameTime()).first->second + arrives) continue;
            auto& role = *visit.role;
            bool isFree = role.account && role.level >= level && role.map == MapId::town && !role.get<Training>().arena;
            if (!isFree || !FindFellow(challenger)->IsOn() || role.get<Limits>().today("challenge")++) continue;
            role.tell<Duel>({challenger, FindFellow(challenger)->name.str(), 0});
        }
}
}

void bouts(Feature& f) {
    f.practice<AnswerDuel>([](auto& answer, Role& role) {
        if (auto* who = FindFellow(answer.player); who && answer.agrees) fight(role, *who);
    });
    f.practice<GetBattle>([](auto& asked, Role& role) {
        auto* who = FindFellow(u32(asked.player));
        if (!who || !who->IsOn()) throw Refusal{{"对方现在不能切磋", "They can't duel now"}};
        fight(role, *who);
    });
    practice().run(live());
}
