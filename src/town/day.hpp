#pragma once
#include "world/talks.hpp"

// What goes on only at certain hours.
void OfferEvents(Role& role, int npc, NpcTalk& said);
void AnswerEvent(Role& role, int npc, int command);     // does nothing if that was no answer to one
