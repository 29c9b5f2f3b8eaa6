#pragma once

void GoFlyTo(int point);                        // whatever the role was about to do ends
int GetMapFlyID(int map);                       // the point that leads to a map
bool isLed();                                   // by a team, and goes nowhere else; then it says so
