#include "platform/recording.hpp"

#include "platform/voice.hpp"

#include <cmath>
#include <sndfile.hh>

Recording::Recording(const std::filesystem::path& file, const std::filesystem::path& content, double now)
    : mixer(content), out(std::make_unique<SndfileHandle>(file.string(), SFM_WRITE, SF_FORMAT_WAV | SF_FORMAT_PCM_16, 2, Mixer::rate)),
      frames(std::lround(now * Mixer::rate)) {
    if (!out->rawHandle()) throw std::runtime_error(file.string() + " can't be written");
    out->command(SFC_SET_CLIPPING, nullptr, SF_TRUE);
}
Recording::~Recording() = default;

void Recording::speak(int channel, bool interrupt, const std::string& text) {
    if (interrupt) hush(channel);
    double now = double(frames) / Mixer::rate;
    next[size_t(channel)].push_back({text, interrupt ? now : now + 2});
}

void Recording::hush(int channel) {
    next[size_t(channel)].clear();
    mixer.hush(channel);
}

void Recording::read() {
    for (int channel : {0, 1})
        for (auto& waiting = next[size_t(channel)]; !waiting.empty(); waiting.pop_front()) {
            if (mixer.speaking(1 - channel) && frames < waiting.front().patience * Mixer::rate) break;
            readAloud(waiting.front().text, [](int) {}, [&](auto piece, int rate) { return mixer.speech(channel, piece, rate), true; });
        }
}

void Recording::tick(double now) {
    read();
    mixer.tick();
    std::vector<float> heard(2 * size_t(std::max(0l, std::lround(now * Mixer::rate) - frames)));
    mixer.render(heard);
    out->writef(heard.data(), sf_count_t(heard.size() / 2));
    frames += long(heard.size() / 2);
}
