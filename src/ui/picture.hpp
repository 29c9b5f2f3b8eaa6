#pragma once
#include "platform/drawing.hpp"

#include <optional>

class GameBase;

// What a player with little sight, or a friend beside, sees: the rows around the focus, and in large type what is being said.
class Picture {
public:
    void tick();                                    // draws, where something has changed

private:
    Drawing drawn;
    std::optional<bool> titled;
    std::string fault;                              // what kept it from drawing

    static std::vector<Tile> tiles(GameBase& screen);
    static void addCaptions(std::vector<Tile>& tiles, int foot);
};

void ApplyWindow();                                 // its size, as the player has set it
