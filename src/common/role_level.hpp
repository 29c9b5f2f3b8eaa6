#pragma once

// A higher level is heard, but for the first that is told of a role. 0 tells nothing.
void SetRoleLv(int level);

struct Role;
void TellRoleInfo(Role& role);                          // in the practice world, to its player: what it has become
