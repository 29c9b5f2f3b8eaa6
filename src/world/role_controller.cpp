#include "world/role_controller.hpp"

#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "core/prefs.hpp"
#include "player.hpp"
#include "world/guide.hpp"
#include "world/mounts.hpp"
#include "world/orientation.hpp"
#include "world/players.hpp"
#include "world/team.hpp"
#include "world/world.hpp"

#include <algorithm>

namespace {
constexpr float ticks = Clock::ticksPerSecond;
constexpr float atLeast = 0.5f;                 // units a second; slower, a walk makes no progress
constexpr float arrived = 2;                    // so near to the goal one is there
const Text noWay{"走不到那里", "There is no way there"};
}

void RoleController::Update(const std::optional<Wish>& wish) {
    Place before = home().at;
    isUnautoMoving = false;
    if (home().HorseId != horse) SetHorse(home().HorseId);
    if (IsFollowTeam()) {
        bool goesOn = follow(wish);                     // then it hasn't come to rest
        return sound(before, wish && !goesOn);
    }
    if (!wish) turning = looking = false;
    else if (gameTime() > lastAutomoveTime + 0.2) {
        turn(*wish);
        if (wish->walk) walk(*wish->walk);
    }
    bool goesOn = !isAutoMoving() || gameTime() < rest || walkOn();
    if (!prefs().IsLockDir || isAutoMoving())
        if (Text heading = GetDirectionTts(false); wish && !heading.empty())
            conductor().say({.text = heading.str(), .kind = isAutoMoving() ? Saying::hint : Saying::where, .matters = within(2)});        // who is led may read meanwhile
    sound(before, wish.has_value());
    if (isAutoMoving() && wayLeft() < arrived) {
        auto then = std::move(action);
        StopAutomove();
        if (then) then();
    } else if (!goesOn) findAgain();
}

void RoleController::SetRolePos(Place at, float heading) {
    StopAutomove();
    home().at = at;
    home().heading = turned(heading);
    moving = false;
}

// By hand

void RoleController::turn(const Wish& wish) {
    if (wish.turn && !std::exchange(turning, true)) {
        takeOver();
        if (prefs().IsLockDir) wish.turn < 0 ? TurnLeft() : TurnRight();
    }
    turning = turning && wish.looks;
    if (!prefs().IsLockDir) home().heading = turned(home().heading + wish.turn);
    if (std::exchange(looking, wish.looks) && !wish.looks) SayTurned();
}

void RoleController::walk(float direction) {
    takeOver();
    if (world().editGps) return world().gps->move(direction);
    isUnautoMoving = true;
    home().at = world().map.walkable.step(home().at, onward(home().at, home().heading + direction, home().MoveSpeed / ticks));
}

bool RoleController::follow(const std::optional<Wish>& wish) {
    bool goesOn = false, isMoved = wish && (wish->walk || wish->turn);
    if (!std::exchange(resists, isMoved) && isMoved) isLed();           // says why nothing happens
    for (auto* captain : home<Players>().shown()) {
        if (captain->id != home<Team>().TeamCaptainId()) continue;
        goesOn = captain->speed > 0;
        auto& at = home().at;
        float away = distance(at, captain->at), pace = float(std::max(home().MoveSpeed, float(captain->speed))) / ticks;
        if (away > 10) at = captain->at;
        else if (away > 2) {
            home().heading = headingTo(at, captain->at);
            at = world().map.walkable.step(at, toward(at, captain->at, std::min(pace, away - 2)));
        }
    }
    return goesOn;
}

void RoleController::takeOver() {
    StopAutomove();
    TraceNpcData.clear();
    hasCrossed = false;
    lastAutomoveTime = -1;
}

void TurnLeft() {
    int degrees = int(std::nearbyint(home().heading)) % 360;
    home().heading = degrees ? float((degrees - 1) / 45 * 45) : 315;
}
void TurnRight() { home().heading = float((int(std::nearbyint(home().heading)) / 45 + 1) * 45 % 360); }

void TouchCtrlTurn(int turn) {
    world().role.takeOver();
    if (turn == 1) TurnRight();
    if (turn == 2) TurnLeft();
    SayTurned();
}

// By itself

void RoleController::StartAutomove(Place dest, std::function<void()> arrived) {
    if (isUnautoMoving || IsFollowTeam()) return;
    takeOver();
    auto found = world().map.walkable.way(home().at, world().map.sensible(dest));
    if (!found) return Msg(noWay);
    way.assign(found->begin(), found->end());
    action = std::move(arrived);
    lastAutomoveTime = gameTime();
}

void RoleController::StopAutomove() {
    way.clear();
    action = {};
}

bool RoleController::walkOn() {
    auto& at = home().at;
    Place before = at;
    float left = home().MoveSpeed / ticks, gap;
    for (; way.size() > 1 && (gap = distance(at, way.front())) <= left; way.pop_front()) {
        at = way.front();
        left -= gap;
    }
    gap = distance(at, way.front());
    if (gap > 0.01f) home().heading = headingTo(at, way.front());
    at = world().map.walkable.step(at, onward(at, home().heading, std::min(gap, left)));
    return distance(before, at) * ticks >= atLeast;
}

float RoleController::wayLeft() const {
    float length = distance(home().at, way.front());
    for (size_t i = 1; i < way.size(); ++i) length += distance(way[i - 1], way[i]);
    return length;
}

void RoleController::findAgain() {              // something has shut in the way
    auto goal = way.back();
    auto then = std::move(action);
    bool again = gameTime() > lastAutomoveTime + 1;
    StopAutomove();
    if (again) StartAutomove(goal, then);
    else Msg(noWay);
}

void StartAutomove(Place dest, std::function<void()> arrived) {
    if (OverGuide2()) world().role.StartAutomove(dest, std::move(arrived));
}

// What is heard of it

void RoleController::sound(Place before, bool heard) {
    float walked = distance(before, home().at), speed = walked * ticks, most = home().MoveSpeed;
    if (isUnautoMoving && speed < most - 0.1f && gameTime() > playTime + speed / most + 0.2) {
        PlayAudio("Sound/System/edge");
        playTime = gameTime();
    }
    float length = strideOf(horse, home().MoveSpeed);
    if (walked < 1e-5f) {
        stride = length;                        // who sets out is heard at once
        if (!isUnautoMoving && std::exchange(moving, false) && heard && prefs().IsSpeakPos) Say(position(), Saying::where);
        return;
    }
    moving = true;
    stride += walked;
    if (stride < length) return;
    stride = std::fmod(stride, length);
    steps.step(world().map.groundAt(home().at));
}

void RoleController::SetHorse(int model) {
    bool first = horse < 0;                     // it carries the role already
    horse = model;
    steps = stepsOf(model);
    if (first) return;
    StopAutomove();
    if (mounts.has(model)) PlayAudio("Sound/Surround/" + mounts[model].cry);
}
