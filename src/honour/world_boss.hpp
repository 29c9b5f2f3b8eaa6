#pragma once

int BossOfToday();                                      // of the practice world: 1 to 4
bool IsBossAwake();
bool IsWorldBoss(int npc);
