#pragma once
#include "world/talks.hpp"

// What goes on only at certain hours.
void OfferEvents(Role& role, int npc, NpcTalk& said, bool areOn = true);            // else those that aren't, and when they are
Text OpensFor(const Role& role, int row);               // what the day's list leads to: from which level on, or when; empty: now
