// The storyteller's stories hold a gift code, a new one each week.
#include "economy/presents.hpp"
#include "game/feature.hpp"
#include "world/talks.hpp"

namespace {
constexpr int teller = 2101;

void tellCode(Role& role) {
    std::string code = CodeOfTheWeek();
    Text words = Text{"听好，这周的礼包码是五个{0}，再五个{1}。到福利里去兑换。",
        "Listen: this week's gift code is five times {0}, then five times {1}. Exchange it under Bonuses."}(code.substr(0, 1), code.substr(5, 1));
    role.tell<MeetNpc>({.npc = teller, .words = words.str(), .state = 2});
}
}

void storyteller(Feature& f) { f.offer(teller, {"打听礼包码", "Ask for a gift code"}, tellCode, 10); }
