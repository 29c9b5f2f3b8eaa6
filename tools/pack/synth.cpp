#include "synth.hpp"

#include "acoustics.hpp"

#include <algorithm>
#include <map>
#include <random>
#include <stdexcept>

using namespace acoustics;

namespace {
using Recipe = SoundRecipe;
using Layer = Recipe::Layer;
using Glide = Recipe::Glide;

constexpr size_t span = 16;                     // samples for which a gliding figure stands still

// The note that a layer plays just now.
struct Played {
    Glide pitch;
    double length = 0;                          // seconds
    double fades = 1;                           // so many times as long as written
    double stray = 1;                           // by so much its filters are off
    std::filesystem::path recording = {};
    double from = 0;
};

double wave(Layer::Wave form, double turn, double step) {       // turn: 0 to 1
    switch (form) {
        case Layer::triangle: return 1 - 4 * std::abs(turn - 0.5);
        case Layer::square: return saw(turn, step) - saw(std::fmod(turn + 0.5, 1), step);
        case Layer::saw: return saw(turn, step);
        default: return std::sin(tau * turn);
    }
}

Glide times(Glide pitch, const Glide& other) {
    pitch.relative = false;
    if (pitch.stops.size() == 1) pitch.stops.resize(other.stops.size(), pitch.stops[0]);
    double last = std::max(1.0, double(pitch.stops.size() - 1));
    for (size_t i = 0; i < pitch.stops.size(); ++i) pitch.stops[i] *= other.at(double(i) / last);
    return pitch;
}

struct Recording {
    Sound data;
    int rate = 0;
};

Recording readRecording(const std::filesystem::path& file) {        // for one ear, from where something is heard
    auto samples = readSound(file);
    if (!samples) throw std::invalid_argument(file.string() + " can't be read");
    Recording out{{}, samples->rate};
    size_t channels = size_t(samples->channels);
    for (size_t i = 0; i + channels <= samples->data.size(); i += channels)
        out.data.push_back((samples->data[i] + samples->data[i + channels - 1]) / 65536.0);
    double least = peak(out.data) / 100;
    out.data.erase(out.data.begin(), std::ranges::find_if(out.data, [&](double value) { return std::abs(value) > least; }));
    if (out.data.empty()) throw std::invalid_argument(file.string() + " is silent");
    return out;
}

class Player {
public:
    Player(const Recipe& recipe, const std::string& name, bool english, double rate)
        : recipe(recipe), name(name), english(english), rate(rate), chance(unsigned(std::hash<std::string>()(name))) {}

    // All notes of a layer. As part of an instrument it gets the note that the instrument plays, as "all" what has sounded before.
    Sound play(const Layer& layer, const Played& asked = {}, const Sound& before = {}) {
        Sound out;
        out.reserve(samples(layer.tune * 1.1));
        std::map<std::pair<double, double>, Sound> known;           // a tune comes back to its notes
        double every = layer.every.at(0), loose = layer.loose.at(0) / 100, count = 0;
        for (int i = 0; i < int(layer.times.at(0)); ++i)
            for (auto& written : layer.notes) {
                double at = layer.at.at(0) + written.at + every * std::max(0.0, count++ + loose * any());
                double stray = std::pow(2, loose * any()), softer = loose * std::abs(any());
                Played note = asked;
                if (written.pitch) note.pitch = written.pitch.relative ? times(written.pitch, asked.pitch) : written.pitch;
                note.pitch = times(note.pitch, stray);
                note.length = written.length ? written.length : layer.hold.at(0) * (layer.hold.relative ? asked.length : 1);
                note.stray *= stray;
                note.recording = written.recording;
                note.from = written.from;
                if (layer.tune) {
                    auto& sound = known[{note.pitch.at(0), note.length}];
                    if (sound.empty()) sound = once(layer, note, before);
                    add(out, sound, samples(at + 0.006 * (1 + any())), gain(-1.5 * (1 + any())));       // played by hand
                } else add(out, once(layer, note, before), samples(at), gain(-20 * softer));
            }
        return levelled(out, layer);
    }

private:
    const Recipe& recipe;
    const std::string& name;
    bool english;
    double rate;
    std::minstd_rand chance;                    // the same for a name each time
    std::map<std::filesystem::path, Recording> recordings;

    double any() { return chance() / double(chance.max()) * 2 - 1; }
    size_t samples(double seconds) const { return size_t(seconds * rate); }

    Sound levelled(Sound& sound, const Layer& layer) const {        // whatever the filters took
        double most = std::max(layer.tune ? 3 * loudest(sound, sound, rate) : peak(sound), 1e-6), loud = 0;
        for (size_t i = 0; i < sound.size(); ++i) {
            if (i % span == 0) loud = gain(layer.level.at(double(i) / double(sound.size()))) / most;
            sound[i] *= loud;
        }
        if (!layer.echo) return sound;
        Sound out = sound;
        for (int i = 1; i < 5; ++i) add(out, sound, samples(layer.echo.at(0) * i), gain(-9 * i));
        return out;
    }

    Sound once(const Layer& layer, const Played& note, const Sound& before) {
        Sound out;
        switch (layer.wave) {
            case Layer::recipe: out = instrument(*layer.plays, note, layer.fade.at(0)); break;
            case Layer::words: out = voice(layer); break;
            case Layer::all: out = before; break;
            case Layer::recorded: out = recording(layer, note); break;
            default: return swing(layer, note);
        }
        if (layer.wave == Layer::words || layer.wave == Layer::all) out.resize(out.size() + samples(layer.fade.at(0)));            // rings on
        filter(out, layer, note);
        double rise = (layer.rise || layer.steady || layer.wave == Layer::all ? layer.rise.at(0) : 0.002) * rate;        // a recording that begins within a wave would click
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
            else add(out, play(part, note));
        return out;
    }

    // To its end, or as long as it is held; then it fades.
    Sound recording(const Layer& layer, const Played& note) {
        auto& whole = recordings[note.recording];
        if (whole.data.empty()) whole = readRecording(note.recording);
        size_t from = std::min(whole.data.size() - 1, size_t(note.from * whole.rate));
        Sound out = stretched({whole.data.begin() + long(from), whole.data.end()},
            [&](double part) { return note.pitch.at(part) * layer.pitch.at(part) * whole.rate / rate; });
        size_t fade = samples(layer.fade ? layer.fade.at(0) : 0.01);
        if (layer.hold) out.resize(std::min(out.size(), samples(layer.rise.at(0) + layer.hold.at(0)) + fade));
        if (layer.steady) return circled(out, samples(recipe.loop), samples(0.4));
        fade = std::min(fade, out.size());
        for (size_t i = 0; i < fade; ++i) out[out.size() - 1 - i] *= double(i) / double(fade);
        return out;
    }

    Sound voice(const Layer& layer) const {
        const Recipe* speaker = layer.plays;
        for (auto& [begin, somebody] : recipe.cast)
            if (!speaker && name.starts_with(begin)) speaker = somebody;
        if (!speaker) throw std::invalid_argument("nobody is there to speak");
        bool translated = english && !layer.says[1].empty();
        Sound out = speak(*speaker, layer.says[translated], translated, int(rate));
        brighten(out, rate, 0.25);
        return out;
    }

    Sound swing(const Layer& layer, const Played& note) {           // a wave, noise or a string
        double rise = layer.rise ? layer.rise.at(0) : 0.002, fade = (layer.fade ? layer.fade.at(0) : 0.1) * note.fades;
        Sound out(samples(layer.steady ? recipe.loop : rise + note.length + fade));
        if (layer.wave == Layer::noise) std::ranges::generate(out, [this] { return any(); });
        else if (layer.wave == Layer::string) pluck(out, layer, note, fade);
        else if (layer.wave == Layer::instrument)
            out = playInstrument(layer.font, layer.preset, [&](size_t i) { return hertz(layer, note, i, out.size()); }, out.size(), int(rate));
        else {
            auto step = [&](size_t i) { return hertz(layer, note, i, out.size()) / rate; };
            turn(out.size(), layer.steady, step, [&](size_t i, double turn, double by) { out[i] = wave(layer.wave, turn, by); });
        }
        filter(out, layer, note);
        bool fadesAlone = layer.wave == Layer::string || layer.wave == Layer::instrument;
        for (size_t i = 0; !layer.steady && i < out.size(); ++i) {  // rises in a line, holds, fades by 60 dB
            double t = double(i) / rate, part = (t - rise - note.length) / fade;
            if (t < rise) out[i] *= t / rise;
            else if (part > 0) out[i] *= (fadesAlone ? 1 : std::exp(-6.9 * part)) * (1 - part);
        }
        return out;
    }

    double hertz(const Layer& layer, const Played& note, size_t i, size_t length) const {
        double part = double(i) / double(length), t = double(i) / rate, sway = layer.sway.at(part);
        if (sway) sway *= std::min(1.0, t * 3) * std::sin(tau * 5.3 * t);
        return note.pitch.at(part) * std::pow(2, sway / 12);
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

    // A bump runs to and fro on the string and loses its edge on the way.
    void pluck(Sound& out, const Layer& layer, const Played& note, double fade) const {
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
            last = keep * ((1 - loss) * value + loss * last);
            out[i] = line[i % size] = last + bump(double(i)) - bump(double(i) - first * 0.13);
        }
    }

    void filter(Sound& sound, const Layer& layer, const Played& note) const {
        Filter low, high;
        std::vector<Filter> bands(layer.band.size());
        for (int round = layer.steady ? 0 : 1; round < 2; ++round)  // the first round only finds out how the end goes on
            for (size_t i = 0; i < sound.size(); ++i) {
                if (i % span == 0) {
                    double part = double(i) / double(sound.size()), narrow = layer.narrow.at(part);
                    auto figure = [&](const Glide& glide) { return glide.at(part) * (glide.relative ? note.pitch.at(part) : note.stray); };
                    if (layer.low) low.tune(figure(layer.low), narrow, rate);
                    if (layer.high) high.tune(figure(layer.high), narrow, rate);
                    for (size_t b = 0; b < bands.size(); ++b) bands[b].tune(figure(layer.band[b]), narrow, rate);
                }
                double value = sound[i], sum = 0;
                if (layer.low) value = low.step(value).low;
                if (layer.high) value = high.step(value).high;
                for (auto& band : bands) sum += band.step(value).band;
                if (round) sound[i] = bands.empty() ? value : sum;
            }
        auto step = [&](size_t i) { return layer.pulse.at(double(i) / double(sound.size())) / rate; };
        auto swell = [&](size_t i, double turn, double) { sound[i] *= 0.5 - 0.5 * std::cos(tau * turn); };
        if (layer.pulse) turn(sound.size(), layer.steady, step, swell);
        if (layer.bright) brighten(sound, rate, layer.bright.at(0) / 100);
    }
};

using Ears = std::array<Sound, 2>;              // only the first where both hear the same

void addRoom(Ears& ears, double seconds, double rate, bool round) {
    if (!round)
        for (auto& ear : ears)
            if (!ear.empty()) ear.resize(ear.size() + size_t(seconds * 0.7 * rate));
    Room room(seconds, rate);
    Ears dry = ears;
    for (int again = round ? 0 : 1; again < 2; ++again)             // what goes round rings on from its end into its beginning
        for (size_t i = 0; i < dry[0].size(); ++i) {
            auto back = room.step(0.3 * (dry[0][i] + (dry[1].empty() ? 0 : dry[1][i])));
            for (size_t ear = 0; again && ear < 2; ++ear)
                if (!ears[ear].empty()) ears[ear][i] += back[ear];
        }
}

void repeat(Layer& layer, double length) {      // a short tune accompanies a long one
    auto notes = layer.notes;
    double times = std::round(length / layer.tune);
    if (std::abs(times * layer.tune - length) > 1e-6) throw std::invalid_argument("its tunes don't end together");
    for (double i = 1; i < times; ++i)
        for (auto note : notes) {
            note.at += i * layer.tune;
            layer.notes.push_back(note);
        }
}

Samples levelled(const Ears& ears, const Recipe& recipe, double rate, bool round) {
    double loudness = loudest(ears[0], ears[recipe.music], rate), loud = gain(-20 - recipe.softer) / loudness;
    if (loudness < 1e-6) throw std::invalid_argument("nothing would be heard");
    Samples out{recipe.music ? 2 : 1, int(rate), {}};
    for (size_t i = 0, end = round ? ears[0].size() : heard(ears[0], 0.0003 / loud); i < end; ++i)
        for (size_t ear = 0; ear < size_t(out.channels); ++ear) {
            double value = ears[ear][i] * loud;
            if (std::abs(value) >= 2) throw std::invalid_argument("so short and loud that it would crackle: let it fade longer");
            out.data.push_back(short(std::lround(rounded(value) * 32767)));
        }
    return out;
}
}

Samples renderSound(const SoundRecipe& recipe, const std::string& name, bool english) {
    double rate = recipe.music ? 32000 : recipe.folder.starts_with("Voice") ? 24000 : 48000, length = recipe.loop;
    for (auto& layer : recipe.layers)
        if (recipe.music) length = std::max(length, layer.tune);
    size_t which = size_t(std::ranges::find(recipe.names, name) - recipe.names.begin());
    Player player(recipe, name, english, rate);
    Ears ears;
    for (Layer layer : recipe.layers) {
        if (layer.wave == Layer::all) {
            for (auto& ear : ears)
                if (!ear.empty()) ear = player.play(layer, {}, ear);
            continue;
        }
        if (layer.each) layer.notes = {layer.notes[which]};
        if (recipe.music && layer.tune) repeat(layer, length);
        Sound sound = player.play(layer);
        add(ears[0], sound, 0, std::sqrt(1 - layer.side.at(0)));
        if (recipe.music) add(ears[1], sound, 0, std::sqrt(1 + layer.side.at(0)));
    }
    for (auto& ear : ears)
        if (length) fold(ear, size_t(length * rate));
    if (recipe.room) addRoom(ears, recipe.room, rate, length > 0);
    return levelled(ears, recipe, rate, length > 0);
}
