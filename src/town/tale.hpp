#pragma once

struct Tale {                                           // how far a role has come in the main story
    int quest = 10001;
    bool isTaken = false;
    int done = 0;                                       // victories that this quest wants
    int heard = 0;                                      // the last one that has ended
};
