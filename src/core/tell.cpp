#include "core/tell.hpp"

#include "core/conductor.hpp"
#include "core/prefs.hpp"

void Tell(const std::string& recording, const Text& words) { Msg(words, {.recording = recording}); }

bool IsHeard(const Playing& recording) {
    auto& how = recording.how();
    bool isNear = !how.at || distance(*how.at, Audio::instance().listener) < how.reach;
    bool isHeard = recording.length() > 0 && isNear && !prefs().MuteAllSound && (how.voice ? prefs().VoiceVolume : prefs().SoundVolume) > 0;
    if (!isHeard) recording.cut();
    return isHeard;
}
