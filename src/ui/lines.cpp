#include "ui/lines.hpp"

#include "core/prefs.hpp"
#include "core/spoken.hpp"
#include "ui/layout.hpp"
#include "ui/typing.hpp"

#include <algorithm>

namespace {
// How tall a row wants to stand. Whoever is told reads long words below; else they are whole where they are.
int wantedBy(const ScreenElement& level, int index, int width) {
    int line = Layout::line();
    if (prefs().GestureEnable || level.columns > 1) return line;
    return std::max(line, tall(tileOf(level, index).text, line / 2, width - 2 * line) + line / 4);
}
}

Lines::Lines(ScreenElement& level, Box area) : level(&level), area(area), columns(level.columns), width(area.width / columns) {
    for (int i = 0, size = level.size(); i < size; ++i)
        if (level.touches(i)) met.push_back(i);
    bool isDrawn = Layout::isDrawn();
    even = isDrawn && columns == 1 ? evenRows() : evenCells();
    if (isDrawn && columns > 1) width = std::min(width, even * 3 / 2);
}

// Rows that are read are large, or smaller if all of them are seen then.
int Lines::evenRows() const {
    int line = Layout::line(), large = std::max(1, (area.height + line / 2) / line), most = area.height / (line * 2 / 3);
    return area.height / (count() <= most ? std::max(count(), large) : large);
}

// All of a board is there, if it can be, and of what is only touched.
int Lines::evenCells() const {
    int line = Layout::line(), least = columns > 1 ? line / 2 : line * 2 / 3;
    return area.height / std::clamp(count(), 1, std::max(1, (area.height + line / 4) / least));
}

int Lines::wanted() const {
    int sum = 0;
    for (int line = 0; line < count() && sum < 2 * area.height; ++line) sum += wantedBy(*level, met[size_t(line * columns)], width);
    return sum;
}

int Lines::lineOf(int index) const {
    auto found = std::ranges::find(met, index);
    return found == met.end() ? 0 : int(found - met.begin()) / columns;
}

int Lines::height(int line) const {
    int wants = wantedBy(*level, met[size_t(line * columns)], width);
    return wants <= Layout::line() ? even : std::min(wants, std::max(even, area.height * 4 / 5));
}

int Lines::first(int last, int room) const {
    for (room -= height(last); last > 0 && room >= height(last - 1); room -= height(last)) --last;
    return last;
}

int Lines::seen(int top) const {
    int line = top;
    for (int room = area.height; line < count() && room >= even; ++line) room -= height(line);
    return line - top;
}

std::vector<std::pair<int, Box>> Lines::cells(int top) const {
    std::vector<std::pair<int, Box>> cells;
    int left = area.x + (area.width - width * columns) / 2, y = area.y, end = area.y + area.height;
    for (int line = top, after = top + seen(top); line < after; ++line) {
        int tall = std::min(height(line), end - y);     // the last one takes what is left
        for (int i = line * columns; i < std::min(int(met.size()), (line + 1) * columns); ++i)
            cells.push_back({met[size_t(i)], {left + i % columns * width, y, width, tall}});
        y += tall;
    }
    return cells;
}

// A Chinese character is as wide as two letters.
int tall(const std::string& words, int type, int width) {
    int lines = 0;
    for (auto& paragraph : split(WithoutColours(words), "\n")) {
        int halves = 0;
        for (unsigned char c : paragraph) halves += c < 0x80 ? 1 : c >= 0xC0 ? 2 : 0;
        lines += 1 + halves * type / 2 / std::max(type, width * 9 / 10);          // a line ends where a word does
    }
    return lines * type * 5 / 4;
}

Tile tileOf(const ScreenElement& level, int index) {
    if (level.rows) return {.text = level.rows->say(index).str(), .mark = level.opens ? Tile::opens : Tile::none};
    auto& element = *level.children[size_t(index)];
    Tile tile{.text = (element.seen ? element.seen : element.text)().str(), .usable = element.usable()};
    if (element.on) tile.mark = element.on() ? Tile::on : Tile::off;
    else if (element.value) tile.level = element.value();
    else if (element.entry) tile.value = Typing::instance().shown(*element.entry);
    else if (element.leadsInside()) tile.mark = Tile::opens;
    return tile;
}
