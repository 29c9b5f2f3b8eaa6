// What fingers and eyes feel.
#include "../tests/client.hpp"
#include "platform/painter.hpp"

#include <benchmark/benchmark.h>

namespace {
struct Painted : Transcript {                                   // takes the place of the client's own
    using Transcript::Transcript;
    Canvas canvas{{}, 2};
    void draw(const Drawing& drawing) override { paint(drawing, canvas); }
};
struct Many : GameBase {
    explicit Many(int columns) {
        for (int i = 0; i < 1000; ++i) elements.Toggle("千年雪莲" + std::to_string(i), [i] { return i % 3 == 0; }, [](bool) {});
        elements.Columns(columns);
    }
};

void TouchFrame(benchmark::State& state) {                      // under 10 µs
    Client client;
    prefs().IsTouchTts = true;
    screens().LoadScene<Many>(1);
    client.game.Update({.touches = {{1, 100, 100, Touch::Began}}});
    for (float y = 0; auto _ : state) client.game.Update({.touches = {{1, 100, y = y < 700 ? y + 5 : 0, Touch::Moved}}});
}
BENCHMARK(TouchFrame)->Unit(benchmark::kMicrosecond);

void DrawAThousandElements(benchmark::State& state) {           // under 4 ms; as a list, then as a board of which all is seen
    Client client;
    std::ostringstream out;
    Painted screen(out);
    prefs().GraphicsEnable = true;
    screens().LoadScene<Many>(int(state.range(0)));
    for (auto _ : state) client.game.Update({.keys = {"Right"}});
}
BENCHMARK(DrawAThousandElements)->Arg(1)->Arg(50)->Unit(benchmark::kMillisecond);
}
