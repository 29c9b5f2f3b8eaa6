#pragma once
#include "platform/mixer.hpp"

#include <array>
#include <condition_variable>
#include <deque>
#include <thread>

// Speech: the program espeak-ng reads texts into the mixer, Chinese and English each in its own voice.
class Voice {
public:
    explicit Voice(Mixer& mixer) : mixer(mixer) {}
    ~Voice();
    Voice(const Voice&) = delete;

    void speak(int channel, bool interrupt, const std::string& text);
    void hush(int channel);

private:
    struct Utterance {
        std::string text;
        bool waits;                         // lets the other channel finish first: nobody follows two voices
    };
    struct Channel {
        std::deque<Utterance> next = {};
        bool reading = false;
        int program = 0;                    // its process, while one runs
        int hushed = 0;                     // how often; what began before it is no longer wanted
        std::thread reader = {};
    };
    Mixer& mixer;
    std::array<Channel, 2> channels;
    std::mutex mutex;
    std::condition_variable changed;
    bool chinese = false;                   // the last words were; figures alone are read like them
    bool missing = false, over = false;

    void silence(int channel);
    void read(int channel);
    void read(int channel, const Utterance& utterance, std::unique_lock<std::mutex>& lock);
    bool busy(int channel);
};
