#pragma once
#include "common/map_messages.hpp"

struct Role;

// The ghost realm: five levels on one plan, each for explorers of other levels.
namespace GhostRealm {
constexpr int first = 201, last = 205;
constexpr bool holds(int map) { return map >= first && map <= last; }
Run<MapNpc, u8> People(const Role& role);              // whom it finds there, in the practice world
}
