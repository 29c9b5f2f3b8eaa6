#pragma once
#include "platform/decoded.hpp"
#include "platform/sound.hpp"
#include "platform/sound_file.hpp"
#include "platform/sources.hpp"
#include "platform/surround.hpp"

#include <AL/alc.h>
#include <array>
#include <memory>
#include <mutex>

// All that is heard is mixed here, into frames that a sound device asks for.
class Mixer {
public:
    static constexpr int rate = 48000;
    static constexpr size_t most = 64;          // sounds at once; the nearest play

    explicit Mixer(std::filesystem::path content);
    Mixer(const Mixer&) = delete;

    // As the platform's operations of the same names.
    double play(int sound, const std::string& name, const Sound& how);
    void change(int sound, const Sound& how);
    void stop(int sound);
    void listen(Place at, float heading);
    void volume(const Volumes& volumes);
    void music(const std::filesystem::path& file);
    void pauseMusic(bool on);
    void fadeMusic(float level);
    void tick();                                // decodes the music a little ahead

    void speech(int channel, std::span<const short> piece, int rate);       // mono, follows what the channel still has to say
    void speechVolume(int channel, int percent);
    void hush(int channel);
    int speaking(int channel);                  // pieces that are still to be heard

    void speakers(Speakers kind);               // what sounds goes on
    int channels() const { return sources.kind == Speakers::surround ? 6 : 2; }
    void render(std::span<float> frames);       // called by the device's thread

private:
    struct Playing {
        int sound;
        unsigned source;
        Sound how;
        int delay;                              // frames until it begins
    };
    struct Output {                             // made first, gone last
        ALCdevice* device;
        ALCcontext* context;
        Output();
        ~Output();
    };
    Output output;
    std::filesystem::path content;
    SurroundEncoder encoder;
    std::vector<float> unmixed;                 // what two channels are made of

    Place here;
    float sine = 0, cosine = 1;                 // of the heading
    Volumes volumes;
    DecodedSounds sounds;
    std::vector<Playing> playing;
    unsigned dull = 0, hall = 0;                // the filter for what lies behind, and the reverb once it is needed

    Sources sources;
    std::array<Stream, 2> mouths{Stream(sources), Stream(sources)};
    Stream band{sources};
    std::unique_ptr<EndlessSound> score;
    float fade = 1;
    std::mutex still;                           // no source ends while it is being handled

    bool makeRoom(const Sound& wanted);
    void apply(const Playing& sound);
    void mix(float* frames, int count);
    unsigned reverb();
};
