#pragma once
#include "core/text.hpp"
#include "platform/sound.hpp"

// Where one is and what one faces, in words.
void PlayForwardName();                         // what lies ahead, and the heading: the player has asked
void SayTurned();                               // the same after a turn, as he has set it
Text GetDirectionTts(bool isDirect);            // the heading; unless asked for directly, only once it has become another of the eight
Text whereIs(const Text& name, Place at);       // "演武场88米东偏南"
Text position();                                // "无暇坛300 ， 303"
void CopyPosition();                            // says it, too
extern const Text moveStrs[8];                  // in which direction one walks, clockwise from ahead
