// Walks that lead nowhere in particular, and treasures that are found on them.
#include "core/chance.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "world/fly.hpp"
#include "world/self_entity.hpp"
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
    if (stack.empty()) Msg({"宝图已用完", "No treasure maps left"});
    else search(stack);
}

void search(const std::string& stack) {
    StartAutomove(somewhere(), [stack] { world().routines.start(dig(stack)); });
}

void GetTreasure(const std::string& stack) {
    if (!World::exists() || isLed()) return;
    Msg({"开始寻宝", "Treasure search started"});
    search(stack);
}
}

void wandering(Feature& f) {
    f.door("RandomWalk", [](auto&) {
        if (World::exists() && !isLed()) wander();
    });
    f.door("GetTreasure", GetTreasure);
}
