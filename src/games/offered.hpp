#pragma once
#include "core/routine.hpp"
#include "core/text.hpp"

// Somebody offers a game. This ends once the player begins; the rules are one answer away.
//     co_await OfferGame(greeting, {"开始游戏", "Start game"}, rules);
Routine OfferGame(Text greeting, Text begin, Text rules);
