// Where ice and fire compete for resources. Which side the role is on, it knows by where it has come in.
#include "common/travel.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "ui/dialogs.hpp"
#include "world/players.hpp"
#include "world/talks.hpp"
#include "world/world.hpp"

namespace {
struct CollisionPlayer {                                // the role has engaged somebody of the other side
    static constexpr int id = 3007;
    struct Request { i32 player; static constexpr Keys keys{"RoleId"}; };
};

struct Side {
    OtherPlayer::Camp camp;
    Text entrance;
    std::string gate, closed;                           // its own, and the one that stays shut
    std::vector<int> towers, hidden;                    // its own, which nobody walks through; who isn't in its list of people
};
const Side ice{OtherPlayer::ice, {"资源采集地入口（冰）", "Entrance to Resource Collection Area (Ice)"}, "ice", "fire", {10006, 10007, 10008}, {10002, 10003, 10004, 10005}};
const Side fire{OtherPlayer::fire, {"资源采集地入口（火）", "Entrance to Resource Collection Area (Fire)"}, "fire", "ice", {10003, 10004, 10005}, {10001, 10006, 10007, 10008}};

const Side& sideOf(Place at) {
    constexpr Area camp{190, 40, 20, 40};
    return camp.holds(at) ? ice : fire;
}

struct Engagement { OtherPlayer::Camp camp = OtherPlayer::fire; };      // whose side the role is on

Routine welcome() {
    constexpr Place yard{75, 75};
    int chosen = co_await CreateDialog({{"门开着。三条路通到对面的营地，中间有个路口。", "The gate is open. Three roads lead to the other camp, and halfway a crossing joins them."},
        {{{"留在这里", "Stay here"}}, {{"回帮派大院", "Back to the gang's courtyard"}}}});
    if (chosen == 1) EnterFactionLand(yard);
}

void enter() {
    auto& side = sideOf(home().at);
    auto& map = world().map;
    home<Engagement>().camp = side.camp;
    for (auto& gate : map.file.gates) {
        if (gate.key == side.gate) {
            Npc entrance{1, side.entrance, {{gate.area.x + gate.area.width / 2, gate.area.z + gate.area.depth / 2}, reach}};
            entrance.inList = entrance.isFirst = true;
            entrance.meets = [](Meets what) {
                if (what == Meets::talks) world().routines.start(welcome());
            };
            map.put(std::move(entrance));
        }
    }
    map.shut(side.closed, true);
    for (int tower : side.towers) {
        map.shut(std::to_string(tower), true);
        if (auto* known = map.find(tower)) known->area.radius = 2 * reach;          // nobody comes as near to it as to people
    }
    for (int npc : side.hidden)
        if (auto* known = map.find(npc)) known->inList = false;
}

void OnCollision(u32 player) {
    auto& players = home<Players>().playerList;
    auto met = players.find(player);
    if (home().CurMapId != MapId::resourceArea || met == players.end() || met->second.camp == OtherPlayer::none) return;
    if (met->second.camp != home<Engagement>().camp) net().tell<CollisionPlayer>({i32(player)});
}
}

void resourceArea(Feature& f) {
    f.door("OnMap" + std::to_string(MapId::resourceArea), [](auto&) { enter(); });
    f.door("OnCollision", [](u32 player) { OnCollision(player); });
    f.practice<CollisionPlayer>([](auto&, Role&) {});
}
