#pragma once
#include "platform/espeak.hpp"
#include "platform/mixer.hpp"

#include <deque>

// What a script lets one hear, written into a sound file in virtual time. Throws when the file can't be written.
class Recording {
public:
    Recording(const std::filesystem::path& file, const std::filesystem::path& content, double now);
    ~Recording();

    Mixer mixer;
    void speak(int channel, bool interrupt, const std::string& text, const Manner& how);
    void hush(int channel);
    bool speaking(int channel);
    void tick(double now);                  // what was heard until then

private:
    struct Utterance {
        std::string text;
        Manner how;
    };
    struct Channel {
        Espeak espeak = {};
        std::deque<Utterance> next = {};
        std::unique_ptr<Reading> reading = {};
    };
    std::unique_ptr<SndfileHandle> out;
    long frames;                            // heard since virtual time 0
    std::array<Channel, 2> channels;

    void read(int channel);
};
