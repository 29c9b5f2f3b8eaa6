#pragma once
#include "core/routine.hpp"
#include "platform/live.hpp"

#include <chrono>
#include <thread>

// The one clock: 45 ticks a second, on which everything that takes time runs.
struct Clock : Live<Clock> {
    static constexpr int ticksPerSecond = 45;
    long ticks = 0;
    double now() const { return double(ticks) / ticksPerSecond; }
};
inline double gameTime() { return Clock::instance().now(); }        // seconds since the start

// Keeps step with real time: rest() after each tick. After a pause it doesn't hurry.
class Pace {
public:
    void rest() {
        next = std::max(next + tick, std::chrono::steady_clock::now() - 5 * tick);
        std::this_thread::sleep_until(next);
    }

private:
    static constexpr std::chrono::nanoseconds tick{1'000'000'000 / Clock::ticksPerSecond};
    std::chrono::steady_clock::time_point next = std::chrono::steady_clock::now();
};

// co_await nextTick();
inline Until nextTick() {
    return {[tick = Clock::instance().ticks] { return Clock::instance().ticks > tick ? Ready::yes : Ready::no; }};
}

// co_await wait(0.5);
inline Until wait(double seconds) {
    return {[end = gameTime() + seconds - 1e-6] { return gameTime() >= end ? Ready::yes : Ready::no; }};
}
