#pragma once

// The ghost realm: five levels on one plan, each for explorers of other levels.
namespace GhostRealm {
constexpr int first = 201, last = 205;
constexpr bool holds(int map) { return map >= first && map <= last; }
}
