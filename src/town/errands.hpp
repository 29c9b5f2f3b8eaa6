#pragma once

// How far a role has come in the main story of the practice world.
struct Errands {
    int task = 0;                                       // the one it is at; 0: nobody has asked anything of it yet
    int done = 0;                                       // victories that this task wants
};
