#pragma once
#include "core/routine.hpp"
#include "platform/live.hpp"

// The one clock: 45 ticks a second, on which everything that takes time runs.
struct Clock : Live<Clock> {
    static constexpr int ticksPerSecond = 45;
    long ticks = 0;
    double now() const { return double(ticks) / ticksPerSecond; }
};
inline double gameTime() { return Clock::instance().now(); }        // seconds since the start

// co_await wait(0.5);
inline Until wait(double seconds) {
    return {[end = gameTime() + seconds - 1e-6] { return gameTime() >= end ? Ready::yes : Ready::no; }};
}
