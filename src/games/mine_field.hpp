#pragma once
#include <array>

// Seven rows of seven cells, in which five essences and seven demons lie. Cells count row by row.
struct Formation {
    static constexpr int side = 7, cells = side * side;
    std::array<int, 5> essences;
    std::array<int, 7> demons;
    std::array<bool, cells> isOpen = {};

    Formation();                                        // nobody knows where they lie
    int DemonsAround(int cell) const;                   // in the cells that touch it, at its corners too
    int essenceIn(int cell) const;                      // −1: none
    bool hasDemon(int cell) const;
    bool isWon() const;                                 // all essences are found
};
