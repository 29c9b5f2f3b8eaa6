#pragma once
#include "platform/dispatcher.hpp"
#include "platform/espeak.hpp"
#include "platform/mixer.hpp"

#include <array>
#include <condition_variable>
#include <deque>
#include <set>
#include <thread>

// Speech: two channels of texts, read by an engine of the player's choice. When it is gone, the next one reads.
class Voice {
public:
    explicit Voice(Mixer& mixer) : mixer(mixer) {}
    ~Voice();
    Voice(const Voice&) = delete;

    void speak(int channel, bool interrupt, const std::string& text);
    void hush(int channel);
    bool speaking(int channel);
    void manner(int channel, const Manner& how);
    std::vector<std::string> engines();     // ours, and those of others that are known by now; asking looks for them
    std::string replaced();                 // an engine that is gone, so that another one speaks; told once

private:
    struct Channel {
        std::deque<std::string> next = {};
        Manner manner = {};
        bool reading = false;
        int hushed = 0;                     // how often; what began before it is no longer wanted
        Espeak espeak = {};                 // only its reader uses it
        std::shared_ptr<Dispatcher> others = {};
        std::thread reader = {};
    };
    Mixer& mixer;
    std::array<Channel, 2> channels;
    std::set<std::string> lost;             // engines
    std::string news;
    std::chrono::steady_clock::time_point asked;            // for engines
    std::mutex mutex;
    std::condition_variable changed;
    bool over = false;

    void start(int channel);
    void silence(int channel);
    static void findOthers(Channel& channel);
    void readAll(int channel);
    void read(int channel, const std::string& text, std::unique_lock<std::mutex>& lock);
    std::string read(int channel, const std::string& text, bool ours, std::unique_lock<std::mutex>& lock);
};
