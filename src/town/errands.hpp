#pragma once
#include "quests/quests.hpp"
#include "world/talks.hpp"

// What can be done again every day: somebody asks for it, and pays on the spot.
void OfferErrands(Role& role, int npc, NpcTalk& said);    // beside what everybody hears of them
void AnswerErrand(Role& role, int npc, int command);    // does nothing if that was no answer to one
