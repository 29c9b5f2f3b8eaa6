#pragma once
#include "core/routine.hpp"
#include "data/map_file.hpp"

#include <functional>
#include <optional>

struct Npc;

Area SquareOf(int ghost);                               // that it guards

// Some of the people on the map creep after whoever enters the place that they guard: those for whom the function gives one.
Routine Haunt(std::function<std::optional<Area>(const Npc&)> guarded);
