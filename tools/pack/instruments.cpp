// Instruments that somebody has recorded note by note: a sound font, played by FluidSynth.
#include "synth.hpp"

#include <algorithm>
#include <cmath>
#include <fluidsynth.h>
#include <map>
#include <stdexcept>

namespace {
constexpr int velocity = 100, widest = 24;                      // semitones by which a note may glide
constexpr size_t span = 64;                                     // samples for which it stands still

// Owns one FluidSynth with its font loaded and plays single notes on it, one after another. Each
// preset is given a channel when first used and keeps it.
class Synth {
public:
    Synth(const std::filesystem::path& file, int rate) : rate(rate) {
        for (int level : {FLUID_WARN, FLUID_INFO}) fluid_set_log_function(level, nullptr, nullptr);
        // The settings must be complete before the synth is made from them, and may be deleted
        // only after it, as the destructor does.
        settings = new_fluid_settings();
        fluid_settings_setnum(settings, "synth.sample-rate", rate);
        for (auto* off : {"synth.reverb.active", "synth.chorus.active"}) fluid_settings_setint(settings, off, 0);
        fluid_settings_setint(settings, "synth.dynamic-sample-loading", 1);         // only of those that play
        fluid_settings_setint(settings, "synth.midi-channels", 64);
        synth = new_fluid_synth(settings);
        font = fluid_synth_sfload(synth, file.c_str(), 0);
    }
    ~Synth() {
        delete_fluid_synth(synth);
        delete_fluid_settings(settings);
    }

    std::vector<double> play(const std::string& preset, const std::function<double(size_t)>& hertz, size_t length) {
        int channel = channelOf(preset);
        // From hertz to MIDI keys, with fractions: 440 is 69, 880 is 81. The pitch must be above
        // 0.
        auto step = [](double pitch) { return 69 + 12 * std::log2(pitch / 440); };
        int key = std::clamp(int(std::lround(step(hertz(0)))), 0, 127);
        std::vector<float> left(span), right(span);
        std::vector<double> out;
        out.reserve(length + span);
        for (size_t i = 0; i < length; i += span) {
            // The wheel rests at 8192, and its full way is 24 semitones: 12 above the key gives
            // 12288. It also carries the fraction that rounding to a key left over. A glide beyond
            // the range stays at its end.
            double bend = 8192 * (1 + (step(hertz(i)) - key) / widest);
            fluid_synth_pitch_bend(synth, channel, std::clamp(int(std::lround(bend)), 0, 16383));
            // Only after the first bend, so that the note doesn't start at the wheel's old
            // position.
            if (!i) fluid_synth_noteon(synth, channel, key, velocity);
            fluid_synth_write_float(synth, span, left.data(), 0, 1, right.data(), 0, 1);
            for (size_t k = 0; k < span; ++k) out.push_back(left[k] + right[k]);
        }
        // Ends the note at once; otherwise its rest would sound in the next one on this channel.
        // Then up to 63 samples are cut off, as only whole spans were rendered.
        fluid_synth_all_sounds_off(synth, channel);
        out.resize(length);
        return out;
    }

    const int rate;

private:
    fluid_settings_t* settings;
    fluid_synth_t* synth;
    int font;
    std::map<std::string, int> channels;        // each instrument keeps its own, and so its samples

    int channelOf(const std::string& preset) {
        if (auto known = channels.find(preset); known != channels.end()) return known->second;
        int channel = int(channels.size());
        auto* all = fluid_synth_get_sfont_by_id(synth, font);
        // If the font couldn't be loaded, all is null, the loop is skipped and the exception below
        // tells of it.
        if (all) fluid_sfont_iteration_start(all);
        while (auto* next = all ? fluid_sfont_iteration_next(all) : nullptr)
            if (preset == fluid_preset_get_name(next)) {
                fluid_synth_program_select(synth, channel, font, fluid_preset_get_banknum(next), fluid_preset_get_num(next));
                fluid_synth_pitch_wheel_sens(synth, channel, widest);
                // Noted only once the preset is found, so an unknown name doesn't use up a
                // channel.
                return channels[preset] = channel;
            }
        throw std::invalid_argument("there is no instrument \"" + preset + "\"");
    }
};
}

std::vector<double> playInstrument(const std::filesystem::path& font, const std::string& preset, const std::function<double(size_t)>& hertz,
    size_t length, int rate) {
    // One for each thread, because a note changes the state of the synth while it is rendered.
    // Another rate needs a new one, since the rate is fixed when the synth is made.
    thread_local std::unique_ptr<Synth> synth;                  // its samples are read once
    if (!synth || synth->rate != rate) synth = std::make_unique<Synth>(font, rate);
    return synth->play(preset, hertz, length);
}
