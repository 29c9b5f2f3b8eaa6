// Ghosts guard a place each, and creep after whoever enters it.
#include "world/ghosts.hpp"

#include "core/audio.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "world/mounts.hpp"
#include "world/players.hpp"
#include "world/walker.hpp"
#include "world/world.hpp"

Area SquareOf(int ghost) {
    int row = (ghost - 125) / 5, column = (ghost - 125) % 5;
    return {float(column ? column * 60 - 53 : 247), float(row * 60 + 7), 46, 46};
}

namespace {
constexpr int first = 126, last = 145, pawsOf = 7;      // pawsOf: the mount that walks like them
constexpr float speed = 2, near = 2, stride = 1.5f;
constexpr u32 nobody = 0;

struct Ghost {
    u32 target = nobody;                                // a player, also the role itself
    Walker body = {};
    double searches = 0;                                // the next way
    std::optional<OwnSound> wail = {};
    FootSound steps = stepsOf(pawsOf);
    Place lastStep = {};
};

std::optional<Place> placeOf(u32 player) {
    if (player == home().RoleId) return home().at;
    for (auto* other : home<Players>().shown())
        if (other->id == player) return other->at;
    return {};
}
bool isWanted(Place ghost, const Area& square, std::optional<Place> at) {
    return at && distance(ghost, *at) > near && at->x > square.x && at->x < square.x + square.width && at->z > square.z && at->z < square.z + square.depth;
}
u32 choose(Place ghost, const Area& square) {           // the role comes first
    if (isWanted(ghost, square, home().at)) return home().RoleId;
    for (auto* other : home<Players>().shown())
        if (isWanted(ghost, square, other->at)) return other->id;
    return nobody;
}

void creep(Npc& npc, Ghost& ghost, const Area& square) {
    Place& at = npc.area.at;
    if (ghost.target == nobody) ghost.target = choose(at, square);
    auto goal = placeOf(ghost.target);
    if (!isWanted(at, square, goal)) return void(ghost.target = nobody);
    if (gameTime() >= ghost.searches) {
        ghost.searches = gameTime() + 0.5;
        ghost.body.at = at;
        if (auto way = world().map.walkable.way(at, *goal)) ghost.body.way.assign(way->begin(), way->end());
    }
    ghost.body.walk(speed / Clock::ticksPerSecond);
    at = ghost.body.at;
    if (!ghost.wail || (*ghost.wail)->over()) ghost.wail.emplace("Sound/Home/ghost", Sound{.at = at});
    else (*ghost.wail)->move(at);
    if (distance(ghost.lastStep, at) > stride) ghost.steps.step(world().map.groundAt(at), ghost.lastStep = at);
}
}

Routine Haunt(std::function<std::optional<Area>(const Npc&)> guarded) {
    for (std::map<int, Ghost> ghosts;; co_await nextTick())
        for (auto& npc : world().map.people)
            if (auto place = guarded(npc)) creep(npc, ghosts[npc.id], *place);
}

void creepingGhosts(Feature& f) {
    f.door("OnMap" + std::to_string(MapId::dungeon), [](auto&) {
        world().routines.start(Haunt([](auto& npc) { return npc.id >= first && npc.id <= last ? std::optional(SquareOf(npc.id)) : std::nullopt; }));
    });
}
