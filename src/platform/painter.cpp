/*
 * Turns a drawing into a picture: the canvas is cleared, then the tiles are painted in their
 * order, so a later one covers an earlier one where they overlap. Sizes are whole-number fractions
 * of the drawing's line, so text, gaps and marks grow together. A row or caption first has its
 * mark drawn at the right, and its text gets the width that is left. The length of a slider comes
 * from sliderOf both for painting and for whoever asks where it is.
 */
#include "platform/painter.hpp"

#include <algorithm>

namespace {
constexpr Colour background{13, 17, 23}, panel{25, 32, 43}, bright{255, 201, 64}, ink{18, 20, 24}, white{244, 246, 250},
    grey{150, 162, 178}, dark{66, 77, 94}, off{112, 124, 142}, offFocused{122, 88, 16}, green{64, 192, 128}, blue{30, 64, 120};

Box within(Box box, int sides, int ends) { return {box.x + sides, box.y + ends, box.width - 2 * sides, box.height - 2 * ends}; }
// Never 0, or small pictures would lose their gaps: a line of 20 gives 1, one of 48 gives 2.
int gapOf(int line) { return std::max(1, line / 24); }
int markOf(int line) { return line * 3 / 8; }

// What stands at the row's right; gives the room it took.
int mark(const Tile& tile, Box box, int line, Canvas& canvas) {
    // A line of 48 makes a mark 18 tall and a switch 31 long, centred in the height of the box.
    int tall = markOf(line), long_ = tall * 7 / 4, right = box.x + box.width, top = box.y + (box.height - tall) / 2;
    bool focused = tile.focused;
    if (tile.mark == Tile::on || tile.mark == Tile::off) {
        bool on = tile.mark == Tile::on;
        int edge = std::max(2, tall / 8), knob = tall - 2 * edge;
        canvas.box({right - long_, top, long_, tall}, tall / 2, on ? (focused ? ink : green) : focused ? offFocused : off);
        canvas.box({on ? right - edge - knob : right - long_ + edge, top + edge, knob, knob}, knob / 2, on && focused ? bright : white);
        // The extra tall is the blank between mark and text.
        return long_ + tall;
    }
    // A level below 0 means no slider; otherwise it goes from 0 to 10.
    if (tile.level >= 0) {
        int length = sliderOf(tile, line).width, thick = std::max(3, tall / 4), left = right - length, at = length * tile.level / 10;
        canvas.box({left, top + (tall - thick) / 2, length, thick}, thick / 2, focused ? offFocused : off);
        canvas.box({left, top + (tall - thick) / 2, at, thick}, thick / 2, focused ? ink : green);
        // The knob is centred on the level but stays within the bar: with a length of 144 and a
        // knob of 18, level 10 would put it at 135 and is held at 126, level 0 at −9 and is held
        // at 0.
        canvas.box({left + std::clamp(at - tall / 2, 0, length - tall), top, tall, tall}, tall / 2, focused ? ink : white);
        return length + tall;
    }
    std::string value = tile.mark == Tile::opens ? "›" : tile.value;
    if (value.empty()) return 0;
    // A long value gets half the row at most, so that the text keeps some room.
    int type = line * (tile.mark == Tile::opens ? 3 : 2) / 5, room = std::min(canvas.width(value, type) + 1, box.width / 2);
    canvas.write(value, {right - room, box.y, room, box.height}, type, focused ? ink : grey);
    return room + tall;
}

void paint(const Tile& tile, int line, Canvas& canvas) {
    int gap = gapOf(line);
    Colour words = tile.focused ? ink : tile.usable ? white : grey;
    Box box = within(tile.place, tile.look == Tile::cell ? gap : 4 * gap, gap), inside = within(box, line / 3, 0);
    switch (tile.look) {
        case Tile::title: return canvas.write(tile.text, inside, line * 2 / 5, words);
        case Tile::more: return canvas.write(tile.text, inside, line * 2 / 5, bright, true);
        case Tile::heard:
            canvas.box({box.x, box.y + gap, box.width, gap}, 0, dark);
            return canvas.write(tile.text, within(inside, 0, 3 * gap), line * 3 / 4, white);
        case Tile::cell:
            canvas.box(box, line / 8, tile.focused ? bright : panel);
            return canvas.write(tile.text, within(box, gap, 0), std::min(box.height / 2, box.width * 3 / 4), words, true);
        case Tile::control:
            canvas.box(box, line / 6, dark);
            return canvas.write(tile.text, within(box, 3 * gap, gap), line * 2 / 5, white, true);
        case Tile::row:
        case Tile::caption:
            canvas.box(box, line / 6, tile.look == Tile::caption ? blue : tile.focused ? bright : panel);
            // Must come before the text is written, which would otherwise run under the mark.
            inside.width -= mark(tile, inside, line, canvas);
            return canvas.write(tile.text, inside, line / 2, words);
    }
}
}

Box sliderOf(const Tile& tile, int line) {
    // The same right edge as that of inside in paint: four gaps and a third of a line, 8 + 16 = 24
    // at a line of 48. Change both together, or the slider is painted elsewhere than this says.
    int length = 8 * markOf(line), right = tile.place.x + tile.place.width - 4 * gapOf(line) - line / 3;
    return {right - length, tile.place.y, length, tile.place.height};
}

void paint(const Drawing& drawing, Canvas& canvas) {
    canvas.clear(background);
    for (auto& tile : drawing.tiles) paint(tile, drawing.line, canvas);
}
