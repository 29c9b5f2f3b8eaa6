#pragma once
#include "world/talks.hpp"

// What goes on only at certain hours.
void OfferEvents(Role& role, int npc, NpcTalk& said);
void FoughtInTheWilds(Role& role);                      // that brings more, as long as there is energy
void AnswerEvent(Role& role, int npc, int command);     // does nothing if that was no answer to one
