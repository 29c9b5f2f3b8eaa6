/*
 * Mixes speech and sounds in virtual time and writes them as a 16-bit stereo WAV file. Texts wait
 * in a queue for their channel until a tick reads them into the mixer. A tick then renders just as
 * many frames as virtual time has advanced, so it has to queue speech before it renders.
 */
#include "platform/recording.hpp"

#include <cmath>
#include <sndfile.hh>

Recording::Recording(const std::filesystem::path& file, const std::filesystem::path& content, double now)
    : mixer(content), out(std::make_unique<SndfileHandle>(file.string(), SFM_WRITE, SF_FORMAT_WAV | SF_FORMAT_PCM_16, 2, Mixer::rate)),
      frames(std::lround(now * Mixer::rate)) {
    if (!out->rawHandle()) throw std::runtime_error(file.string() + " can't be written");
    // Loud mixes go beyond ±1; without clipping they would wrap around to the other sign as 16-bit
    // numbers.
    out->command(SFC_SET_CLIPPING, nullptr, SF_TRUE);
}
Recording::~Recording() = default;

void Recording::speak(int channel, bool interrupt, const std::string& text, const Manner& how) {
    // An interruption silences both channels, not only the one that speaks next.
    if (interrupt) hush(0), hush(1);
    channels[size_t(channel)].next.push_back({text, how});
}

void Recording::hush(int channel) {
    channels[size_t(channel)].next.clear();
    channels[size_t(channel)].reading.reset();
    mixer.hush(channel);
}

bool Recording::speaking(int channel) {
    auto& [espeak, next, reading] = channels[size_t(channel)];
    // An utterance may be half read, still waiting, or already read but not yet heard.
    return reading || !next.empty() || mixer.speaking(channel);
}

void Recording::read(int channel) {
    constexpr int ahead = 10;               // pieces: more than a tick needs
    auto& [espeak, next, reading] = channels[size_t(channel)];
    // Runs on from one utterance to the next, so several short ones can be queued in one tick.
    while (mixer.speaking(channel) < ahead) {
        if (!reading) {
            if (next.empty()) return;
            mixer.speechVolume(channel, next.front().how.volume);
            reading = espeak.read(next.front().text, next.front().how);
            next.pop_front();
        }
        if (auto piece = reading->next()) mixer.speech(channel, piece->samples, piece->rate);
        else reading.reset();
    }
}

void Recording::tick(double now) {
    for (int channel : {0, 1}) read(channel);
    mixer.tick();
    // Counting from the rounded total rather than rounding the step keeps errors from adding up.
    // Time that stands still or goes back gives no frames. Two floats make one frame.
    std::vector<float> heard(2 * size_t(std::max(0l, std::lround(now * Mixer::rate) - frames)));
    mixer.render(heard);
    out->writef(heard.data(), sf_count_t(heard.size() / 2));
    frames += long(heard.size() / 2);
}
