// The list of places to fly to.
#include "world/fly.hpp"

#include "common/map_messages.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "data/server_text.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "world/team.hpp"
#include "world/world.hpp"

#include <algorithm>

namespace {
bool refused() {
    if (isLed()) return true;
    if (game().isInBattle) return Msg({"战斗中不能传送", "You can't teleport during a battle"}), true;
    if (home().CurMapId == MapId::dungeon) return Msg(Phrase::notOnThisMap), true;
    return false;
}

class FlyLayer : public GameBase {
public:
    FlyLayer() {
        for (auto& to : flyPoints)
            elements.Plain(to.name.empty() ? maps[to.map].name : to.name, [this, point = to.point] {
                if (refused()) return;
                close();                                // one hears where one arrives
                GoFlyTo(point);
            });
        elements.Plain([] { return home().IsCrossServer ? Text{"原服", "Own Server"} : Text{"跨服", "Cross Server"}; }, [] {
            if (!refused()) open(home().IsCrossServer ? "LeaveCrossZone" : "EnterCrossZone");
        });
    }
};

Routine overTheTown(int point) {
    co_await net().ask<EnterWorldMap>({sent(altar), 0, MapId::town});
    co_await until([end = gameTime() + 10] { return world().map.id == MapId::town || gameTime() >= end; });
    if (world().map.id != MapId::town) co_return;
    if (auto* region = world().map.region(home().at)) home().region = region->name;           // he only passes it
    net().tell<GoFly>({point});
}
}

void GoFlyTo(int point) {
    if (!World::exists()) return;
    world().role.takeOver();
    if (home().CurMapId > MapId::lastOfTheWorld) world().journeys.start(overTheTown(point));
    else net().tell<GoFly>({point});
}

int GetMapFlyID(int map) {
    auto point = std::ranges::find(flyPoints, map, &FlyPoint::map);
    return point == std::end(flyPoints) ? 1 : point->point;
}

void fly(Feature& f) {
    f.screen<FlyLayer>("Fly");
    f.offer(603, {"传送", "Teleport"}, "Fly");
}
