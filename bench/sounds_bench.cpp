// The sounds of the game, rendered from their recipes by the packer.
#include <benchmark/benchmark.h>
#include <filesystem>
#include <unistd.h>

namespace {
namespace fs = std::filesystem;

void pack(benchmark::State& state, bool afresh) {
    auto build = fs::read_symlink("/proc/self/exe").parent_path();
    auto out = fs::temp_directory_path() / ("driftmoor-bench-sounds-" + std::to_string(getpid()));
    std::string command = "\"" + (build / "pack").string() + "\" \"" + (build.parent_path() / "content").string() + "\" " + out.string();
    if (!afresh && std::system(command.c_str())) state.SkipWithError("the content can't be packed");
    for (auto _ : state) {
        if (afresh) fs::remove_all(out);
        if (std::system(command.c_str())) state.SkipWithError("the content can't be packed");
    }
    fs::remove_all(out);
}
void PackEverything(benchmark::State& state) { pack(state, true); }             // under 6 s on 8 cores
void PackNothingNew(benchmark::State& state) { pack(state, false); }            // under 200 ms
BENCHMARK(PackEverything)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(3);
BENCHMARK(PackNothingNew)->Unit(benchmark::kMillisecond)->UseRealTime();
}
