#include "common/moving.hpp"

#include "common/ghost_realm.hpp"
#include "common/travel.hpp"
#include "data/tables.hpp"
#include "world/parties.hpp"

namespace {
void leaveCaptain(Role& role) {
    auto* party = Parties::instance().of(role.id);
    if (!party || !party->followers.contains(role.id)) return;
    auto* captain = FindRole(party->captain());         // the fellows come along wherever one goes
    if (role.map != MapId::dungeon && (!captain || captain->map == role.map)) return;
    party->followers.erase(role.id);
    role.tell<OwnTeam>(TeamOf(role));
}
}

void MoveTo(Role& role, int map, Place at, Moves how) {
    if (how == Moves::byItself) CheckLeaving(role, map);
    bool isElsewhere = std::exchange(role.map, map) != map;
    role.at = at;
    if (isElsewhere) {
        role.visits = 0;
        leaveCaptain(role);
    }
    if (how == Moves::isSent) role.tell<ChangeMapOrPos>({u8(map), sent(at), 0, u8(map > MapId::lastOfTheWorld ? 0 : MapType::openWorld), GhostRealm::People(role)});
}
