#include "world/follow_pet.hpp"

#include "core/clock.hpp"
#include "data/table.hpp"
#include "player.hpp"
#include "world/mounts.hpp"
#include "world/places.hpp"
#include "world/world.hpp"

namespace {
struct Pet {
    int id;
    Text name;
    int icon, model, type, manaMin, manaMax, hpMin, hpMax, speedMin, speedMax;
    Run<i32> skills;
    Text origin;
    int footSteps;                              // those of the mount with this number
};
Table<Pet> animals{"Pet.bytes"};
}

FollowPet::FollowPet(int kind, Place at) : kind(kind), at(at), lastStep(at), steps(stepsOf(animals[kind].footSteps)) {}

void FollowPet::Update() {
    Place role = home().at;
    float away = distance(at, role), by = (away > 12 ? 14.0f : 7.0f) / Clock::ticksPerSecond;
    if (away > 20) at = role;
    else if (away > 5) at = toward(at, role, by);
    if (distance(lastStep, at) <= 1.5f) return;
    lastStep = at;
    steps.step(world().map.groundAt(at), at);
}
