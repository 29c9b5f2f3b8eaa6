#pragma once
#include "platform/reading.hpp"

#include <array>
#include <memory>

// The program espeak-ng, the voice that is always there. A process reads one stretch of a text; the next one of each language
// already waits, since starting takes longer than speaking.
class Espeak {
public:
    static constexpr const char* name = "espeak-ng";

    std::unique_ptr<Reading> read(const std::string& text, const Manner& how);       // this object outlives it
    void prepare();                         // starts those that wait

private:
    class Process {
    public:
        explicit Process(bool chinese);     // throws when it can't be started
        ~Process();
        Process(const Process&) = delete;
        bool take(const std::string& text) const;
        int speech() const { return line; }
        size_t read(std::span<std::byte> into) const;
        void finish();                      // throws unless it has ended as it should

    private:
        int id = 0, line = -1;              // one socket for its text and its speech
    };
    struct Text;
    std::array<std::unique_ptr<Process>, 2> waiting;
};
