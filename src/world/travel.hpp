#pragma once
#include "core/text.hpp"
#include "platform/sound.hpp"

#include <functional>

// Where one can fly to. Without a place of its own a map has a mark "arrival".
struct FlyPoint {
    int point, map;
    Place at = {};
};
constexpr FlyPoint flyPoints[] = {
    {2, 6, {529, 300}}, {3, 6, {298, 62}}, {4, 6, {65, 306}}, {5, 6, {298, 537}}, {15, 6, {350, 245}},
    {10, 1}, {11, 2}, {12, 3}, {13, 4}, {14, 5}, {9, 7}, {8, 8}, {7, 9}, {6, 10},
};

// Walks to "(6,299,303)": map, x and z; map 0 is the present one. Leads over other maps where it must.
void StartTraceNpc(const std::string& target, std::function<void()> arrived = {});
