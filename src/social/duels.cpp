// Whoever is asked for a bout answers.
#include "social/duels.hpp"

#include "common/people.hpp"
#include "game/feature.hpp"

namespace {
void OnDuel(const Duel::Reply& asked) {
    if (!asked.player) return;
    const Text with{"{0}想与你切磋，携带伙伴，是否接受？", "{0} wants to duel with you, with partners. Do you accept?"};
    const Text without{"{0}想与你切磋，不携带伙伴，是否接受？", "{0} wants to duel with you, without partners. Do you accept?"};
    AskedBy(asked.player, {(asked.partner ? with : without)(Tamed(asked.name)), 0, {"接受", "Accept"}, {"拒绝", "Refuse"}, {"暂不处理", "Ignore"}},
        [asked](bool agrees) { net().tell<AnswerDuel>({asked.player, agrees, asked.partner}); });
}
}

void duels(Feature& f) { f.on<Duel>(OnDuel); }
