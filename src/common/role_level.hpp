#pragma once

// A higher level is heard, but for the first that is told of a role. 0 tells nothing.
void SetRoleLv(int level);
