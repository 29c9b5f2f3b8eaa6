#pragma once
#include "core/routine.hpp"
#include "net/connection.hpp"

// A higher level is heard, but for the first that is told of a role. 0 tells nothing.
void SetRoleLv(int level);

Routine LearnRoleInfo(Wait wait = Wait::shown);                                // what the role can do and bear, as the server has it now

struct Role;
void TellRoleInfo(Role& role);                          // in the practice world, to its player: what it has become
