#pragma once
#include "platform/mixer.hpp"

#include <array>
#include <condition_variable>
#include <deque>
#include <functional>
#include <thread>

// Has the program espeak-ng read a text, Chinese and English each in its own voice. What is read comes piece by piece, as
// long as take() wants it; running() is told the process that reads, and 0 when it has ended.
void readAloud(const std::string& text, const std::function<void(int program)>& running,
               const std::function<bool(std::span<const short> piece, int rate)>& take);

// Speech: two channels of texts that are read into the mixer.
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
    bool over = false;

    void silence(int channel);
    void read(int channel);
    void read(int channel, const Utterance& utterance, std::unique_lock<std::mutex>& lock);
    bool busy(int channel);
};
