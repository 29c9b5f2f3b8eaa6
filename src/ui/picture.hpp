#pragma once
#include "platform/platform.hpp"

#include <optional>

// What a player with little sight, or a friend beside, sees: the rows around the focus, and in large type what is being said.
class Picture {
public:
    void tick();                                    // draws, where something has changed

private:
    Size size = platform().size();
    double settled = 0;                             // when the window has kept its size for long enough
    void keepSize();

    Drawing drawn;
    std::optional<bool> titled;
    std::string fault;                              // what kept it from drawing
};

void ApplyWindow();                                 // its size, as the player has left it
void ApplyResolution();                             // as he has chosen it now
