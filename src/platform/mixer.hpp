#pragma once
#include "platform/platform.hpp"

#include <array>
#include <filesystem>
#include <list>
#include <map>
#include <mutex>
#include <span>

// All that is heard is mixed here, into frames that a sound device asks for. The listener stands at 0,0 and faces north.
class Mixer {
public:
    static constexpr int rate = 48000;

    explicit Mixer(std::filesystem::path content);
    ~Mixer();
    Mixer(const Mixer&) = delete;

    double play(int id, const std::string& name, const Sound& how);     // how long it will sound; 0 without such a file
    void stop(int id);
    void volume(float sounds, float voices, float music);

    void speech(int channel, std::span<const short> piece, int rate);       // mono, follows what the channel still has to say
    void hush(int channel);
    bool speaking(int channel);

    void render(float* frames, int count);      // stereo; called by the device's thread

private:
    enum Kind { effect, voice, music };
    struct Decoded {
        unsigned buffer = 0;
        double seconds = 0;
    };
    struct Playing {
        unsigned source;
        int id;
        Kind kind;
    };
    std::filesystem::path content;
    void *device, *context;
    std::array<float, 3> volumes{1, 1, 1};      // by kind
    std::map<std::string, Decoded> sounds;
    std::list<Playing> playing;
    std::array<unsigned, 2> speakers{};
    std::vector<unsigned> fading;               // cut off; a sudden end would click
    std::mutex still;                           // no source ends while it is being handled

    const Decoded& decoded(const std::string& name);
    void forgetEnded();
    void fade(unsigned source);
};
