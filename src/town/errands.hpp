#pragma once
#include "quests/quests.hpp"
#include "world/talks.hpp"

// What can be done again every day: somebody asks for it, and pays on the spot.
void PutErrandsFirst(Role& role, NpcTalk& said);        // as long as there is something in them today, whose list leads here
void OfferErrands(Role& role, int npc, NpcTalk& said);    // beside what everybody hears of them
void BeginErrand(Role& role, int quest);                // as if the role had agreed
