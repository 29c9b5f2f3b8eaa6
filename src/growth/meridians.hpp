#pragma once

struct Meridians { int level = 0; };                    // how many steps are done: the player's, and the practice world's
