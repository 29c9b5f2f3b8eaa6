// What the ear costs.
#include "platform/folders.hpp"
#include "platform/mixer.hpp"

#include <benchmark/benchmark.h>

namespace {
constexpr int buffer = 256;                                     // frames that a sound device asks for at once

void FortySoundsAtTheirPlaces(benchmark::State& state) {        // under 0.27 ms, which is 5 % of a core
    Mixer mixer(contentFolder());
    for (int i = 0; i < 40; ++i)
        mixer.play(i, "Sound/System/finish", {.at = Place{float(i % 7) * 10 - 30, float(i / 7) * 10 - 25}, .loops = true});
    std::vector<float> frames(2 * buffer);
    for (auto _ : state) mixer.render(frames);
}
BENCHMARK(FortySoundsAtTheirPlaces)->Unit(benchmark::kMillisecond);

void FromRequestToSound(benchmark::State& state) {              // within one buffer, the first time it is heard too
    std::vector<float> frames(2 * buffer);
    for (auto _ : state) {
        state.PauseTiming();
        auto mixer = std::make_unique<Mixer>(contentFolder());
        state.ResumeTiming();
        mixer->play(1, "Sound/System/click", {});
        mixer->render(frames);
        state.PauseTiming();
        if (std::ranges::max(frames) < 0.001f) state.SkipWithError("nothing is heard");
        mixer.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(FromRequestToSound)->Unit(benchmark::kMillisecond);
}
