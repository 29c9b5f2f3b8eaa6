#include "acoustics.hpp"

#include <algorithm>

namespace acoustics {
double gain(double decibels) { return std::pow(10, decibels / 20); }

double peak(const Sound& sound) {
    double most = 0;
    for (double value : sound) most = std::max(most, std::abs(value));
    return most;
}

double loudest(const Sound& left, const Sound& right, double rate) {
    size_t window = size_t(rate / 10);
    double energy = 0, most = 0;
    auto at = [&](size_t i) { return (left[i] * left[i] + right[i] * right[i]) / 2; };
    for (size_t i = 0; i < left.size(); ++i) {
        energy += at(i);
        if (i >= window) energy -= at(i - window);
        most = std::max(most, energy);
    }
    return std::sqrt(most / double(window));
}

size_t heard(const Sound& sound, double least) {
    size_t end = sound.size();
    while (end > 0 && std::abs(sound[end - 1]) < least) --end;
    return end;
}

double rounded(double value) {
    constexpr double edge = 0.7;
    double over = std::abs(value) - edge;
    return over <= 0 ? value : std::copysign(edge + (1 - edge) * std::tanh(over / (1 - edge)), value);
}

void add(Sound& sound, const Sound& more, size_t at, double loud) {
    sound.resize(std::max(sound.size(), at + more.size()));
    for (size_t i = 0; i < more.size(); ++i) sound[at + i] += more[i] * loud;
}

void fold(Sound& sound, size_t length) {
    for (size_t i = length; i < sound.size(); ++i) sound[i % length] += sound[i];
    if (!sound.empty()) sound.resize(length);
}

// The ear finds a voice by its overtones. The speech engine makes too few of them, so they are drawn from those that there are.
void brighten(Sound& voice, double rate) {
    double most = std::max(peak(voice), 1e-9), missing = 0, more = 1e-9;
    Sound over(voice.size());
    Filter own, drawn;
    own.tune(3000, 0.7, rate);
    drawn.tune(3000, 0.7, rate);
    for (size_t i = 0; i < voice.size(); ++i) {
        over[i] = drawn.step(most * std::tanh(4 * voice[i] / most)).high;
        missing += voice[i] * voice[i] / 4 - std::pow(own.step(voice[i]).high, 2);
        more += over[i] * over[i];
    }
    if (missing > 0) add(voice, over, 0, std::sqrt(missing / more));
}

double saw(double turn, double step) {          // its edge is rounded: the overtones would fold back otherwise
    double corner = 0;
    if (double way = turn / step; way < 1) corner = 2 * way - way * way - 1;
    else if (way = (turn - 1) / step; way > -1) corner = way * way + 2 * way + 1;
    return 2 * turn - 1 - corner;
}

Room::Room(double seconds, double rate) {
    constexpr double lengths[] = {0.0297, 0.0371, 0.0411, 0.0437};
    for (size_t i = 0; i < 4; ++i) {
        lines[i].resize(size_t(lengths[i] * rate));
        keep[i] = std::pow(10, -3 * lengths[i] / seconds);
    }
    soft = 1 - std::exp(-tau * 4500 / rate);
}

std::array<double, 2> Room::step(double in) {
    std::array<double, 4> out;
    for (size_t i = 0; i < 4; ++i) out[i] = dull[i] += soft * (lines[i][place % lines[i].size()] * keep[i] - dull[i]);
    double sum = (out[0] + out[1] + out[2] + out[3]) / 2;
    for (size_t i = 0; i < 4; ++i) lines[i][place % lines[i].size()] = in + out[i] - sum;
    ++place;
    return {out[0] - out[2], out[1] - out[3]};
}
}
