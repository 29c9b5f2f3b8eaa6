#pragma once
#include <array>
#include <vector>

// Pandas on a board of three by three. Pushed to one side, two of the same stars that meet become one with a star more.
struct PandaBoard {
    enum Side { left, right, down, up };
    std::array<int, 9> cells = {};                      // stars, row by row from the lowest, each from the left; 0: nobody

    struct Push {
        bool moved = false;
        std::vector<int> merged;                        // the stars of those who became one
    };
    Push push(Side side);
    std::vector<int> empty() const;
    bool isStuck() const;                               // full, and nobody can become one

    int at(int column, int row) const { return cells[row * 3 + column]; }
};
