// How soon one hears the first word.
#include "core/rules.hpp"
#include "platform/voice.hpp"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>

namespace {
void untilHeard(Mixer& mixer) {
    while (!mixer.speaking(0)) std::this_thread::yield();
}

void FromRequestToFirstWord(benchmark::State& state) {          // under 5 ms
    Mixer mixer(std::filesystem::temp_directory_path());
    Voice voice(mixer);
    for (auto _ : state) {
        state.PauseTiming();
        voice.hush(0);
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        state.ResumeTiming();
        voice.speak(0, true, "宠物跟随选择框,未选择");
        untilHeard(mixer);
    }
}
BENCHMARK(FromRequestToFirstWord)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(50);

void FiftySentencesASecond(benchmark::State& state) {           // each interrupts the last; no process and no memory stays behind
    auto figure = [](const char* file, const std::string& name) {
        std::ifstream in(file);
        for (std::string line; std::getline(in, line);)
            if (line.starts_with(name)) return std::atof(line.c_str() + name.size());
        return 0.;
    };
    Mixer mixer(std::filesystem::temp_directory_path());
    Voice voice(mixer);
    std::vector<float> frames(2 * 960);
    int said = 0;
    double before = 0;
    auto next = std::chrono::steady_clock::now();
    for (auto _ : state) {
        auto number = std::to_string(++said);
        voice.speak(0, true, "第" + number + "项, item " + number);
        mixer.render(frames);
        std::this_thread::sleep_until(next += std::chrono::milliseconds(20));
        if (said == 50) before = figure("/proc/self/status", "VmRSS:");
    }
    state.counters["kB more"] = figure("/proc/self/status", "VmRSS:") - before;
    int processes = 0;                                          // the two that wait for their text, and one that reads
    for (auto& thread : std::filesystem::directory_iterator("/proc/self/task")) {
        std::ifstream children(thread.path() / "children");
        processes += int(std::distance(std::istream_iterator<int>(children), {}));
    }
    state.counters["processes"] = processes;
}
BENCHMARK(FiftySentencesASecond)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(500);

void AThousandRules(benchmark::State& state) {                  // under 0.2 ms a sentence
    ReplacementRules rules;
    for (int i = 0; i < 250; ++i) {
        auto number = std::to_string(i);
        rules.add("玉虚山" + number + ">大宝剑");
        rules.add("sword" + number + ">s word");
        rules.add("第" + number + "层{名称}=到了{名称}");
        rules.add("{方位}米{名称}在第" + number + "层=注意{名称}");
    }
    std::string sentence;
    while (sentence.size() < 600) sentence += "敌人在玉虚山的北边10米处, a sword of iron。";
    for (auto _ : state) benchmark::DoNotOptimize(rules.apply(sentence));
}
BENCHMARK(AThousandRules)->Unit(benchmark::kMillisecond);
}
