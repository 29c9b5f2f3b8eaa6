#include "ui/layout.hpp"

#include "core/music.hpp"
#include "core/prefs.hpp"
#include "core/spoken.hpp"
#include "ui/lines.hpp"
#include "ui/screens.hpp"
#include "ui/typing.hpp"

#include <algorithm>

namespace {
const Text title{"墨川", "Driftmoor"};

// How much the upper part gets: what the lower one leaves, but some of it is always seen. Where both are whole in smaller rows, they share.
int upperOf(int upper, int lower, int room) {
    if (upper + lower > room && (upper + lower) * 2 / 3 <= room) return room * upper / (upper + lower);
    return std::min(upper, std::max(room * 3 / 10, room - lower));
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
    std::vector<Spot> spots;
    isDrawn() ? draw(screen, {0, 0, width, height}, spots) : feel(screen, {0, 0, width, height}, spots);
    return spots;
}

void Layout::draw(GameBase& screen, Box room, std::vector<Spot>& to) {
    frame(screen, room, to);
    bool isBoard = screen.focus.Level().columns > 1;
    Box messages = isBoard ? cut(room, line(), true) : room;           // a board is seen whole
    int rows = screen.hasUpper ? Lines(screen.upper.Level(), room).wanted() : 0, gap = line() / 8;
    if (rows) {
        Box upper = cut(room, upperOf(rows, Lines(screen.focus.Level(), room).wanted(), room.height - gap));
        cut(room, gap);
        lay(screen.upper, screen.part == &screen.upper, views[1], upper, to);
    }
    lay(screen.focus, screen.part == &screen.focus || !rows, views[0], room, to);
    addMessages(screen, messages, isBoard, to);
}

// Each part where its gestures count, and the controls in the lower corners.
void Layout::feel(GameBase& screen, Box room, std::vector<Spot>& to) {
    Box corner{0, room.height * 3 / 5, room.width * 3 / 10, room.height * 2 / 5};
    if (screen.hasUpper) lay(screen.upper, false, views[1], cut(room, room.height / 2), to);
    lay(screen.focus, false, views[0], room, to);
    for (auto& control : screen.controls) {
        to.push_back({.tile = {.look = Tile::control, .place = corner}, .control = &control});
        corner.x = room.width - corner.width;
    }
}

// What stands around the rows: where one is, what is said or written, and the controls: below them, or beside the head where fingers
// walk without.
void Layout::frame(GameBase& screen, Box& room, std::vector<Spot>& to) {
    bool told = prefs().GestureEnable;
    Box top = cut(room, line());
    if (!screen.controls.empty()) {
        Box strip = told && !prefs().IsTouchTts ? Box{room.width * 2 / 5, 0, room.width * 3 / 5, top.height} : cut(room, 2 * line(), true);
        if (!strip.y) top.width = strip.x;
        strip.width /= int(screen.controls.size());
        for (auto& control : screen.controls) {
            to.push_back({.tile = {.look = Tile::control, .place = strip, .text = control.name.str()}, .control = &control});
            strip.x += strip.width;
        }
    }
    to.push_back({.tile = {.look = Tile::title, .place = top, .text = "‹  " + head(screen)}});
    auto& typing = Typing::instance();
    if (!told && !typing && !IsPlayStory()) return;     // a story is read by whoever doesn't hear it, too
    std::string draft = typing.draft(), words = draft.empty() ? Captions::instance().heard : draft;
    int least = 2 * line(), most = std::max(least, room.height - line() * (told ? 2 : 1));
    int rows = Lines(screen.focus.Level(), room).wanted() + (screen.hasUpper ? Lines(screen.upper.Level(), room).wanted() : 0);
    int needed = tall(words, line() / 2, room.width - line()), large = tall(words, line() * 3 / 4, room.width - line());
    if (!held) foot = std::clamp(std::max(needed, std::min(large, room.height - rows - line() / 2)) + line() / 2, least, most);
    to.push_back({.tile = {.look = Tile::heard, .place = cut(room, foot, true), .text = words}});
}

void Layout::lay(ScreenGestures& part, bool isWalked, View& view, Box area, std::vector<Spot>& to) {
    auto& level = part.Level();
    Lines lines(level, area);
    if (!lines.count() || area.height <= 0) return;
    Box signs;
    if (isDrawn() && level.columns == 1 && area.height > 2 * line() && lines.first(lines.count() - 1)) {            // it goes on
        signs = cut(area, line() / 2, true);
        lines = Lines(level, area);
    }

    int found = level.rows ? level.find(level.size()) : level.current, focus = found < 0 ? level.current : found;
    follow(view, lines, focus);
    for (auto& [index, place] : lines.cells(view.top)) {
        bool isCurrent = index == focus;
        auto& added = to.emplace_back(Spot{.tile = tileOf(level, index), .part = &part, .index = index, .isCurrent = isCurrent}).tile;
        added.look = level.columns > 1 ? Tile::cell : Tile::row;
        added.place = place;
        added.focused = isWalked && isCurrent;
        if (added.focused) added.text = WithoutColours(added.text);             // its ground has one of its own
    }
    if (signs.height) addSigns(view, lines, signs, to);
}

// The focus stands in the middle. What has been scrolled stays, until it moves or the room changes.
void Layout::follow(View& view, const Lines& lines, int focus) const {
    bool hasMoved = view.focus != focus || view.height != lines.area.height;
    if (view.level != lines.level || (hasMoved && !held)) {
        int at = lines.lineOf(focus);
        view = {lines.level, focus, lines.area.height, lines.first(at, lines.area.height / 2 + lines.height(at))};
    }
    view.last = lines.first(lines.count() - 1);
    view.top = std::clamp(view.top, 0, view.last);
    view.seen = lines.seen(view.top);
}

// How much a list has above and below what is seen. Who presses that sees it.
void Layout::addSigns(const View& view, const Lines& lines, Box strip, std::vector<Spot>& to) {
    static const Text up{"↑ 还有{0}项", "↑ {0} more"}, down{"↓ 还有{0}项", "↓ {0} more"};
    int below = lines.count() - view.top - view.seen;
    if (view.top && below) strip.width /= 2;
    for (auto [count, by, words] : {std::tuple{view.top, -1, &up}, {below, +1, &down}}) {
        if (!count) continue;
        to.push_back({.tile = {.look = Tile::more, .place = strip, .text = (*words)(count).str()}, .index = by, .turns = view.level});
        strip.x += strip.width;
    }
}

// The newest ones stand on the lowest rows; or higher, where they would hide a marked one, or one that they talk about.
void Layout::addMessages(GameBase& screen, Box room, bool isBoard, std::vector<Spot>& to) {
    std::vector<Spot> messages;
    int most = isBoard ? room.height : (room.height - line()) / 2, sum = 0;
    auto all = unread(screen, to);
    for (auto text = all.rbegin(); text != all.rend() && messages.size() < 3; ++text) {
        int height = std::clamp(tall(text->text, line() / 2, room.width - line()) + line() / 4, line(), std::max(line(), most));
        if (!messages.empty() && sum + height > most) break;
        messages.push_back({.tile = {.look = Tile::caption, .place = {room.x, 0, room.width, height}, .text = text->text}});
        sum += height;
    }
    if (messages.empty()) return;

    Box strip = cut(room, sum, true);
    auto isUnder = [&](const Spot& spot) {
        return (spot.part || spot.turns) && spot.tile.place.y < strip.y + strip.height && spot.tile.place.y + spot.tile.place.height > strip.y;
    };
    auto isNamed = [&](const Spot& spot) {
        return spot.part && !spot.tile.text.empty() && std::ranges::any_of(messages, [&](auto& message) { return message.tile.text.find(spot.tile.text) != std::string::npos; });
    };
    auto hides = [&](bool any) {
        return std::ranges::any_of(to, [&](auto& spot) { return isUnder(spot) && (spot.tile.focused || (any && (spot.isCurrent || isNamed(spot)))); });
    };
    for (bool any : {true, false}) {
        for (strip.y = room.y + room.height; strip.y > room.y && hides(any);) strip.y = std::max(room.y, strip.y - line() / 4);
        if (!hides(any)) break;
    }
    std::erase_if(to, isUnder);
    for (auto message = messages.rbegin(); message != messages.rend(); ++message) {
        message->tile.place.y = std::exchange(strip.y, strip.y + message->tile.place.height);
        to.push_back(*message);
    }
}

// What doesn't stand there already. Who isn't told reads what was said last, too.
std::vector<Captions::Caption> Layout::unread(GameBase& screen, const std::vector<Spot>& seen) {
    auto& heard = Captions::instance().heard;
    if (answer.words != heard || answer.screen != &screen)
        answer = {heard, answer.screen == &screen ? gameTime() + 2 + 0.1 * length(heard) : 0, &screen};
    auto isHeard = [&](const std::string& words) { return !words.empty() && heard.starts_with(words); };
    bool isWritten = length(heard) == 1 || Typing::instance().draft().find(heard) != std::string::npos;
    bool isSeen = isHeard(screen.focus.Words().str()) || std::ranges::any_of(seen, isHeard, [](auto& spot) { return spot.tile.text; });

    auto all = Captions::instance().shown;
    std::erase_if(all, [&](auto& caption) { return std::ranges::any_of(seen, [&](auto& spot) { return spot.tile.text.starts_with(caption.text); }); });
    if (!prefs().GestureEnable && !isSeen && !(Typing::instance() && isWritten) && gameTime() < answer.until) {
        all.push_back({heard, answer.until});
        std::ranges::sort(all, {}, &Captions::Caption::until);
    }
    return all;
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

void Layout::turn(const Spot& sign) {
    for (auto& view : views)
        if (view.level == sign.turns) view.top = std::clamp(view.top + sign.index * view.seen, 0, view.last);
}

void Layout::dismiss(const Spot& message) {
    std::erase_if(Captions::instance().shown, [&](auto& caption) { return caption.text == message.tile.text; });
    if (answer.words == message.tile.text) answer.until = 0;
}

bool Layout::Scroll(const Spot& spot, float by) {
    bool moved = false;
    auto* level = spot.part ? &spot.part->Level() : spot.turns;
    int height = spot.turns ? line() : spot.tile.place.height;
    for (auto& view : views) {
        if (!level || view.level != level) continue;
        view.dragged += by * float(platform().size().height) / 720;
        int lines = int(view.dragged) / height;
        view.dragged -= float(lines * height);
        int before = std::exchange(view.top, std::clamp(view.top + lines, 0, view.last));
        moved = view.top != before;
    }
    return moved;
}
