#include "synth.hpp"

#include <algorithm>
#include <cmath>
#include <random>
#include <stdexcept>

namespace {
constexpr int rate = 48000;
constexpr double tau = 2 * M_PI;

double at(const Glide& g, double part) { return g.from == g.to ? g.from : g.from * std::pow(g.to / g.from, part); }
double gain(double decibels) { return std::pow(10, decibels / 20); }

double wave(Layer::Wave form, double turn) {    // turn: 0 to 1
    switch (form) {
        case Layer::triangle: return 1 - 4 * std::abs(turn - 0.5);
        case Layer::square: return turn < 0.5 ? 1 : -1;
        case Layer::saw: return 2 * turn - 1;
        default: return std::sin(tau * turn);
    }
}

double course(const Layer& layer, double t) {       // rises in a line, holds, fades by 60 dB
    if (t < layer.rise.from) return t / layer.rise.from;
    t -= layer.rise.from + layer.hold.from;
    if (t <= 0) return 1;
    double part = t / layer.fade.from;
    return std::exp(-6.9 * part) * (1 - part);
}

class Filter {                              // state-variable, two poles
public:
    struct Parts {
        double low, band, high;
    };
    Parts step(double in, double frequency, double narrow) {
        double g = std::tan(M_PI * std::min(frequency, 0.49 * rate) / rate), damping = 1 / narrow;
        double high = (in - (damping + g) * s1 - s2) / (1 + g * (damping + g));
        double band = g * high + s1, low = g * band + s2;
        s1 = g * high + band;
        s2 = g * band + low;
        return {low, band * damping, high};
    }

private:
    double s1 = 0, s2 = 0;
};

std::vector<double> play(const Layer& layer) {
    std::vector<double> out(size_t((layer.rise.from + layer.hold.from + layer.fade.from) * rate));
    std::minstd_rand chance(unsigned(layer.at.from * rate) + 1);                            // the same sound each time
    Filter low, high, band;
    double turn = 0, peak = 0;
    for (size_t i = 0; i < out.size(); ++i) {
        double part = double(i) / double(out.size()), narrow = at(layer.narrow, part);
        double value = layer.wave == Layer::noise ? chance() / double(chance.max()) * 2 - 1 : wave(layer.wave, turn);
        turn = std::fmod(turn + at(layer.pitch, part) / rate, 1);
        if (layer.low.from > 0) value = low.step(value, at(layer.low, part), narrow).low;
        if (layer.high.from > 0) value = high.step(value, at(layer.high, part), narrow).high;
        if (layer.band.from > 0) value = band.step(value, at(layer.band, part), narrow).band;
        out[i] = value * course(layer, double(i) / rate);
        peak = std::max(peak, std::abs(out[i]));
    }
    for (double& value : out) value *= gain(layer.level.from) / std::max(peak, 1e-6);       // whatever the filters took
    return out;
}

void add(std::vector<double>& sound, const Layer& layer) {
    auto more = play(layer);
    size_t start = size_t(layer.at.from * rate);
    sound.resize(std::max(sound.size(), start + more.size()));
    for (size_t i = 0; i < more.size(); ++i) sound[start + i] += more[i];
}

double loudest(const std::vector<double>& sound) {      // root mean square of the loudest tenth of a second
    constexpr size_t window = rate / 10;
    double energy = 0, most = 0;
    for (size_t i = 0; i < sound.size(); ++i) {
        energy += sound[i] * sound[i];
        if (i >= window) energy -= sound[i - window] * sound[i - window];
        most = std::max(most, energy);
    }
    return std::sqrt(most / window);
}
}

Samples render(const std::vector<Layer>& layers, double softer) {
    std::vector<double> sound;
    for (auto& layer : layers) add(sound, layer);
    double loudness = loudest(sound);
    if (loudness < 1e-6) throw std::invalid_argument("nothing would be heard");
    Samples out{1, rate, {}};
    for (double value : sound) {
        value *= gain(-20 - softer) / loudness;
        if (std::abs(value) >= 1) throw std::invalid_argument("so short and loud that it would crackle: let it fade longer or be softer");
        out.data.push_back(short(std::lround(value * 32767)));
    }
    return out;
}
