// Spoken words, from the speech engine: whatever has a throat sounds like one.
#include "acoustics.hpp"
#include "synth.hpp"

#include <algorithm>
#include <cmath>
#include <fcntl.h>
#include <spawn.h>
#include <stdexcept>
#include <sys/wait.h>
#include <unistd.h>

namespace {
constexpr double engineRate = 22050;
constexpr size_t head = 44;                     // bytes before the samples

std::string run(std::vector<std::string> words) {
    int ends[2], program;
    if (pipe2(ends, O_CLOEXEC)) throw std::runtime_error("no pipe to the speech engine");
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, ends[1], 1);
    std::vector<char*> arguments;
    for (auto& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    int error = posix_spawnp(&program, arguments[0], &files, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&files);
    close(ends[1]);
    std::string out;
    char piece[65536];
    for (ssize_t got; !error && (got = read(ends[0], piece, sizeof piece)) > 0;) out.append(piece, size_t(got));
    close(ends[0]);
    if (error || waitpid(program, &error, 0) < 0 || error) throw std::runtime_error("the speech engine " + words[0] + " doesn't run");
    return out;
}
}

std::vector<double> speak(const SoundRecipe& speaker, const std::string& words, bool english, int rate) {
    std::string voice = english ? "gmw/en" : "cmn-latn-pinyin", pitch = std::to_string(int(speaker.tone));
    std::string speed = std::to_string(int(speaker.speed * speaker.size));
    voice += "+" + speaker.voice;
    std::string wav = run({"espeak-ng", "--stdout", "-b", "1", "-a", "50", "-v", voice, "-p", pitch, "-s", speed, "--", words});
    std::vector<double> out;
    for (size_t at = head; at + 1 < wav.size(); at += 2) out.push_back(short(uint8_t(wav[at]) | uint8_t(wav[at + 1]) << 8) / 32768.0);
    auto heard = [](double value) { return std::abs(value) > 0.003; };
    out.erase(std::find_if(out.rbegin(), out.rend(), heard).base(), out.end());
    out.erase(out.begin(), std::ranges::find_if(out, heard));
    return acoustics::stretched(out, [&](double) { return engineRate / rate / speaker.size; });
}
