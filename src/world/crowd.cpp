#include "world/crowd.hpp"

#include "core/speech.hpp"
#include "player.hpp"
#include "world/mounts.hpp"
#include "world/places.hpp"
#include "world/players.hpp"
#include "world/world.hpp"

#include <algorithm>

namespace {
constexpr size_t heard = 4;                     // whose steps can be told apart
constexpr float earshot = 50, touch = 1;
constexpr float tooFar = 10;                    // to be walked between two frames
constexpr float share = 0.2f;                   // of what is left, each tick: nobody falls behind, and nobody stops between two frames

struct Walking {
    OtherPlayer* who;
    float away, by;
};

float follow(OtherPlayer& player) {             // gives how far he walks
    float gap = distance(player.at, player.to);
    if (gap > tooFar) {
        player.at = player.to;
        return 0;
    }
    player.at = toward(player.at, player.to, std::max(gap * share, 0.01f));
    return gap - distance(player.at, player.to);
}

void step(const Walking& walker) {
    auto& player = *walker.who;
    float length = strideOf(player.horseId, player.speed);
    player.stride += walker.by;
    if (player.stride < length) return;
    player.stride = std::fmod(player.stride, length);
    player.steps.step(world().map.groundAt(player.at), player.at);
}
}

void MoveOthers() {
    std::vector<Walking> walking;
    bool meetsFight = false;
    for (auto* player : home<Players>().shown()) {
        float by = follow(*player), away = distance(player->at, home().at);
        if (by > 0 && away < earshot) walking.push_back({player, away, by});
        meetsFight |= away < touch && player->isFighting && player->camp && player->gang != home().GangName;
    }
    if (std::exchange(home<Players>().meetsFight, meetsFight) != meetsFight && meetsFight)
        Msg({"对方正在战斗中", "They are in a battle"});

    if (walking.size() > heard) {
        std::ranges::nth_element(walking, walking.begin() + heard, {}, &Walking::away);
        walking.resize(heard);
    }
    for (auto& walker : walking) step(walker);
}
