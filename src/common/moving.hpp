#pragma once
#include "practice/role.hpp"

// The only way a role of the practice world changes its map, and with it what it is in the middle of: whoever leaves his captain or
// steps into a dungeon follows nobody any more. By itself a role gets nowhere out of the ghost realm.
enum class Moves { byItself, isSent };                  // who is sent hears it from the server
void MoveTo(Role& role, int map, Place at, Moves how = Moves::byItself);
