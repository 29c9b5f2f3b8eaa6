#include "core/audio.hpp"

#include "core/prefs.hpp"

Until PlayAudio(const std::string& name, const Sound& how) {
    static int last = 0;
    return wait(platform().play(++last, name, how));
}

void ApplyVolumes() {
    auto& p = prefs();
    float all = p.MuteAllSound ? 0 : 1;                 // speech is no sound: it stays
    platform().volume(all * p.SoundVolume, all * p.VoiceVolume, all * p.MusicVolume);
}
