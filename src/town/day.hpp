#pragma once
#include "world/talks.hpp"

// What goes on only at certain hours.
void OfferEvents(Role& role, int npc, NpcTalk& said);
