// Walks that lead nowhere in particular, and treasures that are found on them.
#include "common/messages.hpp"
#include "common/reward.hpp"
#include "core/chance.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "world/self_entity.hpp"
#include "world/team.hpp"
#include "world/world.hpp"

#include <algorithm>

namespace {
constexpr int treasureMap = 19;                         // the type of these items

Place somewhere() {                                     // 20 to 60 units away, where one can go
    auto& walkable = world().map.walkable;
    Place to;
    for (int tries = 0; tries < 50; ++tries) {
        to = onward(home().at, float(Any(360)), 20 + float(Any(41)));
        if (world().map.file.area.holds(to) && distance(walkable.nearest(to), to) < 0.1f && walkable.way(home().at, to)) return to;
    }
    return walkable.nearest(to);                        // along a narrow path
}

void wander() { StartAutomove(somewhere(), wander); }

// Treasures

void search(const std::string& stack);

std::string next(const std::string& stack) {            // the same as long as something is left of it
    auto maps = home<Bag>().BagItemsByCondition([](auto& each) { return items[each.ItemID].type == treasureMap; });
    auto same = std::ranges::find(maps, stack, &BagRow::ItemUUID);
    return same != maps.end() ? stack : maps.empty() ? "" : maps.front().ItemUUID;
}

Routine dig(std::string stack) {
    Place here = home().at;
    bool isFound = false;
    co_await attempt([](auto& stack, bool& isFound) -> Routine {
        co_await net().ask<UseItem>({stack, 1, 0});
        isFound = true;
    }(stack, isFound));
    if (!isFound && !isLeaving()) co_return;            // refused; a lost connection only interrupts it
    co_await until([] { return !isLeaving(); });
    co_await wait(1);
    if (distance(here, home().at) > 0) co_return;       // the player wants something else
    stack = next(stack);
    if (!stack.empty()) search(stack);
    else Report().line({"宝图已用完", "No treasure maps left"}).tell();         // with what the last one has brought
}

void search(const std::string& stack) {
    StartAutomove(somewhere(), [=] { world().routines.start(dig(stack)); });
}

void GetTreasure(std::string stack) {                   // empty: with any map that one has
    stack = next(stack);
    if (!World::exists() || isLed() || stack.empty()) return;
    Msg({"开始寻宝", "You go and look for treasure"});
    search(stack);
}
}

void wandering(Feature& f) {
    f.door("RandomWalk", [](auto&) {
        if (!World::exists() || isLed()) return;
        Msg({"开始随机行走", "You walk about"});
        wander();
    });
    f.door("GetTreasure", GetTreasure);
    screens().offered.insert("GetTreasure");            // to whoever has just been given a map
}
