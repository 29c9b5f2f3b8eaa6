#pragma once
#include "platform/platform.hpp"
#include "ui/screen.hpp"

#include <array>

// An element in its place; without a part it is the picture's head, which leads back.
struct Spot {
    ScreenGestures* part = nullptr;
    int index = 0;
    Box place = {};
    bool focused = false;
    bool operator==(const Spot& other) const { return part == other.part && index == other.index; }
};

// Where the elements that can be reached now stand: in rows, the focus in their middle. A finger finds them there, drawn or not.
class Layout : public Live<Layout> {
public:
    static bool isDrawn();                          // who isn't told must see
    static int line();                              // how tall a line of the picture is, in pixels

    std::vector<Spot> spots(GameBase& screen);
    std::optional<Spot> Under(float x, float y);    // a finger's place
    void hold(bool touched);                        // while a finger touches the rows, they stand still
    void touch(const Spot& spot);                   // the focus went there, yet the rows stay where they are
    bool Scroll(float x, float y, float by);        // true when other rows stand there now

private:
    struct View {                                   // of one part of a screen
        const ScreenElement* level = nullptr;
        int focus = -1, top = 0, last = 0;          // top: the first line that is seen, which can be the last one at most
        float dragged = 0;                          // by less than a line
    };
    std::array<View, 2> views;
    bool held = false;

    void lay(ScreenGestures& part, View& view, Box area, std::vector<Spot>& to);
};
