#pragma once
#include "quests/quests.hpp"
#include "world/folk.hpp"
#include "world/talks.hpp"

#include <optional>

// On evenings on which the story has nothing new, the river calls somebody of the town, and the player finds out whom it means.
constexpr int hearsTheRiver = oldWhitebrow;
bool DoesRiverCall(const Role& role);                   // and he hasn't told of it yet
std::optional<QuestState> RiversQuest(const Role& role);
void OfferRiversCall(Role& role, int npc, NpcTalk& said);
