// The role goes after another player, until that one is out of sight or the role is moved otherwise.
#include "common/people.hpp"
#include "core/speech.hpp"
#include "player.hpp"
#include "world/players.hpp"
#include "world/team.hpp"
#include "world/world.hpp"

namespace {
constexpr float beside = 2;

Routine follow(u32 id, Text name) {
    auto& role = world().role;
    double begun = role.lastAutomoveTime = gameTime();  // all of it is one walk: until the player wants something else, nothing ends it
    Place stands = home().at;                           // where it leads now
    while (auto* player = home<Players>().inSight(id)) {
        if (role.lastAutomoveTime != begun || IsFollowTeam()) co_return;
        if (distance(home().at, player->at) > beside && (!role.isAutoMoving() || distance(stands, player->at) > 1)) {
            role.StartAutomove(player->at, {});
            if (!role.isAutoMoving()) co_return;        // it has said why
            role.lastAutomoveTime = begun;
            stands = player->at;
        }
        co_await wait(0.2);
    }
    if (role.lastAutomoveTime != begun) co_return;
    role.StopAutomove();
    Msg(Text{"跟丢了{0}", "You have lost {0}"}(name));
}
}

bool FollowPlayer(u32 player) {
    if (!World::exists() || isLed()) return false;
    auto* whom = home<Players>().inSight(player);
    if (!whom) return Msg({"你距离目标太远了", "They are too far away"}), false;
    Msg(Text{"跟着{0}走", "You follow {0}"}(whom->name));
    world().routines.start(follow(player, whom->name));
    return true;
}
