#pragma once

void SetRoleLv(int level);                              // a higher one is heard, but for the first that is told of a role; 0 tells nothing
