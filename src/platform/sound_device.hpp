#pragma once
#include "platform/mixer.hpp"

#include <atomic>
#include <chrono>

// What is mixed goes to the machine's speakers. They come and go: the sound server restarts, a headset is switched off.
class SoundDevice {
public:
    explicit SoundDevice(Mixer& mixer) : mixer(mixer) {}
    ~SoundDevice() { close(); }
    SoundDevice(const SoundDevice&) = delete;

    void open();
    bool isBack();                          // told once, when one hears again; asked each tick, it looks for that
    void speakers(Speakers kind);

private:
    using Clock = std::chrono::steady_clock;
    Mixer& mixer;
    unsigned device = 0;
    std::string driver;                     // stays: past a sound server that restarts, one would keep the speakers from it
    bool isHeard = true;                    // else everything sounds and ends as always
    Clock::time_point looked;
    int buffer = 256;                       // frames that it asks for at once: 5 ms, or more where they come too late
    std::atomic<int> gaps = 0;
    Clock::time_point rendered;

    bool start(const std::string& driver);
    void close();
    void render(std::span<float> frames);
};
