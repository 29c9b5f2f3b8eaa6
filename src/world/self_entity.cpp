#include "world/self_entity.hpp"

#include "core/clock.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "world/places.hpp"
#include "world/positions.hpp"
#include "world/team.hpp"
#include "world/travel.hpp"

namespace {
u16 motion(int speed, float heading) { return u16(speed << 9 | (int(heading) & 511)); }
}

bool isLeaving() { return home().isEntering || net().held || isExpectedElsewhere(); }

void SelfEntity::Update() {
    Place at = home().at;
    float walked = distance(before, at);
    if (walked > 10) walked = 0;                        // it has been put there
    if (walked > 0) heading = headingTo(before, at);
    before = at;
    if (isLeaving()) map = 0;
    if (gameTime() < checked + 0.1 - 1e-6 || isLeaving() || net().awaits(ConfirmSync::id)) return;
    checked = gameTime();
    if (!std::exchange(map, home().CurMapId) && map == MapId::aHome) return void(net().ask<ConfirmSync>({sent(at), 0, 0}, Wait::quiet));
    int now = int(std::nearbyint(std::min(walked * Clock::ticksPerSecond, home().MoveSpeed)));
    SentPlace here = sent(at);
    if (std::abs(here.x - told.x) < 100 && std::abs(here.z - told.z) < 100 && now == speed) return;
    told = here;
    speed = now;
    if (!IsFollowTeam()) net().tell<OwnPosition>({here, motion(now, heading)});
}
