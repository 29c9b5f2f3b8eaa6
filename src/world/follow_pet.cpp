#include "world/follow_pet.hpp"

#include "core/clock.hpp"
#include "data/tables.hpp"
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
constexpr int firstChild = 401, lastChild = 402;
}

FollowPet::FollowPet(int kind, Place at) : kind(kind), at(at), lastStep(at), steps(stepsOf(animals[kind].footSteps)) {}

void FollowPet::Update() {
    bool isChild = kind >= firstChild && kind <= lastChild;
    float close = isChild ? 3 : 5, stride = isChild ? 1.2f : 1.5f;          // one tells them apart
    Place role = home().at;
    float away = distance(at, role), by = (away > 12 ? 14.0f : 7.0f) / Clock::ticksPerSecond;
    if (away > 20) at = role;
    else if (away > close) at = toward(at, role, by);
    if (distance(lastStep, at) <= stride) return;
    lastStep = at;
    steps.step(world().map.groundAt(at), at);
}
