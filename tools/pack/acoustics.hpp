#pragma once
#include <array>
#include <cmath>
#include <functional>
#include <vector>

// What every sound is made of, whatever it tells.
namespace acoustics {
using Sound = std::vector<double>;
constexpr double tau = 2 * M_PI;

double gain(double decibels);
double peak(const Sound& sound);
double loudest(const Sound& left, const Sound& right, double rate);     // root mean square of the loudest tenth of a second
size_t heard(const Sound& sound, double least);                         // what comes after it is as good as silent
double rounded(double value);                                           // a peak that would crackle loses its tip

void add(Sound& sound, const Sound& more, size_t at = 0, double loud = 1);
void fold(Sound& sound, size_t length);         // what rings beyond the end goes on at the beginning
void brighten(Sound& sound, double rate, double share);         // so much of its energy comes to lie above 3 kHz
double saw(double turn, double step);           // turn: 0 to 1

using Steps = std::function<double(double part)>;               // how many old samples lie between two new ones, there
Sound stretched(const Sound& sound, const Steps& step);
Sound circled(const Sound& sound, size_t length, size_t overlap);       // goes round without a seam, once or several times

class Filter {                                  // state-variable, two poles
public:
    void tune(double frequency, double narrow, double rate) {
        g = std::tan(M_PI * std::min(frequency, 0.49 * rate) / rate);
        damping = 1 / narrow;
        share = 1 / (1 + g * (damping + g));
    }
    const Filter& step(double in) {
        high = (in - (damping + g) * s1 - s2) * share;
        band = g * high + s1;
        low = g * band + s2;
        s1 = g * high + band;
        s2 = g * band + low;
        band *= damping;
        return *this;
    }
    double low = 0, band = 0, high = 0;

private:
    double g = 0, damping = 1, share = 1, s1 = 0, s2 = 0;
};

class Room {                                    // four echoes that feed each other; the ears hear different ones
public:
    Room(double seconds, double rate);
    std::array<double, 2> step(double in);

private:
    std::array<Sound, 4> lines;
    std::array<double, 4> keep, dull{};
    double soft;
    size_t place = 0;
};
}
