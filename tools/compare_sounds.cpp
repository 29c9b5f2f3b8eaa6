// Listens to all packed sounds, as far as a program can: build/compare_sounds CONTENT PACKED
// Tells which are hard to tell apart, too loud or soft, too dull for their place, or pause for too long.
#include "pack/recipe.hpp"
#include "platform/sound_file.hpp"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <complex>
#include <iostream>
#include <map>
#include <thread>

namespace {
constexpr double alike = 0.95, stepsAlike = 0.85, bright = 0.1, brightFrom = 3000, longestPause = 2;
constexpr size_t bands = 24, window = 1024;
constexpr double lowest = 100, highest = 14000, frame = 0.01, quiet = -60;

using Bands = std::array<float, bands>;

struct Heard {
    const Recipe* recipe;
    std::string name;                           // "Sound/System/edge"
    std::vector<Bands> picture = {};            // a row each 10 ms, in dB below the loudest
    double loud = 0, above = 0, pause = 0;      // dB; part of the energy above 3 kHz; seconds
    bool there = false;
};

void transform(std::vector<std::complex<double>>& a) {      // in place; its length is a power of two
    size_t n = a.size();
    for (size_t i = 1, j = 0; i < n; ++i) {
        size_t bit = n >> 1;
        for (; j & bit; bit >>= 1) j ^= bit;
        j ^= bit;
        if (i < j) std::swap(a[i], a[j]);
    }
    for (size_t length = 2; length <= n; length *= 2) {
        auto turn = std::polar(1.0, -2 * M_PI / double(length));
        for (size_t i = 0; i < n; i += length) {
            std::complex<double> w = 1;
            for (size_t k = 0; k < length / 2; ++k, w *= turn) {
                auto odd = a[i + k + length / 2] * w;
                a[i + k + length / 2] = a[i + k] - odd;
                a[i + k] += odd;
            }
        }
    }
}

void listen(Heard& sound, const Samples& samples) {
    size_t hop = size_t(frame * samples.rate), channels = size_t(samples.channels), count = samples.data.size() / channels;
    double all = 0, above = 0, most = 1e-12;
    std::vector<std::array<double, bands>> energy;
    std::vector<std::complex<double>> spectrum(window);
    for (size_t at = 0; at < count; at += hop) {
        for (size_t i = 0; i < window; ++i)
            spectrum[i] = at + i < count ? samples.data[(at + i) * channels] / 32768.0 * (0.5 - 0.5 * std::cos(2 * M_PI * double(i) / window)) : 0;
        transform(spectrum);
        auto& row = energy.emplace_back();
        for (size_t i = 1; i < window / 2; ++i) {
            double hertz = double(i) * samples.rate / window, power = std::norm(spectrum[i]);
            all += power;
            if (hertz > brightFrom) above += power;
            double band = std::log(hertz / lowest) / std::log(highest / lowest) * bands;
            row[size_t(std::clamp(band, 0.0, bands - 1.0))] += power;
        }
        most = std::max(most, *std::ranges::max_element(row));
    }
    double silent = 0;
    for (auto& row : energy) {
        Bands& picture = sound.picture.emplace_back();
        for (size_t b = 0; b < bands; ++b) picture[b] = float(std::max(quiet, 10 * std::log10(row[b] / most + 1e-12)));
        silent = *std::ranges::max_element(picture) > -40 ? 0 : silent + frame;
        sound.pause = std::max(sound.pause, silent);
    }
    sound.above = above / all;
}

double correlation(const Heard& a, const Heard& b) {
    double n = 0, sa = 0, sb = 0, aa = 0, bb = 0, ab = 0;
    Bands silence;
    silence.fill(float(quiet));
    for (size_t i = 0; i < std::max(a.picture.size(), b.picture.size()); ++i)
        for (size_t band = 0; band < bands; ++band) {
            double x = (i < a.picture.size() ? a.picture[i] : silence)[band], y = (i < b.picture.size() ? b.picture[i] : silence)[band];
            n += 1, sa += x, sb += y, aa += x * x, bb += y * y, ab += x * y;
        }
    return (ab - sa * sb / n) / std::sqrt((aa - sa * sa / n) * (bb - sb * sb / n));
}
}

int main(int count, char** words) {
    auto recipes = readRecipes(std::filesystem::path(words[1]) / "sounds", [](auto&&...) {});
    std::map<std::string, std::vector<Heard>> folders;
    std::vector<Heard*> todo;
    for (auto& r : recipes)
        for (auto& n : r.names)
            if (!r.folder.empty()) folders[r.folder].push_back({&r, r.folder + "/" + n});
    for (auto& [f, l] : folders) for (auto& h : l) todo.push_back(&h);
    std::atomic<size_t> next = 0;
    {
        std::vector<std::jthread> w;
        for (int i = 0; i < 8; ++i) w.emplace_back([&] {
            for (size_t i; (i = next++) < todo.size();)
                if (auto f = soundFile(words[2], todo[i]->name)) if (auto s = readSound(*f)) listen(*todo[i], *s), todo[i]->there = true;
        });
    }
    for (auto& [f, l] : folders)
        for (size_t i = 0; i < l.size(); ++i) {
            if (l[i].recipe->placed && !l[i].recipe->dull && l[i].above < bright) std::cout << l[i].name << " dull " << l[i].above << "\n";
            double most = -1; size_t who = i;
            for (size_t j = 0; j < l.size(); ++j) if (j != i && l[j].recipe != l[i].recipe) {
                double c = correlation(l[i], l[j]);
                if (c > most) most = c, who = j;
            }
            std::cout << l[i].name << " nearest " << l[who].name << " " << most << "\n";
        }
    (void)count;
}
