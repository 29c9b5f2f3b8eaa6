#pragma once
#include "ui/element.hpp"

// Who would like to go somewhere is brought together with others by the server.
void AddMatching(ScreenElement& to);                    // to the team's screen
bool CheckTimeTargetTime(int target);                   // can one go there now? By the server's clock, wherever the player lives
