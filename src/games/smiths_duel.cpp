// The smith fights whoever dares: four moves, and sixteen things that can come of them.
#include "games/smiths_duel.hpp"

#include "core/audio.hpp"
#include "core/chance.hpp"
#include "game/feature.hpp"
#include "games/game_won.hpp"
#include "games/offers.hpp"
#include "ui/dialogs.hpp"
#include "world/world.hpp"

namespace {
enum Side { nobody, mine, his, stronger };
struct Outcome {
    Side hits = nobody;
    int times = 0, parts = 1, more = 0;                 // attack × times ÷ parts + more; the stronger one hits with what he has more
    Side gains = nobody;
    int rage = 0;
};
const Outcome outcomes[4][4] = {                        // by the player's move, then the smith's
    {{stronger, 5, 1, 0, stronger, 5}, {mine, 1, 5, 0, his, 20}, {mine, 1, 1, 0, mine, 10}, {his, 2}},
    {{his, 1, 5, 0, mine, 20}, {}, {his, 1, 1, 5, his, 30}, {his, 1, 1, 5}},
    {{his, 1, 1, 0, his, 10}, {mine, 1, 1, 5, mine, 30}, {}, {his, 2}},
    {{mine, 2}, {mine, 1}, {mine, 2}, {stronger, 1}},
};

// What one hears of the smith's move.
const struct { Text words; const char* sound; } moves[] = {
    {{"铁匠发动攻击，", "I attack, "}, "Sound/Game/tiechui"},
    {{"铁匠防御，", "I defend, "}, "Sound/Battle/defence"},
    {{"铁匠选择瓦解，", "I break, "}, "Sound/Battle/block"},
    {{"铁匠发动必杀，", "I finish, "}, "Sound/Game/tiechui_bisha"},
};
constexpr int smithy = 94;
}

Text SmithsDuel::fight(Move players, Move smiths) {
    auto [hits, times, parts, more, gains, rage] = outcomes[players][smiths];
    int strength = hits == mine ? player.attack : smith.attack;
    if (hits == stronger) {
        int ahead = player.attack - smith.attack;
        strength = std::abs(ahead);
        hits = ahead > 0 ? mine : ahead < 0 ? his : nobody;
    }
    if (gains == stronger) gains = hits;
    int loss = strength * times / parts + more;
    if (hits != nobody) (hits == mine ? smith : player).hp -= loss;
    if (gains != nobody) (gains == mine ? player : smith).rage += rage;
    if (players == finish) player.rage = 0;
    if (smiths == finish && players == attack) smith.rage = 0;          // nothing else stops him

    bool isEqual = players == attack && smiths == attack;
    Text end = hits == mine ? Text{"铁匠血气减少{0}", "I lose {0} HP"}(loss)
             : hits == his  ? Text{isEqual ? "你的血气减少了{0}" : "你的血气减少{0}", "you lose {0} HP"}(loss)
             : players == finish ? Text{"双方血气不变", "neither of us loses HP"} : Text{"这回合平手", "nobody has the better of it"};
    return moves[smiths].words + end + Text("\n");
}

namespace {
Text standing(const SmithsDuel& duel) {
    auto& [player, smith] = duel;
    return Text{"你的血气{0}攻击{1}斗气{2}\n铁匠血气{3}攻击{4}斗气{5}\n", "You: HP {0}, attack {1}, rage {2}\nI: HP {3}, attack {4}, rage {5}\n"}(
        std::max(0, player.hp), player.attack, player.rage, std::max(0, smith.hp), smith.attack, smith.rage);
}

Routine fight() {
    SmithsDuel duel{{50 + Any(30), 15 + Any(5)}, {50 + Any(30), 20 + Any(6)}};
    Text report;
    while (duel.player.hp >= 0 && duel.smith.hp >= 0) {
        std::vector<Option> choices{{{"攻击", "Attack"}}, {{"防御", "Defense"}}, {{"瓦解", "Break"}}};
        if (duel.player.rage >= SmithsDuel::full) choices.push_back({{"必杀", "Finish"}});
        int chosen = co_await CreateDialog({report + standing(duel) + Text{"请选择操作", "What do you do?"}, choices});
        int answer = duel.smith.rage >= SmithsDuel::full ? SmithsDuel::finish : Any(3);
        if (auto* there = world().map.find(smithy)) PlayAudio(moves[answer].sound, {.at = there->area.at});
        report = duel.fight(SmithsDuel::Move(chosen), SmithsDuel::Move(answer));
    }
    bool isWon = duel.smith.hp < 0;
    PlayOutcome(isWon);
    if (isWon) net().tell<DuelWon>();
    co_await CreateDialog({report + standing(duel) + (isWon ? Text{"你很强，我打不过你，你赢了", "You're too strong for me. You win"}
                                                            : Text{"实力也不过如此，你输了", "Is that all? You lose"}),
        {{{"再来一局", "One more game"}}}});
}

Routine OnDantiao() {
    for (;; co_await fight())
        co_await OfferGame({"少侠敢与我较量一番吗？", "Will you measure yourself against me, young hero?"},
            {"开始回合试练", "Begin the duel"},
            {"角色拥有血气，攻击和斗气这3种属性，血气和攻击是随机生成的。每回合可以进行攻击、防御、瓦解、必杀这4种操作。必杀需要70斗气才可以使用，攻击对防御的敌人造成少量伤害，不增加斗气，对方防御反而增加20点斗气；攻击对瓦解的一方造成大量伤害，增加10点斗气；瓦解对防御的一方造成大量的伤害，增加30点斗气；必杀对攻击和瓦解的一方造成大量伤害，对防御的一方造成中等伤害。血气低于0的一方失败。",
                "Both of us have HP, attack and rage. Each round you attack, defend, break or finish. Attack hurts whoever breaks, and brings 10 rage. Break hurts whoever defends, and brings 30. An attack hardly hurts a defender, who gains 20 rage by it. Finish takes 70 rage and hurts anybody, a defender less. Whoever falls below 0 HP has lost."});
}
}

void smithsDuel(Feature& f) {
    f.door("TalkNpc94", [](auto&) { world().routines.start(OnDantiao()); });
}
