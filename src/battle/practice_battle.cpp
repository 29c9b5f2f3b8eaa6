// The other side of arenas in the practice world.
#include "battle/arena.hpp"
#include "battle/messages.hpp"
#include "core/settings.hpp"
#include "game/feature.hpp"

namespace {
void begin(int number, Role& role) {
    int opponents = int(settings().number("practice_opponents")) + role.training.victories;
    auto& arena = role.training.arena = std::make_shared<Arena>(role, "practice" + std::to_string(number), std::max(0, opponents));
    role.tell<BattleStarts>(arena->start());
}

void play(const CommandRound::Request& asked, Role& role) {
    auto& [victories, arena] = role.training;
    if (!arena || arena->uuid != asked.battle) return;
    auto round = arena->play({u8(asked.commands & 7), asked.param, asked.target}, {u8(asked.commands >> 3), std::to_string(asked.petParam), asked.petTarget});
    victories += round.winner == 1;
    if (round.winner) arena.reset();
    role.tell<BattleRound>(round);
}
}

void practiceBattle(Feature& f) {
    f.practice<StartBattle>([number = 0](auto&, Role& role) mutable { begin(++number, role); });
    f.practice<CommandRound>(play);
    f.practice<PullbackIntoBattle>([](auto&, Role& role) {
        if (auto& arena = role.training.arena) role.tell<BattleStarts>(arena->start());
    });
    f.practice<BattleLook>([](auto&, Role&) { throw Refusal{{"对方不在战斗中", "They are not in a battle"}}; });
    f.practice<BattleQuitLook>([](auto&, Role&) {});
    f.practice<LeaveBattle>([](auto&, Role&) {});       // it waits
    f.practice<ApplicationPause>([](auto&, Role&) {});
    f.practice<SendTeamMessage>([](auto&, Role&) {});
}
