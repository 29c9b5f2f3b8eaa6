#pragma once
#include "core/clock.hpp"
#include "net/wire.hpp"

#include <memory>

// Why a connection ended.
enum class Loss { none = 0, elsewhere = 2, unreachable = -1, network = -3, stuck = -4, closed = -5, noSocket = -999999 };

// One end of a connection: bytes go out and come in, and nothing here ever waits.
class Line {
public:
    virtual ~Line() = default;
    virtual void send(std::span<const u8> bytes) = 0;
    virtual Loss receive(Bytes& in) = 0;                // appends what has arrived
    virtual void finish() = 0;                          // nothing more goes out; whoever listens until the other end closes loses nothing
    virtual std::size_t unsent() const { return 0; }    // bytes that haven't left yet
    virtual double now() const { return gameTime(); }   // seconds on a steady clock
    virtual bool isOutside() const { return false; }    // the other end is another program
};

// Both ends of a connection within the program.
std::pair<std::unique_ptr<Line>, std::unique_ptr<Line>> joinedLines();
