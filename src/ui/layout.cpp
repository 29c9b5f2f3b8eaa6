#include "ui/layout.hpp"

#include "core/captions.hpp"
#include "core/music.hpp"
#include "core/prefs.hpp"
#include "core/spoken.hpp"
#include "ui/screens.hpp"
#include "ui/typing.hpp"

#include <algorithm>

namespace {
const Text title{"墨川", "Driftmoor"};

// How tall words stand in this type. A Chinese character is as wide as two letters.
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
    auto& element = *level.children[index];
    Tile tile{.text = (element.seen ? element.seen : element.text)().str(), .usable = element.usable()};
    if (element.on) tile.mark = element.on() ? Tile::on : Tile::off;
    else if (element.value) tile.level = element.value();
    else if (element.entry) tile.value = Typing::instance().shown(*element.entry);
    else if (element.leadsInside()) tile.mark = Tile::opens;
    return tile;
}

std::vector<int> met(ScreenElement& level) {            // its children or rows that are there
    std::vector<int> all;
    for (int i = 0, size = level.size(); i < size; ++i)
        if (level.touches(i)) all.push_back(i);
    return all;
}

// How tall a row wants to stand. Whoever is told reads long words below; else they are whole where they are.
int wanted(const ScreenElement& level, int index, int width) {
    int line = Layout::line();
    if (prefs().GestureEnable || level.columns > 1) return line;
    return std::max(line, tall(tileOf(level, index).text, line / 2, width - 2 * line) + line / 4);
}
int wanted(ScreenElement& level, Box room) {            // all of them, as far as there is room
    int sum = 0;
    auto all = met(level);
    for (size_t i = 0; i < all.size() && sum < room.height; i += size_t(level.columns)) sum += wanted(level, all[i], room.width);
    return sum;
}

Box cut(Box& from, int height, bool atFoot = false) {    // takes a strip off
    height = std::min(height, from.height);
    Box strip{from.x, atFoot ? from.y + from.height - height : from.y, from.width, height};
    if (!atFoot) from.y += height;
    from.height -= height;
    return strip;
}
}

bool Layout::isDrawn() { return prefs().GraphicsEnable || !prefs().GestureEnable; }

int Layout::line() {
    int height = platform().size().height;
    return prefs().IsFarCamera ? std::max(24, height / 14) : std::max(34, height / 10);
}

float Layout::wide() {
    auto [width, height] = platform().size();
    return 720 * float(width) / float(height);
}

std::string Layout::head(GameBase& screen) {
    auto& level = screen.focus.Level();
    std::string name = level.text ? level.text().str() : "";
    int row = name.empty() && level.from && level.from->rows ? level.from->focusedRow() : -1;
    if (name.empty()) name = row >= 0 ? level.from->rows->say(row).str() : !screen.headline.empty() ? screen.headline.str() : title.str();
    return name.substr(0, std::min(name.find("，"), name.find(", ")));           // a row tells more than its name
}

std::vector<Spot> Layout::spots(GameBase& screen) {
    auto [width, height] = platform().size();
    Box room{0, 0, width, height};
    std::vector<Spot> spots;
    bool drawn = isDrawn(), isBoard = screen.focus.Level().columns > 1;
    if (drawn) frame(screen, room, spots);
    Box messages = room, upper = room;
    if (drawn && isBoard) messages = cut(room, line(), true);          // a board is seen whole
    int rows = screen.hasUpper ? wanted(screen.upper.Level(), room) : 0;
    if (drawn && rows) {                                // it leaves what the lower part needs, but for a third
        int gap = line() / 8, others = wanted(screen.focus.Level(), room), third = (room.height / 3 + line() - 1) / line() * line() + gap;
        upper = cut(room, std::min(rows + gap, std::max(third, room.height - others)));
    } else if (!drawn && screen.hasUpper) upper = cut(room, height / 2);        // each where its gestures count
    bool isLower = screen.part == &screen.focus || !rows;
    if (rows) lay(screen.upper, !isLower, views[1], {upper.x, upper.y, width, upper.height - line() / 8 * drawn}, spots);
    lay(screen.focus, isLower, views[0], room, spots);
    if (drawn) addMessages(screen, messages, isBoard, spots);
    else                                                // in the lower corners
        for (auto& control : screen.controls) {
            int share = width * 3 / 10, x = &control == &screen.controls.front() ? 0 : width - share;
            spots.push_back({.tile = {.look = Tile::control, .place = {x, height * 3 / 5, share, height * 2 / 5}}, .control = &control});
        }
    return spots;
}

// What stands around the rows: where one is, what is said, and below them the controls.
void Layout::frame(GameBase& screen, Box& room, std::vector<Spot>& to) {
    bool told = prefs().GestureEnable;
    to.push_back({.tile = {.look = Tile::title, .place = cut(room, line()), .text = "‹  " + head(screen)}});
    if (!screen.controls.empty() && (!told || prefs().IsTouchTts)) {
        Box strip = cut(room, 2 * line(), true);
        strip.width /= int(screen.controls.size());
        for (auto& control : screen.controls) {
            to.push_back({.tile = {.look = Tile::control, .place = strip, .text = control.name.str()}, .control = &control});
            strip.x += strip.width;
        }
    }
    if (!told && !IsPlayStory()) return;                // a story is read by whoever doesn't hear it, too
    auto& heard = Captions::instance().heard;
    int least = 2 * line(), most = std::max(least, room.height - line() * (told ? 2 : 1));
    int rows = wanted(screen.focus.Level(), room) + (screen.hasUpper ? wanted(screen.upper.Level(), room) : 0);
    int needed = tall(heard, line() / 2, room.width - line()), large = tall(heard, line() * 3 / 4, room.width - line());
    if (!held) foot = std::clamp(std::max(needed, std::min(large, room.height - rows - line() / 2)) + line() / 2, least, most);
    to.push_back({.tile = {.look = Tile::heard, .place = cut(room, foot, true), .text = heard}});
}

// In lines, the focus in their middle.
void Layout::lay(ScreenGestures& part, bool isWalked, View& view, Box area, std::vector<Spot>& to) {
    auto& level = part.Level();
    auto met = ::met(level);
    int found = level.rows ? level.find(level.size()) : level.current, focus = found < 0 ? level.current : found;
    int count = int(met.size()), columns = level.columns, lines = (count + columns - 1) / columns;
    if (!count || area.height <= 0) return;

    bool drawn = isDrawn(), isBoard = columns > 1;      // all of a board is seen, if it can be; what is only touched can be lower too
    int least = isBoard ? line() / 2 : drawn ? line() : line() * 2 / 3, most = std::max(1, (area.height + line() / 4) / least);
    int even = area.height / (isBoard || !drawn ? std::min(most, lines) : most);
    int width = isBoard && drawn ? std::min(area.width / columns, even * 3 / 2) : area.width / columns;
    auto height = [&](int line) {
        if (!drawn || isBoard || prefs().GestureEnable) return even;
        int words = wanted(level, met[line], width);
        return words <= Layout::line() ? even : std::min(words, std::max(even, area.height * 4 / 5));
    };
    auto first = [&](int last, int room) {              // that is seen, when so much stands above the end of this one
        for (room -= height(last); last > 0 && room >= height(last - 1); room -= height(last)) --last;
        return last;
    };

    if (view.level != &level || (view.focus != focus && !held)) {
        int at = std::max(0, int(std::ranges::find(met, focus) - met.begin()) % count / columns);
        view = {&level, focus, first(at, area.height / 2 + height(at))};
    }
    view.last = first(lines - 1, area.height);
    view.top = std::clamp(view.top, 0, view.last);

    int left = area.x + (area.width - width * columns) / 2, y = area.y, end = area.y + area.height;
    for (int line = view.top; line < lines && y + even <= end; ++line) {
        int high = std::min(height(line), end - y);      // the last one takes what is left
        for (int i = line * columns; i < std::min(count, (line + 1) * columns); ++i) {
            auto& added = to.emplace_back(Spot{.tile = tileOf(level, met[i]), .part = &part, .index = met[i]}).tile;
            added.look = isBoard ? Tile::cell : Tile::row;
            added.place = {left + i % columns * width, y, width, high};
            added.focused = isWalked && met[i] == focus;
            if (added.focused) added.text = WithoutColours(added.text);         // its ground has one of its own
        }
        y += high;
    }
}

// The newest ones take the place of the lowest rows, or of the highest, where the marked one would be hidden.
void Layout::addMessages(GameBase& screen, Box room, bool isBoard, std::vector<Spot>& to) {
    auto& heard = Captions::instance().heard;
    if (answer.words != heard || answer.screen != &screen)
        answer = {heard, answer.screen == &screen ? gameTime() + 2 + 0.1 * length(heard) : 0, &screen};
    auto isHeard = [&](const std::string& words) { return !words.empty() && heard.starts_with(words); };
    bool isSeen = isHeard(screen.focus.Words().str()) || std::ranges::any_of(to, isHeard, [](auto& spot) { return spot.tile.text; });
    auto all = Captions::instance().shown;
    if (!prefs().GestureEnable && !isSeen && gameTime() < answer.until) {
        all.push_back({heard, answer.until});
        std::ranges::sort(all, {}, &Captions::Caption::until);
    }

    int most = isBoard ? room.height : (room.height - line()) / 2, sum = 0;
    std::vector<Spot> messages;
    for (auto text = all.rbegin(); text != all.rend() && messages.size() < 3; ++text) {
        int height = std::clamp(tall(text->text, line() / 2, room.width - line()) + line() / 4, line(), std::max(line(), most));
        if (!messages.empty() && sum + height > most) break;
        messages.push_back({.tile = {.look = Tile::caption, .place = {room.x, 0, room.width, height}, .text = text->text}});
        sum += height;
    }
    if (messages.empty()) return;
    Box strip = cut(room, sum, true);
    auto hidden = [&](const Spot& spot) {
        return spot.part && spot.tile.place.y < strip.y + strip.height && spot.tile.place.y + spot.tile.place.height > strip.y;
    };
    if (std::ranges::any_of(to, [&](auto& spot) { return spot.tile.focused && hidden(spot); })) strip.y = room.y;
    std::erase_if(to, hidden);
    for (auto message = messages.rbegin(); message != messages.rend(); ++message) {
        message->tile.place.y = std::exchange(strip.y, strip.y + message->tile.place.height);
        to.push_back(*message);
    }
}

std::optional<Spot> Layout::Under(float x, float y) {
    auto* screen = screens().Top();
    if (!screen) return {};
    float scale = float(platform().size().height) / 720;
    int column = int(x * scale), row = int((720 - y) * scale);
    auto all = spots(*screen);
    auto found = std::find_if(all.rbegin(), all.rend(), [&](auto& spot) {
        auto& box = spot.tile.place;
        return column >= box.x && column < box.x + box.width && row >= box.y && row < box.y + box.height;
    });
    return found == all.rend() ? std::nullopt : std::optional(*found);
}

void Layout::hold(bool touched) {
    if (auto* screen = screens().Top(); screen && touched && !held) spots(*screen);        // as they are now
    held = touched;
}

void Layout::touch(const Spot& spot) {
    for (auto& view : views)
        if (view.level == &spot.part->Level()) view.focus = spot.index;
}

void Layout::dismiss(const Spot& message) {
    std::erase_if(Captions::instance().shown, [&](auto& caption) { return caption.text == message.tile.text; });
    if (answer.words == message.tile.text) answer.until = 0;
}

bool Layout::Scroll(const Spot& spot, float by) {
    bool moved = false;
    for (auto& view : views) {
        if (!spot.part || view.level != &spot.part->Level()) continue;
        view.dragged += by * float(platform().size().height) / 720;
        int lines = int(view.dragged) / spot.tile.place.height;
        view.dragged -= float(lines * spot.tile.place.height);
        int before = std::exchange(view.top, std::clamp(view.top + lines, 0, view.last));
        moved = view.top != before;
    }
    return moved;
}
