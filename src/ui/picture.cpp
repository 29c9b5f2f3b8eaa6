#include "ui/picture.hpp"

#include "core/prefs.hpp"
#include "platform/log.hpp"
#include "ui/layout.hpp"
#include "ui/screens.hpp"

namespace {
const Text title{"墨川", "Driftmoor"}, hidden{"墨川：Alt+↑ 显示图像", "Driftmoor: Alt+Up shows the picture"};
}

void Picture::tick() {
    bool on = Layout::isDrawn();
    if (std::exchange(titled, on) != on) platform().title((on ? title : hidden).str());
    keepSize();
    try {
        Drawing now;
        if (auto* screen = screens().Top(); screen && on) {
            now = {{}, Layout::line(), prefs().Quality};
            for (auto& spot : Layout::instance().spots(*screen)) now.tiles.push_back(std::move(spot.tile));
        }
        if (now == drawn) return;
        drawn = std::move(now);
        platform().draw(drawn);
    } catch (const std::exception& error) {             // said once: the next tick meets it again
        if (std::exchange(fault, error.what()) != error.what()) LogError(std::string("no picture: ") + error.what());
    }
}

// Written once it has stayed the same for a second: whoever pulls at a window passes many sizes.
void Picture::keepSize() {
    Size now = platform().size();
    if (prefs().IsFullScreen) return;
    if (now != std::exchange(size, now)) settled = gameTime() + 1;
    if (!settled || gameTime() < settled) return;
    settled = 0;
    prefs().WindowWidth = now.width;
    prefs().WindowHeight = now.height;
}

void ApplyWindow() {
    if (prefs().WindowWidth > 0 && prefs().WindowHeight > 0) platform().resize({prefs().WindowWidth, prefs().WindowHeight});
    else ApplyResolution();
    platform().fullScreen(prefs().IsFullScreen);
}

void ApplyResolution() {
    static constexpr Size sizes[] = {{1280, 720}, {1120, 630}, {960, 540}};
    int chosen = prefs().Resolution;
    if (chosen >= 1 && chosen <= 3) platform().resize(sizes[chosen - 1]);
}
