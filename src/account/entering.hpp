#pragma once
#include "account/messages.hpp"

// The way into the world: an account logs in, a role enters, its map arrives.

void LoginDriftmoor(bool kicks);                        // anew, as home().Account; kicks: whoever else is logged in with it
void LoginDriftmoorRole(u32 role);
void StepIntoWorld();                                   // the player model knows the role
void LeaveWorld();                                      // nobody is logged in any more
