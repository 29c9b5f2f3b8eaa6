#pragma once
#include "platform/sound.hpp"

#include <span>
#include <vector>

// What the mixer's parts know of their sources.
class Sources {
public:
    Speakers kind = Speakers::stereo;
    void flat(unsigned source) const;       // heard as it is: between the ears, or from the speakers in front
    static bool ended(unsigned source);

    void cut(unsigned source);              // a sudden end would click, so it fades through one more piece of what is rendered
    void rendered();

private:
    std::vector<unsigned> fading;
};

// A flat source that is fed piece by piece: speech, or music.
class Stream {
public:
    explicit Stream(Sources& sources);

    void add(std::span<const short> piece, int channels, int rate);       // follows what is still to be heard
    int pieces() const;                     // those still to be heard
    void gain(float gain);
    void pause(bool on);
    void cut();                             // and all that was to follow
    void rearrange() { sources.flat(source); }      // for other speakers

private:
    Sources& sources;
    unsigned source = 0;
    float volume = 1;
    bool paused = false;

    void begin();
};
