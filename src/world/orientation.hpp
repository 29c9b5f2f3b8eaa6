#pragma once
#include "core/text.hpp"

// Where one is and what one faces, in words.
void PlayForwardName();                         // what lies ahead, and the heading
Text GetDirectionTts(bool isDirect);            // the heading; unless asked for directly, only once it has become another of the eight
int cone(float heading);                        // 0 to 7: one of the eight, 8 to 15: between them
Text position();                                // "无暇坛300 ， 303"
extern const Text moveStrs[8];                  // in which direction one walks, clockwise from ahead
