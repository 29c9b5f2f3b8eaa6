#pragma once
#include <string>
#include <vector>

struct Size {
    int width = 1280, height = 720;
    bool operator==(const Size&) const = default;
};

struct Box {                                                // pixels of the window, the origin at the top left
    int x = 0, y = 0, width = 0, height = 0;
    bool operator==(const Box&) const = default;
};

struct Colour {
    unsigned char red, green, blue;
};

// A piece of the picture: a box with words in it.
struct Tile {
    enum Look { title, row, cell, heard, caption, control, more };     // heard: what is being said; control: a finger is held there; more: a list goes on
    enum Mark { none, off, on, opens };                     // a switch, or more behind it
    Look look = row;
    Box place = {};
    std::string text = {}, value = {};                      // the value stands at the right
    Mark mark = none;
    int level = -1;                                         // a slider's, 0 to 10
    bool focused = false, usable = true;
    bool operator==(const Tile&) const = default;
};

Box sliderOf(const Tile& tile, int line);                  // where its knob goes

struct Drawing {
    std::vector<Tile> tiles = {};
    int line = 72;                                          // how tall a line is: type and margins follow it
    int quality = 2;                                        // 1 high, 2 middle, 3 low
    bool operator==(const Drawing&) const = default;
};
