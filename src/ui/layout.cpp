#include "ui/layout.hpp"

#include "core/prefs.hpp"
#include "ui/screens.hpp"

#include <algorithm>

bool Layout::isDrawn() { return prefs().GraphicsEnable || !prefs().GestureEnable; }

int Layout::line() {
    int height = platform().size().height;
    return prefs().IsFarCamera ? std::max(24, height / 14) : std::max(34, height / 10);
}

std::vector<Spot> Layout::spots(GameBase& screen) {
    auto [width, height] = platform().size();
    int head = isDrawn() ? line() : 0, foot = isDrawn() && prefs().GestureEnable ? 2 * line() : 0;
    std::vector<Spot> spots;
    if (head) spots.push_back({nullptr, 0, {0, 0, width, head}});
    if (screen.hasUpper) {                              // each where its gestures count
        lay(screen.upper, views[1], {0, head, width, height / 2 - head - line() / 8}, spots);
        head = height / 2;
    }
    lay(screen.focus, views[0], {0, head, width, height - head - foot}, spots);
    return spots;
}

void Layout::lay(ScreenGestures& part, View& view, Box area, std::vector<Spot>& to) {
    auto& level = part.Level();
    int size = level.size(), found = level.rows ? level.find(size) : level.current, focus = found < 0 ? level.current : found;
    std::vector<int> met;
    for (int i = 0; i < size; ++i)
        if (level.touches(i)) met.push_back(i);
    int count = int(met.size()), columns = level.columns, lines = (count + columns - 1) / columns;
    if (!count) return;

    bool board = columns > 1;                           // all of it is seen, if it can be; what is only touched can be lower too
    int least = board ? line() / 2 : isDrawn() ? line() : line() * 2 / 3, most = std::max(1, (area.height + line() / 4) / least);
    int seen = board || !isDrawn() ? std::min(most, lines) : most, height = area.height / seen;
    int width = board && isDrawn() ? std::min(area.width / columns - 1, height * 3 / 2) : area.width / columns;

    if (view.level != &level || (view.focus != focus && !held)) {
        auto at = std::ranges::find(met, focus);
        view = {&level, focus, at == met.end() ? 0 : int(at - met.begin()) / columns - seen / 2};
    }
    view.last = std::max(0, lines - seen);
    view.top = std::clamp(view.top, 0, view.last);

    int left = area.x + (area.width - width * columns) / 2;
    for (int i = view.top * columns; i < std::min(count, (view.top + seen) * columns); ++i) {
        Box place{left + i % columns * width, area.y + (i / columns - view.top) * height, width, height};
        to.push_back({&part, met[i], place, met[i] == focus});
    }
}

std::optional<Spot> Layout::Under(float x, float y) {
    auto* screen = screens().Top();
    if (!screen) return {};
    auto [width, height] = platform().size();
    int column = int(x * float(width) / 1280), row = int((720 - y) * float(height) / 720);
    for (auto& spot : spots(*screen)) {
        auto& box = spot.place;
        if (column >= box.x && column < box.x + box.width && row >= box.y && row < box.y + box.height) return spot;
    }
    return {};
}

void Layout::hold(bool touched) {
    if (auto* screen = screens().Top(); screen && touched && !held) spots(*screen);        // as they are now
    held = touched;
}

void Layout::touch(const Spot& spot) {
    for (auto& view : views)
        if (view.level == &spot.part->Level()) view.focus = spot.index;
}

bool Layout::Scroll(float x, float y, float by) {
    auto spot = Under(x, y);
    bool moved = false;
    if (!spot || !spot->part) return moved;
    for (auto& view : views) {
        if (view.level != &spot->part->Level()) continue;
        view.dragged += by * float(platform().size().height) / 720;
        int lines = int(view.dragged) / spot->place.height;
        view.dragged -= float(lines * spot->place.height);
        int before = std::exchange(view.top, std::clamp(view.top + lines, 0, view.last));
        moved = view.top != before;
    }
    return moved;
}
