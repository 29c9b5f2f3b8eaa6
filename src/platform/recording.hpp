#pragma once
#include "platform/mixer.hpp"

#include <deque>

// What a script lets one hear, written into a sound file in virtual time. Throws when the file can't be written.
class Recording {
public:
    Recording(const std::filesystem::path& file, const std::filesystem::path& content, double now);
    ~Recording();

    Mixer mixer;
    void speak(int channel, bool interrupt, const std::string& text);
    void hush(int channel);
    void tick(double now);                  // what was heard until then

private:
    struct Utterance {
        std::string text;
        double patience;                    // until then it lets the other channel finish
    };
    std::unique_ptr<SndfileHandle> out;
    long frames;                            // heard since virtual time 0
    std::array<std::deque<Utterance>, 2> next;

    void read();
};
