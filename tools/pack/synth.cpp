#include "synth.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <random>
#include <stdexcept>

namespace {
using Recipe = SoundRecipe;
using Layer = Recipe::Layer;
using Note = Recipe::Note;
using Glide = Recipe::Glide;
using Sound = std::vector<double>;
constexpr double tau = 2 * M_PI;
constexpr size_t span = 16;                     // samples for which a gliding figure stands still

double gain(double decibels) { return std::pow(10, decibels / 20); }

void add(Sound& sound, const Sound& more, size_t at, double loud = 1) {
    sound.resize(std::max(sound.size(), at + more.size()));
    for (size_t i = 0; i < more.size(); ++i) sound[at + i] += more[i] * loud;
}

void fold(Sound& sound, size_t length) {        // what rings beyond the end goes on at the beginning
    for (size_t i = length; i < sound.size(); ++i) sound[i % length] += sound[i];
    if (!sound.empty()) sound.resize(length);
}

size_t heard(const Sound& sound, double least) {        // what comes after it is as good as silent
    size_t end = sound.size();
    while (end > 0 && std::abs(sound[end - 1]) < least) --end;
    return end;
}

double rounded(double value) {                  // a peak that would crackle loses its tip
    constexpr double edge = 0.7;
    double over = std::abs(value) - edge;
    return over <= 0 ? value : std::copysign(edge + (1 - edge) * std::tanh(over / (1 - edge)), value);
}

double peak(const Sound& sound) {
    double most = 0;
    for (double value : sound) most = std::max(most, std::abs(value));
    return most;
}

double corner(double turn, double step) {       // rounds the edge of a saw, whose overtones would fold back otherwise
    if (turn < step) return 2 * (turn / step) - (turn / step) * (turn / step) - 1;
    if (turn > 1 - step) return ((turn - 1) / step) * ((turn - 1) / step) + 2 * ((turn - 1) / step) + 1;
    return 0;
}
double saw(double turn, double step) { return 2 * turn - 1 - corner(turn, step); }

double wave(Layer::Wave form, double turn, double step) {       // turn: 0 to 1
    switch (form) {
        case Layer::triangle: return 1 - 4 * std::abs(turn - 0.5);
        case Layer::square: return saw(turn, step) - saw(std::fmod(turn + 0.5, 1), step);
        case Layer::saw: return saw(turn, step);
        default: return std::sin(tau * turn);
    }
}

double loudest(const Sound& left, const Sound& right, double rate) {    // root mean square of the loudest tenth of a second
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

// The ear finds a voice by its overtones, of which the speech engine makes too few: a quarter of its energy is to lie above 3 kHz.
void brighten(Sound& voice, double rate) {
    double most = peak(voice), all = 0, above = 0;
    Sound over(voice.size());
    Filter high;
    high.tune(3000, 0.7, rate);
    for (size_t i = 0; i < voice.size(); ++i) {
        over[i] = high.step(voice[i] + 0.5 * most * std::tanh(4 * voice[i] / most)).high;
        all += voice[i] * voice[i];
        above += over[i] * over[i];
    }
    double loud = std::sqrt(all / 4 / std::max(above, 1e-9));
    for (size_t i = 0; i < voice.size(); ++i) voice[i] += over[i] * loud;
}

class Room {                                    // four echoes that feed each other; the ears hear different ones
public:
    Room(double seconds, double rate) {
        constexpr double lengths[] = {0.0297, 0.0371, 0.0411, 0.0437};
        for (size_t i = 0; i < 4; ++i) {
            lines[i].resize(size_t(lengths[i] * rate));
            keep[i] = std::pow(10, -3 * lengths[i] / seconds);
        }
        soft = 1 - std::exp(-tau * 4500 / rate);
    }
    std::array<double, 2> step(double in) {
        std::array<double, 4> out;
        for (size_t i = 0; i < 4; ++i) out[i] = dull[i] += soft * (lines[i][place % lines[i].size()] * keep[i] - dull[i]);
        double sum = (out[0] + out[1] + out[2] + out[3]) / 2;
        for (size_t i = 0; i < 4; ++i) lines[i][place % lines[i].size()] = in + out[i] - sum;
        ++place;
        return {out[0] - out[2], out[1] - out[3]};
    }

private:
    std::array<Sound, 4> lines;
    std::array<double, 4> keep, dull{};
    double soft;
    size_t place = 0;
};

// The note that a recipe plays where it is used as an instrument.
struct Played {
    Glide pitch;
    double length = 0, fades = 1;               // so many times as long as written
};

class Player {
public:
    Player(const Recipe& recipe, const std::string& name, bool english, double rate)
        : recipe(recipe), name(name), english(english), rate(rate), chance(unsigned(std::hash<std::string>()(name))) {}     // the same sound each time

    Sound play(const Layer& layer, const Played& played = {}, const Sound& before = {}) {
        Sound out;
        std::map<std::pair<double, double>, Sound> known;           // a tune comes back to its notes
        double every = layer.every.at(0), loose = layer.loose.at(0) / 100, count = 0;
        for (int i = 0; i < int(layer.times.at(0)); ++i)
            for (auto& written : layer.notes) {
                Played note{pitch(written, played), written.length ? written.length : length(layer.hold, played), played.fades};
                double at = layer.at.at(0) + written.at + every * std::max(0.0, count++ + loose * any());
                stray = std::pow(2, loose * any());
                if (layer.tune) {
                    auto& sound = known[{note.pitch.at(0), note.length}];
                    if (sound.empty()) sound = once(layer, note, before);
                    add(out, sound, samples(at + 0.006 * (1 + any())), gain(-1.5 * (1 + any())));       // played by hand
                } else add(out, once(layer, note, before), samples(at), gain(-20 * loose * std::abs(any())));
            }
        double most = layer.tune ? 3 * loudest(out, out, rate) : peak(out), loud = 0;           // whatever the filters took
        most = std::max(most, 1e-6);
        for (size_t i = 0; i < out.size(); ++i) {
            if (i % span == 0) loud = gain(layer.level.at(double(i) / double(out.size()))) / most;
            out[i] *= loud;
        }
        if (layer.echo) echo(out, layer.echo.at(0));
        return out;
    }

private:
    const Recipe& recipe;
    const std::string& name;
    bool english;
    double rate, stray = 1;
    std::minstd_rand chance;

    double any() { return chance() / double(chance.max()) * 2 - 1; }
    size_t samples(double seconds) const { return size_t(seconds * rate); }
    static double length(const Glide& figure, const Played& played) { return figure.at(0) * (figure.relative ? played.length : 1); }

    static Glide pitch(const Note& written, const Played& played) {
        if (!written.pitch) return played.pitch;
        if (!written.pitch.relative) return written.pitch;
        Glide out = written.pitch;
        out.relative = false;
        if (out.stops.size() == 1) out.stops.resize(played.pitch.stops.size(), out.stops[0]);
        for (size_t i = 0; i < out.stops.size(); ++i) out.stops[i] *= played.pitch.at(double(i) / std::max(1.0, double(out.stops.size() - 1)));
        return out;
    }

    void echo(Sound& sound, double seconds) const {
        Sound first = sound;
        for (int i = 1; i < 5; ++i) add(sound, first, samples(seconds * i), gain(-9 * i));
    }

    Sound once(const Layer& layer, const Played& note, const Sound& before) {
        Sound out;
        if (layer.wave == Layer::recipe) out = instrument(*layer.plays, note, layer.fade.at(0));
        else if (layer.wave == Layer::words) {
            out = speak(speaker(layer), layer.says[english], english, int(rate));
            brighten(out, rate);
        }
        else if (layer.wave == Layer::all) out = before;
        else return wave(layer, note);
        if (layer.wave != Layer::recipe) out.resize(out.size() + samples(layer.fade.at(0)));            // rings on
        filter(out, layer, note);
        double rise = layer.rise.at(0) * rate;
        for (size_t i = 0; i < out.size() && double(i) < rise; ++i) out[i] *= double(i) / rise;
        return out;
    }

    Sound instrument(const Recipe& instrument, Played note, double fade) {
        double longest = 0;
        for (auto& part : instrument.layers) longest = std::max(longest, part.fade.at(0));
        if (fade) note.fades = fade / longest;
        Sound out;
        for (auto& part : instrument.layers)
            if (part.wave == Layer::all) out = play(part, note, out);
            else add(out, play(part, note), 0);
        return out;
    }

    const Recipe& speaker(const Layer& layer) const {
        if (layer.plays) return *layer.plays;
        for (auto& [begin, speaker] : recipe.cast)
            if (name.starts_with(begin)) return *speaker;
        throw std::invalid_argument("nobody is there to speak");
    }

    Sound wave(const Layer& layer, const Played& note) {            // what has no course of its own
        double rise = layer.rise ? layer.rise.at(0) : 0.002, fade = (layer.fade ? layer.fade.at(0) : 0.1) * note.fades;
        double hold = layer.tune ? note.length : length(layer.hold, note);
        Sound out(samples(layer.steady ? recipe.loop : rise + hold + fade));
        if (layer.wave == Layer::noise) std::ranges::generate(out, [this] { return any(); });
        else if (layer.wave == Layer::string) pluck(out, layer, note, fade);
        else turn(out.size(), layer.steady, [&](size_t i) { return hertz(layer, note, i, out.size()) / rate; },
                 [&](size_t i, double turn, double step) { out[i] = ::wave(layer.wave, turn, step); });
        filter(out, layer, note);
        if (layer.steady) return out;
        for (size_t i = 0; i < out.size(); ++i) {                   // rises in a line, holds, fades by 60 dB
            double t = double(i) / rate, part = (t - rise - hold) / fade;
            if (t < rise) out[i] *= t / rise;
            else if (part > 0) out[i] *= (layer.wave == Layer::string ? 1 : std::exp(-6.9 * part)) * (1 - part);
        }
        return out;
    }

    double hertz(const Layer& layer, const Played& note, size_t i, size_t length) const {
        double part = double(i) / double(length), t = double(i) / rate, sway = layer.sway.at(part);
        if (sway) sway *= std::min(1.0, t * 3) * std::sin(tau * 5.3 * t);
        return note.pitch.at(part) * stray * std::pow(2, sway / 12);
    }

    // Goes round, so many turns a sample. What is steady makes whole turns, so that its end meets its beginning.
    template <typename Step, typename Use> static void turn(size_t length, bool steady, Step stepAt, Use use) {
        double turns = 0, fit = 1, place = 0, step = 0;
        for (size_t i = 0; steady && i < length; i += span) turns += stepAt(i) * double(std::min(span, length - i));
        if (steady) fit = std::max(1.0, std::round(turns)) / turns;
        for (size_t i = 0; i < length; ++i) {
            if (i % span == 0) step = std::min(0.45, stepAt(i) * fit);
            use(i, place, step);
            place += step;
            if (place >= 1) place -= 1;
        }
    }

    void pluck(Sound& out, const Layer& layer, const Played& note, double fade) const {     // a bump runs round and loses its edge on the way
        constexpr size_t size = 4096;
        std::array<double, size> line{};
        double first = rate / hertz(layer, note, 0, 1), width = std::max(3.0, first / 14), last = 0, way = 1, loss = 0, keep = 1;
        size_t whole = 0;
        auto bump = [&](double at) { return at > 0 && at < width ? 0.5 - 0.5 * std::cos(tau * at / width) : 0; };
        for (size_t i = 0; i < out.size(); ++i) {
            if (i % span == 0) {
                double pitch = std::max(hertz(layer, note, i, out.size()), rate / (size - 8));
                loss = std::clamp(60 / pitch, 0.02, 0.4);
                keep = std::pow(10, -3 / (pitch * fade));
                whole = size_t(rate / pitch - loss) - 1;
                way = rate / pitch - loss - double(whole);          // 1 to 2: the four points round it keep the edge sharp
            }
            auto past = [&](size_t by) { return line[(i + size - whole - by) % size]; };
            double value = -past(0) * (way - 1) * (way - 2) * (way - 3) / 6 + past(1) * way * (way - 2) * (way - 3) / 2 -
                           past(2) * way * (way - 1) * (way - 3) / 2 + past(3) * way * (way - 1) * (way - 2) / 6;
            value = keep * ((1 - loss) * value + loss * last);
            last = value;
            out[i] = line[i % size] = value + bump(double(i)) - bump(double(i) - first * 0.13);
        }
    }

    double figure(const Glide& glide, const Played& note, double part) const {
        return glide.at(part) * (glide.relative ? note.pitch.at(part) : 1) * stray;
    }

    void filter(Sound& sound, const Layer& layer, const Played& note) const {
        Filter low, high;
        std::vector<Filter> bands(layer.band.size());
        for (int round = layer.steady ? 0 : 1; round < 2; ++round)              // the first round only finds out how the end goes on
            for (size_t i = 0; i < sound.size(); ++i) {
                if (i % span == 0) {
                    double part = double(i) / double(sound.size()), narrow = layer.narrow.at(part);
                    if (layer.low) low.tune(figure(layer.low, note, part), narrow, rate);
                    if (layer.high) high.tune(figure(layer.high, note, part), narrow, rate);
                    for (size_t b = 0; b < bands.size(); ++b) bands[b].tune(figure(layer.band[b], note, part), narrow, rate);
                }
                double value = sound[i], sum = 0;
                if (layer.low) value = low.step(value).low;
                if (layer.high) value = high.step(value).high;
                for (auto& band : bands) sum += band.step(value).band;
                if (round) sound[i] = bands.empty() ? value : sum;
            }
        if (layer.pulse)
            turn(sound.size(), layer.steady, [&](size_t i) { return layer.pulse.at(double(i) / double(sound.size())) / rate; },
                [&](size_t i, double turn, double) { sound[i] *= 0.5 - 0.5 * std::cos(tau * turn); });
    }
};

using Ears = std::array<Sound, 2>;              // only the first where both hear the same

void addRoom(Ears& ears, const Recipe& recipe, double rate, bool round) {
    Room room(recipe.room, rate);
    size_t length = ears[0].size();
    if (!round)
        for (auto& ear : ears)
            if (!ear.empty()) ear.resize(length + size_t(recipe.room * 0.7 * rate));
    Ears dry = ears;
    for (int again = round ? 0 : 1; again < 2; ++again)
        for (size_t i = 0; i < ears[0].size(); ++i) {
            auto back = room.step(0.3 * (dry[0][i] + (dry[1].empty() ? 0 : dry[1][i])));
            if (!again) continue;
            for (size_t ear = 0; ear < 2; ++ear)
                if (!ears[ear].empty()) ears[ear][i] += back[ear];
        }
}

void repeat(Layer& layer, double length) {              // a short tune accompanies a long one
    auto notes = layer.notes;
    double times = std::round(length / layer.tune);
    if (std::abs(times * layer.tune - length) > 1e-6) throw std::invalid_argument("its tunes don't end together");
    for (double i = 1; i < times; ++i)
        for (Note note : notes) {
            note.at += i * layer.tune;
            layer.notes.push_back(note);
        }
}
}

Samples renderSound(const SoundRecipe& recipe, const std::string& name, bool english) {
    double rate = recipe.music ? 32000 : recipe.folder.starts_with("Voice") ? 24000 : 48000, length = recipe.loop;
    if (recipe.music)
        for (auto& layer : recipe.layers) length = std::max(length, layer.tune);
    Player player(recipe, name, english, rate);
    Ears ears;
    size_t which = size_t(std::ranges::find(recipe.names, name) - recipe.names.begin());
    for (Layer layer : recipe.layers) {
        if (layer.each) layer.notes = {layer.notes.at(which)};
        if (layer.wave == Layer::all) ears[0] = player.play(layer, {}, ears[0]);
        else {
            if (recipe.music && layer.tune) repeat(layer, length);
            Sound sound = player.play(layer);
            double side = layer.side.at(0);
            add(ears[0], sound, 0, std::sqrt(1 - side));
            if (recipe.music) add(ears[1], sound, 0, std::sqrt(1 + side));
        }
    }
    if (length)
        for (auto& ear : ears) fold(ear, size_t(length * rate));
    if (recipe.room) addRoom(ears, recipe, rate, length > 0);

    double loudness = loudest(ears[0], ears[recipe.music], rate);
    if (loudness < 1e-6) throw std::invalid_argument("nothing would be heard");
    double loud = gain(-20 - recipe.softer) / loudness;
    Samples out{recipe.music ? 2 : 1, int(rate), {}};
    for (size_t i = 0, end = length ? ears[0].size() : heard(ears[0], 0.001 / loud); i < end; ++i)
        for (int ear = 0; ear < out.channels; ++ear) {
            double value = ears[size_t(ear)][i] * loud;
            if (std::abs(value) >= 2) throw std::invalid_argument("so short and loud that it would crackle: let it fade longer or be softer");
            out.data.push_back(short(std::lround(rounded(value) * 32767)));
        }
    return out;
}
