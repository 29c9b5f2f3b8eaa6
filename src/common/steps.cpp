#include "common/steps.hpp"

#include "core/audio.hpp"
#include "core/music.hpp"
#include "core/prefs.hpp"
#include "ui/screens.hpp"

void FootSound::step(GroundType ground, std::optional<Place> at) {
    constexpr int crowd = 20;               // where so much sounds already, others walk silently
    auto* listener = screens().Listener();
    if (prefs().GestureEnable && listener && listener->asks) return;
    if (at && (IsPlayStory() || GetAudioCount() > crowd)) return;
    next = next % 4 + 1;
    PlayAudio("Sound/Pace/" + sounds[size_t(ground)] + std::to_string(next), {.at = at});
}
