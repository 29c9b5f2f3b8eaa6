#include "world/fly.hpp"

#include "core/speech.hpp"
#include "player.hpp"
#include "world/travel.hpp"
#include "world/world.hpp"

#include <algorithm>

void GoFlyTo(int point) {
    world().role.takeOver();
    net().tell<GoFly>({point});
}

int GetMapFlyID(int map) {
    auto point = std::ranges::find(flyPoints, map, &FlyPoint::map);
    return point == std::end(flyPoints) ? 1 : point->point;
}

bool isLed() {
    if (IsFollowTeam()) Msg({"请先暂离或离开队伍", "Please leave the team temporarily or permanently first"});
    return IsFollowTeam();
}
