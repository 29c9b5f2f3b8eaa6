#pragma once
#include "platform/mixer.hpp"
#include "platform/voice.hpp"

#include <random>

struct SDL_Window;

// The player's side of the platform: a window that takes keys, a voice and a sound device.
// What is missing is said once, the rest goes on.
class Desktop : public Platform {
public:
    Desktop();
    ~Desktop();
    Input poll();                           // what happened since the last tick
    bool running() const { return !over; }

    void speak(int channel, bool interrupt, const std::string& text) override { voice.speak(channel, interrupt, text); }
    void hush(int channel) override { voice.hush(channel); }
    double play(int id, const std::string& sound, const Sound& how) override { return mixer.play(id, sound, how); }
    void stop(int id) override { mixer.stop(id); }
    void volume(float sounds, float voices, float music) override { mixer.volume(sounds, voices, music); }
    void show(const std::string&) override {}
    void edit(bool typing) override;
    void copy(const std::string& text) override;
    void vibrate() override {}
    void fullScreen(bool on) override;
    void quit() override { over = true; }
    std::chrono::system_clock::time_point now() override { return std::chrono::system_clock::now(); }
    int Any(int n) override { return n > 1 ? int(chance() % unsigned(n)) : 0; }

private:
    Mixer mixer;
    Voice voice{mixer};
    SDL_Window* window = nullptr;
    unsigned sound = 0;                     // the sound device
    std::mt19937 chance{std::random_device()()};
    bool typing = false, focused = true, over = false;

    void openSound();
    void openWindow();
    void draw();
};
