/*
 * Measures, mixes, stretches, loops and brightens sounds held as plain rows of samples, and gives
 * them an echo. Most functions stand alone and either change the sound they are given or return a
 * new one; brighten rests on loudest and add, and stretched takes its weights from a table that is
 * filled once at the start. Room keeps its echoes between calls, so samples have to be fed to it
 * in order, one per call.
 */
#include "acoustics.hpp"

#include <algorithm>
#include <numeric>

namespace {
constexpr int reach = 8, fine = 512;            // samples on each side that shape a new one; places between two samples

// A sinc under a Hann window: 1 at distance 0 and practically nothing at the other whole samples.
// The window ends at reach samples; min holds it at 0 for the spare last entry, where the cosine
// would rise again.
const std::vector<double> bell = [] {           // how much a sample counts, by its distance
    std::vector<double> out(reach * fine + 2);
    for (size_t i = 0; i < out.size(); ++i) {
        double x = M_PI * double(i) / fine;
        out[i] = (i ? std::sin(x) / x : 1) * (0.5 + 0.5 * std::cos(std::min(M_PI, x / reach)));
    }
    return out;
}();
}

namespace acoustics {
double gain(double decibels) { return std::pow(10, decibels / 20); }

double peak(const Sound& sound) {
    double most = 0;
    for (double value : sound) most = std::max(most, std::abs(value));
    return most;
}

double loudest(const Sound& left, const Sound& right, double rate) {
    // A tenth of a second slides along: each new sample joins the sum and the one that falls out
    // is taken off. A shorter sound is still divided by the whole window and so measures quieter.
    // right must be at least as long as left.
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

// Up to 0.7 nothing changes; above, tanh starts with the same slope, so there is no kink, and
// never passes 1. A value of 1.0 becomes 0.7 + 0.3 * tanh(1), about 0.93.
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
    // With length 100, sample 230 is added to sample 30. A sound shorter than length is filled up
    // with silence instead, and an empty one stays empty.
    for (size_t i = length; i < sound.size(); ++i) sound[i % length] += sound[i];
    if (!sound.empty()) sound.resize(length);
}

// The ear finds a sound by what lies above 3 kHz. Its own overtones are raised, and drawn from the others where there are too few.
void brighten(Sound& sound, double rate, double share) {
    constexpr double highest = 4;               // times
    auto energy = [](const Sound& of) { return std::inner_product(of.begin(), of.end(), of.begin(), 1e-9); };
    auto above = [&](Sound of) {                // there and back, so that nothing is shifted
        for (int way = 0; way < 2; ++way) {
            Filter filter;
            filter.tune(3800, 0.7, rate);
            for (double& value : of) value = filter.step(value).high;
            std::ranges::reverse(of);
        }
        return of;
    };
    double loud = std::max(loudest(sound, sound, rate), 1e-9);
    Sound high = above(sound), drawn = sound;
    for (double& value : drawn) value = loud * std::tanh(6 * value / loud);
    drawn = above(drawn);
    // Energy grows with the square of loudness, hence the roots. With 90 below, 0.5 above and a
    // share of 0.25, 30 are wanted; a factor of 7.7 is cut to 4, which gives 8, and the missing 22
    // come from the drawn overtones. The lower bound of 1 means highs are never weakened.
    double own = energy(high), wanted = (energy(sound) - own) * share / (1 - share), raised = std::clamp(std::sqrt(wanted / own), 1.0, highest);
    add(sound, high, 0, raised - 1);
    if (double missing = wanted - own * raised * raised; missing > 0) add(sound, drawn, 0, std::sqrt(missing / energy(drawn)));
}

Sound stretched(const Sound& sound, const Steps& stepAt) {
    Sound out;
    out.reserve(size_t(double(sound.size()) / stepAt(0)) + 1);
    double step = 1;
    for (double place = 0; place < double(sound.size()); place += step) {
        if (out.size() % 64 == 0) step = stepAt(place / double(sound.size()));
        // At step 2 the bell is twice as wide, which halves the highest frequency let through;
        // dividing by narrow makes up for the doubled number of samples. stepAt must stay above 0,
        // or place would not advance.
        double narrow = std::max(1.0, step), value = 0;             // what would be too high afterwards is left out
        int from = std::max(0, int(place - reach * narrow) + 1), to = std::min(int(sound.size()) - 1, int(place + reach * narrow));
        for (int k = from; k <= to; ++k) value += sound[size_t(k)] * bell[size_t(std::abs(place - k) / narrow * fine)];
        out.push_back(value / narrow);
    }
    return out;
}

Sound circled(const Sound& sound, size_t length, size_t overlap) {
    overlap = std::min({overlap, sound.size() / 4, length / 2});
    // As few pieces as cover the length, rounded up. A sound of 100 with overlap 20 and length 300
    // gives 4 pieces, 75 apart, that start reading at 0, 1, 3 and 5; the last one runs to 320 and
    // so fades out over the first 20. The sound must not be empty.
    size_t times = (length + sound.size() - overlap - 1) / (sound.size() - overlap), part = length / times, spare = sound.size() - part - overlap;
    Sound out(length);
    for (size_t i = 0; i < times; ++i) {
        size_t at = i * part, from = times > 1 ? spare * i / (times - 1) : 0, end = (i + 1 < times ? at + part : length) + overlap;
        for (size_t k = 0; at + k < end && from + k < sound.size(); ++k) {
            // Where two pieces meet, in of one and away of the other add up to 1, so with the root
            // their energies do too and the loudness doesn't sag.
            double in = std::min(1.0, double(k) / double(overlap)), away = std::min(1.0, double(end - at - k) / double(overlap));
            out[(at + k) % length] += sound[from + k] * std::sqrt(in * away);
        }
    }
    return out;
}

// Within one step of the edge a parabola replaces the jump, so that it passes through 0 instead of
// leaping from 1 to -1. At turn 0.01 and step 0.02 the result is -0.73, not -0.98.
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
        // Loss per round, chosen so that all lines together have fallen by 60 dB after the given
        // seconds: a line that is passed 50 times in that time keeps 0.871 each time, and 0.871 to
        // the 50th is about 0.001.
        keep[i] = std::pow(10, -3 * lengths[i] / seconds);
    }
    soft = 1 - std::exp(-tau * 4500 / rate);
}

std::array<double, 2> Room::step(double in) {
    std::array<double, 4> out;
    for (size_t i = 0; i < 4; ++i) out[i] = dull[i] += soft * (lines[i][place % lines[i].size()] * keep[i] - dull[i]);
    double sum = (out[0] + out[1] + out[2] + out[3]) / 2;
    // Taking half the sum off each line mixes the four without changing their total energy, so
    // only keep and the dulling let the echo die away. Each place is overwritten after it was
    // read, which makes the line's size its delay.
    for (size_t i = 0; i < 4; ++i) lines[i][place % lines[i].size()] = in + out[i] - sum;
    ++place;
    return {out[0] - out[2], out[1] - out[3]};
}
}
