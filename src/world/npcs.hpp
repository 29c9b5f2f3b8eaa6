#pragma once
#include "net/wire.hpp"

#include <map>
#include <optional>

// What the server has told of people on the maps.
struct Npcs {
    std::vector<u16> sent;                      // whom it has put onto a map, the present one or another
    std::map<int, i16> checkList;               // by their kind: the key that it wants to see with what concerns them
    std::optional<i16> keyOf(int npc) const;    // 0 if it wants none; without the one it wants, it isn't told of them
};
