#pragma once
#include "core/text.hpp"
#include "platform/sound.hpp"

// Where one can fly to, in the order of the list. Without a place of its own a map has a mark "arrival".
struct FlyPoint {
    int point, map;
    Place at = {};
    Text name = {};                             // else the map's
};
inline const FlyPoint flyPoints[] = {
    {2, 6, {529, 300}, {"主城东", "Main City, East"}},
    {3, 6, {298, 62}, {"主城南", "Main City, South"}},
    {4, 6, {65, 306}, {"主城西", "Main City, West"}},
    {5, 6, {298, 537}, {"主城北", "Main City, North"}},
    {15, 6, {350, 245}, {"主城演武场", "Main City, Training Ground"}},
    {10, 1}, {11, 2}, {12, 3}, {13, 4}, {14, 5}, {9, 7}, {8, 8}, {7, 9}, {6, 10},
};

void GoFlyTo(int point);                        // whatever the role was about to do ends; from afar the way leads over the town
int GetMapFlyID(int map);                       // the point that leads to a map
