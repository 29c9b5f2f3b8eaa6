#pragma once
#include "common/map_messages.hpp"

// Tells the server where the role walks: only what has changed, and at most ten times a second.
class SelfEntity {
public:
    void Update();

private:
    Place before;                               // a tick ago
    float heading = 0;                          // in which it walked last, which needn't be where it looks
    SentPlace told;
    int speed = 0;                              // that was told
    double checked = 0;
    int map = 0;                                // 0: it has only just arrived
};

bool isLeaving();                               // for another map, or the connection is lost: places don't mean anything
