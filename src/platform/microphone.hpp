#pragma once
#include "platform/live.hpp"
#include "platform/sound_file.hpp"

// What somebody says to the machine. Scripts have none.
class Microphone : public Live<Microphone> {
public:
    static constexpr int rate = 16000;
    ~Microphone() { close(); }
    bool listen();                          // false: there is none
    Samples heard();                        // since then; it listens no more

private:
    unsigned device = 0;
    void close();
};
