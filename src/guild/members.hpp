#pragma once
#include "guild/gang.hpp"
#include "ui/list.hpp"

// What a pressed member opens: all that the player's post lets him do.
void AddDeeds(const RowElement<GangMember>& member);
// Who wants to join, for those who decide on it. Once there is nobody any more, the screen shows that.
void AddApplications(ScreenElement& elements, std::function<void(ScreenElement&)> show);
