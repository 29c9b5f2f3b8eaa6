#pragma once
#include "platform/drawing.hpp"
#include "ui/element.hpp"

#include <utility>

// How a level stands in an area: its children or rows that are there, in lines of one cell, or of several on a board.
class Lines {
public:
    Lines(ScreenElement& level, Box area);

    int count() const { return (int(met.size()) + columns - 1) / columns; }
    int wanted() const;                                 // how tall all of them want to stand, as far as that matters here
    int lineOf(int index) const;
    int height(int line) const;
    int first(int last, int room) const;                // that is seen, when so much stands above the end of the last one
    int first(int last) const { return first(last, area.height); }
    int seen(int top) const;                            // how many are seen from there on
    std::vector<std::pair<int, Box>> cells(int top) const;         // those, and where they stand

    ScreenElement* level;
    Box area;

private:
    int columns, width, even;                           // of a cell; how tall a line is that needs no more
    std::vector<int> met = {};

    int evenRows() const;
    int evenCells() const;
};

int tall(const std::string& words, int type, int width);           // they stand in this type
Tile tileOf(const ScreenElement& level, int index);
