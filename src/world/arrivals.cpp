// How one is sent to other maps: what the client asks for, and what the server says by itself.
#include "common/ghost_realm.hpp"
#include "common/moving.hpp"
#include "common/travel.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "player.hpp"
#include "world/fly.hpp"
#include "world/travel.hpp"
#include "world/world.hpp"

#include <algorithm>

namespace {
constexpr Place atHome{45, 135};

struct EnterLand {                                      // of the guild, or where guilds fight for resources
    static constexpr int id = 2521;
    struct Request {
        SentPlace at;
        u16 heading;
        u8 activity;
        i32 map;
        static constexpr Keys keys{"x", "y", "vdir", "ActivityMap", "MapId"};
        void wire(auto& io) { io(at.x, at.z, heading, activity, map); }
    };
    struct Reply { i64 serverTime; u8 map; SentPlace at; };
};
struct ChangeRolePos {                                  // on the same map: the server has seen the role elsewhere
    static constexpr int id = 2573;
    struct Reply { SentPlace at; i16 heading; };
};
struct OpenLayer {
    static constexpr int id = 2533;
    struct Reply { std::string name; };
};

Routine returnHome() {                                  // into whosever it was; shut out there, into the town
    int losses = Session::instance().AutoReconnectDriftmoorTimes;
    i32 owner = wholeNumber(home().MapUUID).value_or(i32(home().RoleId));
    co_await attempt([](i32 owner) -> Routine { co_await net().ask<VisitHome>({owner, sent(home().at), true}, Wait::quiet); }(owner));
    if (home().isEntering && losses == Session::instance().AutoReconnectDriftmoorTimes) EnterTown(altar);
}

void EnterMap() {                                       // where the login put the role; a new one is sent to the town
    home().isEntering = true;
    if (home().MapType == MapType::aHome) return runForRole(returnHome());
    if (home().CurMapId == MapId::dungeon) return void(open("ReturnToDungeon"));
    int map = home().CurMapId;
    net().ask<EnterWorldMap>({sent(map ? home().at : Place{50, 50}), 0, u8(map ? map : MapId::town)}, [](auto&) {});
}

// What the server says

void entered(const EnterWorldMap::Reply& answer) {
    change({answer.map, answer.at, 0, answer.people, [] {
        if (auto* list = screens().find("Fly")) list->leave();
    }});
}

void sentBy(const ChangeMapOrPos::Reply& server) {
    Place at = server.at;
    if (server.heading == ChangeMapOrPos::onFoot)
        afterBattle([target = Text("[{0},{1},{2}]")(server.map, int(at.x), int(at.z)).en] { StartTraceNpc(target); });
    else if (server.kind == MapType::openWorld && home().CurMapId > MapId::lastOfTheWorld) EnterTown({300, 350});
    else change({server.map, at, float(server.heading), server.people});
}

void correct(const ChangeRolePos::Reply& server) {
    afterBattle([at = Place(server.at)] {
        if (World::exists()) world().role.SetRolePos(world().map.sensible(at), home().heading);
    });
}

void visit(const VisitHome::Reply& visited) {
    bool returns = home().isEntering && World::exists() && world().map.id == MapId::aHome;      // after a lost connection: the role stands where it stood
    Arrival to{MapId::aHome, returns ? home().at : atHome};
    if (!returns) {
        to.scene = "Home" + std::to_string(visited.style);
        to.name = visited.name;
        if (!Late::is) to.then = [] { screens().closeAll({"MyWorld", "ChatKq"}); };          // of whoever was chosen in a list, one is there now
    }
    change(to);
}

// The practice world keeps to what is asked of it.

i64 now() { return std::chrono::duration_cast<std::chrono::milliseconds>(platform().now().time_since_epoch()).count(); }

EnterWorldMap::Reply enterMap(const EnterWorldMap::Request& asked, Role& role) {
    if (!maps.has(asked.map)) throw Refusal{{"没有这张地图", "There is no such map"}};
    SentPlace at = role.map ? asked.at : sent(role.at);                 // a new role sets out where it has been put
    MoveTo(role, asked.map, at);
    return {now(), asked.map, at, GhostRealm::People(role)};
}
EnterLand::Reply enterLand(const EnterLand::Request& asked, Role& role) {
    if (asked.map != MapId::guildLand && asked.map != MapId::resourceArea) throw Refusal{{"没有这张地图", "There is no such map"}};
    if (asked.map == MapId::guildLand && !role.get<Clan>().gang) throw Refusal{{"你还没有加入帮派", "You are in no gang"}};
    MoveTo(role, asked.map, asked.map == MapId::guildLand ? Place(asked.at) : Place{200, 60});         // in the camp of ice
    return {now(), u8(role.map), sent(role.at)};
}
void fly(const GoFly::Request& asked, Role& role) {
    auto point = std::ranges::find(flyPoints, asked.point, &FlyPoint::point);
    if (point == std::end(flyPoints)) throw Refusal{{"没有这个传送点", "There is no such place to fly to"}};
    CheckLeaving(role, point->map);
    MoveTo(role, point->map, point->map == MapId::town ? point->at : markOf(point->map, "arrival").value_or(Place{100, 100}), Moves::isSent);
}
}

void CheckLeaving(const Role& role, int map) {
    if (GhostRealm::holds(role.map) && map != role.map) throw Refusal{{"鬼境里不能传送，从归路走出去", "You can't teleport out of the ghost realm. Take the way back"}};
}

void EnterTown(Place at) { net().ask<EnterWorldMap>({sent(at), 0, MapId::town}, [](auto&) {}); }
void EnterFactionLand(Place at) { net().ask<EnterLand>({sent(at), 0, 1, MapId::guildLand}, [](auto&) {}); }
void EnterDuoQi() { net().ask<EnterLand>({{}, 0, 2, MapId::resourceArea}, [](auto&) {}); }
void GoFriendHome(u32 owner, Place at, bool force) {
    if (owner) net().ask<VisitHome>({i32(owner), sent(at), force}, [](auto&) {});
}

bool isExpectedElsewhere() {
    return std::ranges::any_of(std::array{EnterWorldMap::id, EnterLand::id, VisitHome::id, EnterDungeon::id}, [](int message) { return net().awaits(message); });
}

void arrivals(Feature& f) {
    f.door("EnterMap", [](auto&) { EnterMap(); });          // at the login, and again after a lost connection
    f.on<EnterWorldMap>(entered);
    f.on<EnterLand>([](auto& answer) { change({answer.map, {float(answer.at.x / 10000), float(answer.at.z / 10000)}}); });
    f.on<VisitHome>(visit);
    f.on<BackToTheTown>([](auto&) { EnterTown({520, 338}); });
    f.on<ChangeMapOrPos>(sentBy);
    f.on<ChangeRolePos>(correct);
    f.on<OpenLayer>([](auto& screen) { afterBattle([name = screen.name] { openOffered(name); }); });
    f.practice<EnterWorldMap>(enterMap);
    f.practice<EnterLand>(enterLand);
    f.practice<GoFly>(fly);
}
