#include "games/chess.hpp"
#include "games/points24.hpp"

#include <benchmark/benchmark.h>

static void ARobotChoosesItsMove(benchmark::State& state) {
    auto game = ChessGame::Deal();
    for (int turn = 0; turn < 40; ++turn)
        if (auto move = game.choose()) game.play(game.isRedRound, *move);
    for (auto _ : state) benchmark::DoNotOptimize(game.choose());
}
BENCHMARK(ARobotChoosesItsMove)->Unit(benchmark::kMicrosecond);

static void AllHandsOf24AreChecked(benchmark::State& state) {
    for (auto _ : state)
        for (auto& hand : Hands24()) benchmark::DoNotOptimize(Makes24(hand));
}
BENCHMARK(AllHandsOf24AreChecked)->Unit(benchmark::kMillisecond);
