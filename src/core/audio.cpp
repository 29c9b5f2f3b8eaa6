#include "core/audio.hpp"

#include "core/conductor.hpp"
#include "core/prefs.hpp"
#include "core/quieter.hpp"
#include "core/text.hpp"

#include <algorithm>
#include <cmath>
#include <limits>
#include <set>

Playing::Playing(const std::string& name, const Sound& how) : heard(std::make_shared<Heard>(++Audio::instance().started, how)) {
    heard->how.english = Text::english && name.starts_with("Voice/");
    heard->length = platform().play(heard->sound, name, heard->how);
    heard->end = how.loops ? std::numeric_limits<double>::infinity() : gameTime() + (heard->length > 0 ? how.delay : 0) + heard->length;
}

void Playing::await_suspend(Routine::Handle handle) const {
    Until{[sound = *this] { return sound.over() ? Ready::yes : Ready::no; }}.await_suspend(handle);
}

void Playing::move(Place to) const {
    heard->how.at = to;
    platform().change(heard->sound, heard->how);
}

void Playing::tune(float pitch, float level) const {
    heard->how.pitch = pitch;
    heard->how.level = level;
    platform().change(heard->sound, heard->how);
}

void Playing::cut() const {
    if (over()) return;
    heard->wasCut = true;
    heard->end = gameTime();
    platform().stop(heard->sound);
}

namespace {
std::vector<Playing>& playing() {
    auto& all = Audio::instance().playing;
    std::erase_if(all, [](auto& sound) { return sound.over(); });
    return all;
}
void stop(auto which) {
    for (auto& sound : playing())
        if (which(sound.how())) sound.cut();
}
}

Playing PlayAudio(const std::string& name, const Sound& how) { return playing().emplace_back(name, how); }

Playing PlayAudioInTurn(const std::vector<std::string>& names, Sound how, float rate) {
    std::optional<Playing> last;
    for (auto& name : names) {
        last = PlayAudio(name, how);
        how.delay += last->length() / rate;
    }
    return last.value();
}

void StopAudio(int id) {
    stop([=](auto& how) { return how.id == id; });
}
void StopAllAudio() {
    stop([](auto& how) { return !how.loops; });
}
int GetAudioCount() { return int(playing().size()); }

void SetAudioListener(Place at, float heading) {
    Audio::instance().listener = at;
    platform().listen(at, heading);
}

int TenthsOf(const Pref<float>& volume) { return int(std::lrint(std::clamp(volume.get(), 0.0f, 1.0f) * 10)); }

void SetVolume(Pref<float>& volume, int tenths) {
    volume = float(std::clamp(tenths, 0, 10)) / 10;
    ApplyVolumes();
}

void PlayVolumeSample(const Pref<float>& volume) {
    if (&volume == &prefs().SoundVolume) PlayAudio("Sound/System/click");
    if (&volume == &prefs().VoiceVolume) conductor().say({.text = "", .kind = Saying::hint, .recording = "Voice/Game/huanyingnin", .isBound = true});
}

namespace {
std::multiset<float> quieter;                           // levels, of which the lowest holds
}

void ApplyVolumes() {
    auto& p = prefs();
    float all = p.MuteAllSound ? 0 : 1;                 // speech is no sound: it stays
    float others = quieter.empty() ? all : all * *quieter.begin();
    platform().volume({others * p.SoundVolume, others * p.VoiceVolume, all * p.VoiceMsgVolume, others * p.MusicVolume});
}

Quieter::Quieter(float level) : level(level) {
    quieter.insert(level);
    ApplyVolumes();
}
Quieter::~Quieter() {
    quieter.erase(quieter.find(level));
    ApplyVolumes();
}

void ApplyAudioMode() {
    int mode = prefs().AudioMode;
    platform().speakers(mode >= 1 && mode <= 4 ? Speakers(mode) : Speakers::stereo);
}
