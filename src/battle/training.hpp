#pragma once

// What the practice world knows of a role's battles there.
struct Training {
    int victories = 0;                                  // each brings stronger opponents
};
