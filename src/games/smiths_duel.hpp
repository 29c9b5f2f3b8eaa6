#pragma once
#include "core/text.hpp"

// A duel in words: each round both choose a move, and a table tells what comes of it.
struct SmithsDuel {
    struct Fighter { int hp, attack, rage = 0; };
    enum Move { attack, defend, disintegrate, finish };
    static constexpr int full = 70;                     // the rage that one needs to finish

    Fighter player, smith;

    Text fight(Move players, Move smiths);              // what has happened, as the smith tells it
};
