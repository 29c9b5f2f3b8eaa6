#pragma once
#include "core/routine.hpp"
#include "platform/sound.hpp"

#include <string>

// A melody as players write it: letters and digits are the strings, signs behind them their length.
struct Score {
    struct Beat {
        int note = -1, semitones = 0;       // note −1 is a rest
        double seconds = 0;                 // until the next one; 0 where they sound together
    };
    std::string text;
    size_t at = 0;                          // may be moved while it is played
    int tempo = 1, together = 0;

    std::optional<Beat> next();
};

Routine PlayGuzheng(std::string score, Sound how = {});
Routine PlayGuzheng(Score& score, Sound how = {});      // from where it is; whoever owns it may move it on
