// How one comes from map to map: sent by the server, by flying, and on the way to somebody far away.
#include "world/travel.hpp"

#include "common/travel.hpp"
#include "core/audio.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "world/talks.hpp"
#include "world/world.hpp"

#include <algorithm>

namespace {
struct ChangeMapOrPos {
    static constexpr int id = 2515;
    struct Reply {
        u8 map;
        SentPlace at;
        i16 heading;
        u8 kind;                                        // 4: a map of the open world
        Run<MapNpc, u8> people;
        bool walks() const { return heading == 360; }   // there, instead of standing there at once
        void wire(auto& io) {
            io(map, at, heading, kind);
            if (!walks()) io(people);
        }
    };
};
constexpr int town = 6, ownHome = 255;

// A change of map

void load(const Arrival& to) {
    home().LastMapId = world().map.id;
    world().enter(WorldMap(to.map, to.people));
    world().routines.start([]() -> Routine {
        co_await wait(3);
        home().LastMapId = home().CurMapId;
    }());
}

void showPlayers(int map) {                             // as the player has set it; who hid everybody begins anew
    if (prefs().IsHidePlayer == 3) prefs().IsHidePlayer = 0;
    net().ask<HidePlayers>({u8(prefs().IsHidePlayer), u8(map)}, Wait::quiet);
}

Routine goOn() {                                        // with the walk that led to this map
    co_await wait(1);
    auto& role = world().role;
    if (!role.TraceNpcData.empty()) StartTraceNpc(std::string(role.TraceNpcData), role.TraceAction);
}

void arrive(const Arrival& to) {
    if (!World::exists()) return;
    bool enters = to.map && std::exchange(home().isEntering, false);
    if (enters) {
        showPlayers(to.map);
        StandInWorld();
    }
    if (to.map) home().CurMapId = to.map;
    if (to.map && to.map != world().map.id) load(to);
    else if (enters && distance(to.at, home().at) < 10) return;         // back after a lost connection: nobody has noticed
    world().role.SetRolePos(world().map.sensible(to.at), to.heading);
    if (to.then) to.then();
    PlayAudio("Sound/Game/chuansong");
    world().routines.start(goOn());
}

void sentBy(const ChangeMapOrPos::Reply& server) {
    Place at = server.at;
    if (server.walks()) afterBattle([target = Text("[{0},{1},{2}]")(server.map, int(at.x), int(at.z)).en] { StartTraceNpc(target); });
    else if (server.kind == 4 && home().CurMapId > 20) net().ask<EnterWorldMap>({sent({300, 350}), 0, town}, [](auto&) {});
    else change({server.map, at, float(server.heading), server.people});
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

// The practice world keeps to what is asked of it.

EnterWorldMap::Reply enterMap(const EnterWorldMap::Request& asked, Role& role) {
    if (!maps.has(asked.map)) throw Refusal{{"没有这张地图", "There is no such map"}};
    SentPlace at = role.map ? asked.at : sent(role.at);                 // a new role sets out where it has been put
    role.map = asked.map;
    role.at = at;
    using namespace std::chrono;
    return {duration_cast<milliseconds>(platform().now().time_since_epoch()).count(), asked.map, at, {}};
}

void fly(const GoFly::Request& asked, Role& role) {
    auto point = std::ranges::find(flyPoints, asked.point, &FlyPoint::point);
    if (point == std::end(flyPoints)) throw Refusal{{"没有这个传送点", "There is no such place to fly to"}};
    role.map = point->map;
    role.at = point->map == town ? point->at : markOf(point->map, "arrival").value_or(Place{100, 100});
    role.tell<ChangeMapOrPos>({u8(role.map), sent(role.at), 0, 4, {}});
}
}

void change(const Arrival& to) {
    if (!game().isInBattle) return arrive(to);
    if (to.map) home().CurMapId = to.map;               // the battle goes by its rules
    afterBattle([to] { arrive(to); });
}

void StartTraceNpc(const std::string& text, std::function<void()> arrived) {
    if (!World::exists() || game().isInBattle) return;
    auto& role = world().role;
    role.lastAutomoveTime = gameTime();
    auto target = targetOf(text);
    if (!target) return Msg({"找不到目的地", "This destination is unknown"});
    int here = home().CurMapId;
    auto later = [&] {                                  // it goes on once another map has been entered
        role.TraceNpcData = text;
        role.TraceAction = std::move(arrived);
    };
    if (here == ownHome) {
        later();
        return net().ask<EnterWorldMap>({sent({300, 300}), 0, town}, [](auto&) {});
    }
    if ((here == 11 || here > 100) && !(here == 254 && target->map == 254))
        return Msg({"当前地图不支持任务追踪", "The current scene does not support task tracking"});
    if (!arrived) arrived = [sent = text[0] == '['] { sent ? OnDialogBtnFromServerNav() : game().routines.start(OnDialogBtn()); };
    if (target->map == 0 || target->map == here) return StartAutomove(target->at, std::move(arrived));
    int point = pointNear(*target);
    if (!point) return Msg({"目标地图不支持任务追踪", "The target scene does not support task tracking"});
    later();
    net().tell<GoFly>({point});
}

void travel(Feature& f) {
    f.door("StartTraceNpc", [](auto& target) { StartTraceNpc(target); });
    f.on<EnterWorldMap>([](auto& answer) { change({answer.map, answer.at, 0, answer.people}); });
    f.on<ChangeMapOrPos>(sentBy);
    f.practice<EnterWorldMap>(enterMap);
    f.practice<GoFly>(fly);
}
