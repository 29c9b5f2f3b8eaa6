// Walks that lead nowhere in particular, and treasures that are found on them.
#include "core/chance.hpp"
#include "core/conductor.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "world/self_entity.hpp"
#include "world/team.hpp"
#include "world/world.hpp"

#include <algorithm>

namespace {
void wander();
Routine strollOn() {                                    // unless the player wants something else meanwhile
    Place here = home().at;
    co_await wait(4);
    if (distance(here, home().at) < 0.1f) wander();
}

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

// Every other way leads to somebody, if there is anybody.
void wander() {
    std::vector<Npc> around;
    std::ranges::copy_if(world().map.people, std::back_inserter(around), [](auto& npc) {
        float away = distance(npc.area.at, home().at);
        return npc.inList && away > 10 && away < 100;
    });
    if (around.empty() || Any(2)) return StartAutomove(somewhere(), wander);
    Npc met = around[size_t(Any(int(around.size())))];
    StartAutomove(met.area.at, [name = met.name] {
        Say(Text{"你遇见了{0}", "You meet {0}"}(name), Saying::brought, Channel::chat);
        world().routines.start(strollOn());
    });
}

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
    else Msg({"宝图已用完", "No treasure maps left"});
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
