#pragma once
#include "guild/gang.hpp"
#include "ui/list.hpp"

// What a pressed member opens: all that the player's post lets him do.
void AddDeeds(const RowElement<GangMember>& member);
void AddApplications(ScreenElement& elements);          // who wants to join, for those who decide on it
