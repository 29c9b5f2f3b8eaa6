#pragma once
#include "platform/canvas.hpp"
#include "platform/mixer.hpp"
#include "platform/platform.hpp"
#include "platform/sound_device.hpp"
#include "platform/voice.hpp"

#include <memory>
#include <random>

struct SDL_Window;
typedef struct _SDL_Haptic SDL_Haptic;
typedef struct _SDL_Sensor SDL_Sensor;

// The player's side of the platform: a window that takes keys and fingers and shows the picture, a voice and a sound device.
// What is missing is said once, the rest goes on.
class Desktop : public Platform {
public:
    Desktop();
    ~Desktop();
    Input poll();                           // what happened since the last tick
    bool running() const { return !over && !endedBy; }

    void speak(int channel, bool interrupt, const std::string& text) override { speech.speak(channel, interrupt, text); }
    void hush(int channel) override { speech.hush(channel); }
    bool speaking(int channel) override { return speech.speaking(channel); }
    void voice(int channel, const Manner& how) override { speech.manner(channel, how); }
    std::vector<std::string> engines() override { return speech.engines(); }
    double play(int sound, const std::string& name, const Sound& how) override { return mixer.play(sound, name, how); }
    void change(int sound, const Sound& how) override { mixer.change(sound, how); }
    void stop(int sound) override { mixer.stop(sound); }
    void listen(Place at, float heading) override { mixer.listen(at, heading); }
    void volume(const Volumes& volumes) override { mixer.volume(volumes); }
    void speakers(Speakers kind) override { device.speakers(kind); }
    void music(const std::string&, const std::filesystem::path& file) override { mixer.music(file); }
    void pauseMusic(bool on) override { mixer.pauseMusic(on); }
    void fadeMusic(float level) override { mixer.fadeMusic(level); }

    Size size() override;
    void draw(const Drawing& picture) override;
    void title(const std::string& text) override;
    void resize(Size size) override;
    void fullScreen(bool on) override;

    void edit(Writing how) override;
    bool copy(const std::string& text) override;
    std::string clipboard() override;
    bool browse(const std::string& address) override;
    void reader(bool) override {}           // no desktop lets a program silence its screen reader
    void vibrate() override;
    std::vector<Adapter> adapters() override;
    void quit() override { over = true; }
    std::chrono::system_clock::time_point now() override { return std::chrono::system_clock::now(); }
    int Any(int n) override { return n > 1 ? int(chance() % unsigned(n)) : 0; }

private:
    Mixer mixer;
    SoundDevice device{mixer};
    Voice speech{mixer};
    SDL_Window* window = nullptr;
    std::unique_ptr<Canvas> canvas;
    SDL_Sensor* pull = nullptr;             // feels shakes
    float pulled = 0;
    SDL_Haptic* motor = nullptr;
    std::mt19937 chance{std::random_device()()};
    bool typing = false, focused = true, away = false, over = false;
    std::optional<std::string> letters;     // where keys write themselves: what they have written

    void openWindow();
    void openSensor();
    bool shaken();
    void present();
};
