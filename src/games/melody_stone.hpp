#pragma once

constexpr int singingStone = 101;                       // of the forest's map
bool IsStoneSinging();                                  // on two evenings a week: then one sings along
struct Role;
void PayForNote(Role& role);                            // the first one of such an evening
