// How a map changes, and how one walks to somebody who is far away.
#include "world/travel.hpp"

#include "common/messages.hpp"
#include "common/travel.hpp"
#include "companions/stable.hpp"
#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "world/fly.hpp"
#include "world/my_world.hpp"
#include "world/talks.hpp"
#include "world/team.hpp"
#include "world/world.hpp"

#include <algorithm>

namespace {
// A change of map

void load(const Arrival& to) {
    if (auto* hub = screens().GetSceneLayerController<MyWorldLayer>()) hub->ForgetPeople();
    world().enter(to.scene.empty() ? WorldMap(to.map, to.people) : WorldMap(to.map, to.scene, to.name));
    if (auto* places = screens().find("MipMap")) places->leave();       // of the map that was left
    if (auto own = "Map" + std::to_string(to.map); screens().doors.contains(own)) open(own);          // what goes on there
}

void play() {                                           // what takes place on this map, if a feature has reported it
    auto script = "OnMap" + std::to_string(world().map.id);
    if (screens().doors.contains(script)) open(script);
}

void showPlayers(int map) {                             // as the player has set it; who hid everybody begins anew
    if (prefs().IsHidePlayer == 3) prefs().IsHidePlayer = 0;
    net().ask<HidePlayers>({u8(prefs().IsHidePlayer), u8(map)}, Wait::quiet);
}

Routine goOn() {                                        // with the walk that led to this map
    co_await wait(1);
    auto& role = world().role;
    if (role.TraceNpcData.empty()) co_return;
    StartTraceNpc(std::string(role.TraceNpcData), role.TraceAction);
    role.hasCrossed = role.isAutoMoving();
}

void arrive(const Arrival& to) {
    if (!World::exists()) return;
    Late anyway(false);                                 // there he is
    bool enters = to.map && std::exchange(home().isEntering, false);
    if (enters) {
        showPlayers(to.map);
        StandInWorld();
    }
    if (to.map) home().CurMapId = to.map;
    bool isNew = to.map && (to.map != world().map.id || !to.scene.empty());
    if (isNew) {
        load(to);
        world().isStrange = !enters;                    // else one has just heard it
        if (!enters) {
            conductor().leaves();                       // the map that he has left isn't told any more
            AskForHorses();                             // on each map the server says anew who carries the role
        }
    } else {
        auto hasLeft = [&](const Npc& npc) {            // numbers may have been given anew
            auto isHe = [&](const MapNpc& one) {
                bool isThere = one.x == -1 || distance({float(one.x), float(one.z)}, npc.area.at) <= 10;
                return one.id == npc.id && one.kind == npc.kind && isThere;
            };
            return npc.kind && npc.kind != npc.id && std::ranges::none_of(to.people, isHe);
        };
        if (enters) world().remove(hasLeft);            // while the line was lost
        world().add(to.people);
        if (enters && distance(to.at, home().at) < 10) return world().routines.start(goOn());           // back after a lost connection: nobody has noticed
    }
    world().role.SetRolePos(world().map.sensible(to.at), to.heading);
    if (isNew) play();
    if (to.then) to.then();
    PlayAudio("Sound/Game/chuansong");
    world().routines.start(goOn());
}

// A walk over maps

struct Target {
    int map;
    Place at;
};
std::optional<Target> targetOf(const std::string& text) {           // "(6,299,303)"
    std::vector<std::optional<int>> numbers;
    if (text.size() > 2)
        for (auto& part : split(text.substr(1, text.size() - 2), ",")) numbers.push_back(wholeNumber(part));
    if (numbers.size() != 3 || !std::ranges::all_of(numbers, [](auto& number) { return number && *number >= 0; }) || *numbers[0] > 255)
        return {};
    return Target{*numbers[0], {float(*numbers[1]), float(*numbers[2])}};
}

int pointNear(const Target& target) {                   // 0: nobody flies there
    auto away = [&](const FlyPoint& point) { return point.map == target.map ? distance(point.at, target.at) : 1e9f; };
    auto nearest = std::ranges::min_element(flyPoints, {}, away);
    return nearest->map == target.map ? nearest->point : 0;
}
}

void change(const Arrival& to) {
    if (to.map != MapId::dungeon && net().awaits(EnterDungeon::id)) return;           // said before the server knew that the role has gone inside
    if (!game().isInBattle) return arrive(to);
    if (to.map) home().CurMapId = to.map;               // the battle goes by its rules
    afterBattle([to] {
        auto* hub = screens().find("MyWorld");          // as the battle closed, it named the map that is left now
        int before = hub ? world().map.id : 0;
        arrive(to);
        if (hub && hub == screens().Top() && world().map.id != before) screens().Show(*hub);
    });
}

void StartTraceNpc(const std::string& text, std::function<void()> arrived) {
    if (!World::exists() || game().isInBattle || IsFollowTeam()) return;
    auto& role = world().role;
    role.lastAutomoveTime = gameTime();
    auto target = targetOf(text);
    if (!target) return Msg({"找不到目的地", "This destination is unknown"});
    int here = home().CurMapId;
    auto later = [&] {                                  // it goes on once another map has been entered
        role.TraceNpcData = text;
        role.TraceAction = std::move(arrived);
    };
    if (here == MapId::aHome) {
        later();
        return EnterTown(altar);
    }
    if (here == MapId::voidLand || (here >= MapId::guildLand && (here != MapId::dungeon || target->map != here)))
        return Msg({"当前地图不支持任务追踪", "Quests can't be followed on this map"});
    if (!arrived) arrived = [sent = text[0] == '['] { sent ? OnDialogBtnFromServerNav() : game().routines.start(OnDialogBtn()); };
    if (target->map == 0 || target->map == here) return StartAutomove(target->at, std::move(arrived));
    int point = pointNear(*target);
    if (!point) return Msg({"目标地图不支持任务追踪", "Quests can't be followed on that map"});
    later();
    net().tell<GoFly>({point});
}

void travel(Feature& f) {
    f.refused([](auto& no) {                            // the player has heard why; another journey doesn't go on there
        if (no.message != GoFly::id && no.message != EnterWorldMap::id) return false;
        home<Team>().isOnItsWay = false;
        if (!World::exists()) return false;
        world().role.TraceNpcData.clear();
        if (world().isStrange) home().region = {};      // it was only to be passed: now one hears where one is
        return false;
    });
    f.door("StartTraceNpc", [](auto& target) {
        if (!isLed()) StartTraceNpc(target);
    });
}
