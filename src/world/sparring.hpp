#pragma once
#include "core/routine.hpp"
#include "platform/sound.hpp"

// On the mountains of three schools two disciples spar, blow by blow, round the mark "sparring" of the map. They never end.
Routine Spar(int map);

void PlayAround(const std::string& name, const Sound& how);            // what goes on there falls silent while somebody talks or tells
