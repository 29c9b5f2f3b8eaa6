#pragma once
#include <optional>
#include <span>
#include <string>

// How a channel speaks.
struct Manner {
    std::string engine = {};                // none: the first there is
    int volume = 100, pitch = 0, speed = 50;        // to 100, −10 to 10, to 100
    bool english = false;                   // the game's language: figures alone are read in it
    bool operator==(const Manner&) const = default;
};

struct Piece {
    std::span<const short> samples = {};    // mono
    int rate = 0;
};

double ReadingTime(const std::string& text, const Manner& how);          // seconds that a voice takes for it, about

// A text that is being read, as long as this object lives.
class Reading {
public:
    virtual ~Reading() = default;
    // What is heard next, none at the end. An empty piece: nothing yet, or it is heard without our mixer. Waits 10 ms at most and
    // throws when the engine is gone.
    virtual std::optional<Piece> next() = 0;
};
