#include "ui/picture.hpp"

#include "core/captions.hpp"
#include "core/music.hpp"
#include "core/prefs.hpp"
#include "platform/log.hpp"
#include "ui/layout.hpp"
#include "ui/screens.hpp"
#include "ui/typing.hpp"

#include <algorithm>

namespace {
const Text title{"墨川", "Driftmoor"};

// Where one is: the words that led here.
std::string name(const ScreenElement& level) {
    std::string name = level.text ? level.text().str() : "";
    int row = name.empty() && level.from && level.from->rows ? level.from->focusedRow() : -1;
    return row >= 0 ? level.from->rows->say(row).str() : name.empty() ? title.str() : name;
}

// How tall words stand in large type.
int room(const std::string& words, int width) {
    int line = Layout::line(), type = line / 2, halves = 0;
    for (unsigned char c : words) halves += c < 0x80 ? 1 : c >= 0xC0 ? 2 : 0;            // a Chinese character is as wide as two letters
    return (halves * type / 2 / (width - 2 * line) + 2) * type * 5 / 4;
}

Tile tile(const ScreenElement& level, int index) {
    if (level.rows) return {.text = level.rows->say(index).str(), .mark = level.opens ? Tile::opens : Tile::none};
    auto& element = *level.children[index];
    Tile tile{.text = element.text().str(), .usable = element.usable()};
    if (element.on) tile.mark = element.on() ? Tile::on : Tile::off;
    else if (element.value) tile.level = element.value();
    else if (element.entry) tile.value = Typing::instance().shown(*element.entry);
    else if (element.leadsInside()) tile.mark = Tile::opens;
    return tile;
}
}

void Picture::tick() {
    bool on = Layout::isDrawn();
    if (std::exchange(titled, on) != on)
        platform().title((on ? title : title + Text{"：Alt+↑ 显示图像", ": Alt+Up shows the picture"}).str());
    try {
        Drawing now;
        if (auto* screen = screens().Top(); screen && on) now = {tiles(*screen), Layout::line(), prefs().Quality};
        if (now == drawn) return;
        drawn = std::move(now);
        platform().draw(drawn);
    } catch (const std::exception& error) {             // said once: the next tick meets it again
        if (std::exchange(fault, error.what()) != error.what()) LogError(std::string("no picture: ") + error.what());
    }
}

std::vector<Tile> Picture::tiles(GameBase& screen) {
    bool told = prefs().GestureEnable;
    std::vector<Tile> tiles;
    for (auto& [part, index, place, focused] : Layout::instance().spots(screen)) {
        if (!part) {
            std::string back = told ? "" : "‹  ";
            tiles.push_back({.look = Tile::title, .place = place, .text = back + name(screen.part->Level()), .usable = !told});
            continue;
        }
        auto& level = part->Level();
        auto& added = tiles.emplace_back(tile(level, index));
        added.look = level.columns > 1 ? Tile::cell : Tile::row;
        added.place = place;
        added.focused = focused && part == screen.part;
    }
    auto [width, foot] = platform().size();
    if (told || IsPlayStory()) {                        // a story is read by whoever doesn't hear it, too
        auto& heard = Captions::instance().heard;
        int end = foot, top = Layout::line();           // long words take the place of rows, but not of the focused one
        for (auto& tile : tiles)
            if (tile.focused || !told) top = tile.place.y + tile.place.height;
        foot -= std::clamp(room(heard, width), 2 * Layout::line(), std::max(2 * Layout::line(), foot - top));
        std::erase_if(tiles, [&](auto& tile) { return tile.place.y + tile.place.height > foot; });
        tiles.push_back({.look = Tile::heard, .place = {0, foot, width, end - foot}, .text = heard});
    }
    addCaptions(tiles, foot);
    return tiles;
}

// The newest ones take the place of the lowest rows, or of the highest, where the focus would be hidden.
void Picture::addCaptions(std::vector<Tile>& tiles, int foot) {
    auto& all = Captions::instance().shown;
    int line = Layout::line(), count = std::min({3, int(all.size()), (foot - line) / line / 2}), top = foot - count * line;
    if (!count) return;
    auto hidden = [&](const Tile& tile) {
        return tile.look != Tile::heard && tile.place.y < top + count * line && tile.place.y + tile.place.height > top;
    };
    if (std::ranges::any_of(tiles, [&](auto& tile) { return tile.focused && hidden(tile); })) top = line;
    std::erase_if(tiles, hidden);
    for (auto caption = all.end() - count; caption != all.end(); ++caption, top += line)
        tiles.push_back({.look = Tile::caption, .place = {0, top, platform().size().width, line}, .text = caption->text});
}

void ApplyWindow() {
    static constexpr Size sizes[] = {{1280, 720}, {1120, 630}, {960, 540}};
    int chosen = prefs().Resolution;
    if (chosen >= 1 && chosen <= 3) platform().resize(sizes[chosen - 1]);
    platform().fullScreen(prefs().IsFullScreen);
}
