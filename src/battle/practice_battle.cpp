// The other side of arenas in the practice world.
#include "battle/arena.hpp"
#include "battle/messages.hpp"
#include "core/settings.hpp"
#include "game/feature.hpp"

namespace {
struct Arenas {                                        // by role; one that was left goes on when its player comes back
    std::map<u32, Arena> running;
    int begun = 0;
};

void begin(Arenas& arenas, Role& role) {
    int opponents = int(settings().number("practice_opponents")) + role.training.victories;
    arenas.running.erase(role.id);
    auto& arena = arenas.running.try_emplace(role.id, role, "practice" + std::to_string(++arenas.begun), std::max(0, opponents)).first->second;
    role.tell<BattleStarts>(arena.start());
}

void play(Arenas& arenas, const CommandRound::Request& asked, Role& role) {
    auto battle = arenas.running.find(role.id);
    if (battle == arenas.running.end() || battle->second.uuid != asked.battle) return;
    auto& arena = battle->second;
    auto round = arena.play({u8(asked.commands & 7), asked.param, asked.target}, {u8(asked.commands >> 3), std::to_string(asked.petParam), asked.petTarget});
    role.training.victories += round.winner == 1;
    if (round.winner) arenas.running.erase(battle);
    role.tell<BattleRound>(round);
}
}

void practiceBattle(Feature& f) {
    auto arenas = std::make_shared<Arenas>();
    f.practice<StartBattle>([=](auto&, Role& role) { begin(*arenas, role); });
    f.practice<CommandRound>([=](auto& asked, Role& role) { play(*arenas, asked, role); });
    f.practice<PullbackIntoBattle>([=](auto&, Role& role) {
        if (auto battle = arenas->running.find(role.id); battle != arenas->running.end()) role.tell<BattleStarts>(battle->second.start());
    });
    f.practice<BattleLook>([](auto&, Role&) { throw Refusal{{"对方不在战斗中", "They are not in a battle"}}; });
    f.practice<BattleQuitLook>([](auto&, Role&) {});
    f.practice<LeaveBattle>([](auto&, Role&) {});       // it waits
    f.practice<ApplicationPause>([](auto&, Role&) {});
    f.practice<SendTeamMessage>([](auto&, Role&) {});
}
