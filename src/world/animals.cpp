#include "world/animals.hpp"

#include "core/audio.hpp"
#include "core/chance.hpp"
#include "player.hpp"
#include "world/mounts.hpp"
#include "world/world.hpp"

namespace {
constexpr int pawsOf = 7;                       // the mount that walks like them
}

Animal::Animal(Kind kind, Place at)
    : kind(kind), body{at}, steps(stepsOf(pawsOf)), lastStep(at), nextMove(gameTime()), nextCall(gameTime() + 10) {}

void Animal::choose() {
    if (gameTime() < nextMove) return;
    nextMove = gameTime() + (kind == dog ? 0.5 : 5);
    float away = distance(body.at, home().at);
    if (kind == dog ? away <= 5 : away > 50) return;    // nobody hears where the cat goes
    Place to = kind == dog ? home().at : Place{body.at.x + float(Any(10) - 5), body.at.z + float(Any(10) - 5)};
    if (auto way = world().map.walkable.way(body.at, to)) body.way.assign(way->begin(), way->end());
}

void Animal::Update() {
    choose();
    if (kind == dog && distance(body.at, home().at) <= 5) body.way.clear();
    body.walk((kind == dog ? 9.0f : 2.0f) / Clock::ticksPerSecond);
    if (distance(lastStep, body.at) > 1.5f) {
        lastStep = body.at;
        steps.step(world().map.groundAt(body.at), body.at);
    }
    if (gameTime() < nextCall) return;
    nextCall = gameTime() + 10 + Any(20);
    PlayAudio(kind == dog ? "Sound/Game/DogSound" : "Sound/Game/CatSound", {.at = body.at});
}
