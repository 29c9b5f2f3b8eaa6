#pragma once

struct Meridians { int level = 0; };                    // how many steps are done: the player's, and the practice world's
void AskAboutMeridians();                               // from level 80 on
bool CanOpenMeridian();                                 // has the player the level and the pills for the next one?
