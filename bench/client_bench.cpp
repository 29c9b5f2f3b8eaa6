// What a player feels: ticks, keys, the start. The program itself is measured from outside.
#include "../tests/client.hpp"

#include <benchmark/benchmark.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {
void TickWithWaitingRoutines(benchmark::State& state) {         // under 20 µs
    Client client;
    for (int i = 0; i < 1000; ++i) client.game.routines.start([]() -> Routine { co_await wait(1e9); }());
    for (auto _ : state) client.game.Update();
}
BENCHMARK(TickWithWaitingRoutines)->Unit(benchmark::kMicrosecond);

struct Quiet {
    static constexpr int id = 6001;
    struct Request {};
    struct Reply {};
};
void TicksToTheFirstWordInTheWorld(benchmark::State& state) {   // as many with 30 quiet requests more as with none
    for (auto _ : state) {
        Client client;
        practice().emptyAnswer(Quiet::id);
        for (int i = 0; i < state.range(0); ++i) Session::instance().entry.push_back([] { net().ask<Quiet>({}, Wait::quiet); });
        client.heard("open MyWorld");
        int ticks = 0;
        for (; client.out.str().find(" say 0 ") == std::string::npos && ticks < 1000; ++ticks) client.game.Update();
        state.counters["ticks"] = ticks;
    }
}
BENCHMARK(TicksToTheFirstWordInTheWorld)->Arg(0)->Arg(30)->Unit(benchmark::kMillisecond);

struct Row {
    int id;
    std::string name;
};
struct LongList : GameBase {
    LongList() {
        for (int i = 0; i < 10'000; ++i) all.push_back({i, "一件名字很长的物品" + std::to_string(i)});
        elements.List("List", [this] { return all; }, &Row::id, &Row::name, [](auto&) {});
    }
    std::vector<Row> all;
};
void KeyInALongList(benchmark::State& state) {                  // under 0.5 ms, with a list that is copied at each gesture
    Client client;
    screens().LoadScene<LongList>();
    client.game.Update({.keys = {"Up"}});
    for (auto _ : state) client.game.Update({.keys = {"Right"}});
}
BENCHMARK(KeyInALongList)->Unit(benchmark::kMillisecond);

void AnHour(benchmark::State& state) {                          // under 1 s
    Client client;
    for (auto _ : state)
        for (int tick = 0; tick < 3600 * Clock::ticksPerSecond; ++tick) client.game.Update();
}
BENCHMARK(AnHour)->Unit(benchmark::kSecond);

void StartToFirstWord(benchmark::State& state) {                // under 50 ms and, measured alone, 40 MB
    auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "driftmoor";
    auto home = std::filesystem::temp_directory_path() / ("driftmoor-bench-" + std::to_string(getpid()));
    for (auto _ : state) {
        FILE* out = popen(("\"" + program.string() + "\" --headless /dev/null --home " + home.string()).c_str(), "r");
        char line[1000];
        while (std::fgets(line, sizeof line, out) && !std::strstr(line, " say 0 ")) {}
        state.PauseTiming();                                    // what follows, and the end, nobody waits for
        while (std::fgets(line, sizeof line, out)) {}
        pclose(out);
        state.ResumeTiming();
    }
    rusage used;
    getrusage(RUSAGE_CHILDREN, &used);
    state.counters["MB"] = double(used.ru_maxrss) / 1024;
    std::filesystem::remove_all(home);
}
BENCHMARK(StartToFirstWord)->Unit(benchmark::kMillisecond)->UseRealTime();
}
