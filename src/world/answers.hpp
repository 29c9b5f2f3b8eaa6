#pragma once
#include "world/talks.hpp"

#include <functional>

struct Role;

// What the player can answer somebody of the practice world, and what comes of it. Once one is chosen, those beside it are over.
//     said.options.push_back(CanAnswer(role, npc, {"再来一次", "Try again"}, [](Role& role) { … }));
NpcTalk::Option CanAnswer(Role& role, int npc, const Text& words, std::function<void(Role&)> act = {});
void TakeAnswer(Role& role, int npc, int command);
bool AwaitsAnswer(const Role& role, int npc);           // who has spoken to it in the last minute
