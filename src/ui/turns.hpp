#pragma once

// Nobody follows two voices. Who speaks without having been asked waits until one has heard what is being told; what answers the
// player comes at once.
void PlayerActs();                                      // with a key or a finger
double SpeechTurn();                                    // when one may speak
