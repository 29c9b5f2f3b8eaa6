// Listens to the packed sounds, as far as a program can.
#include "pack.hpp"
#include "platform/sound_file.hpp"
#include "recipe.hpp"
#include "tables.hpp"

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <complex>
#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <sstream>
#include <thread>

namespace fs = std::filesystem;

namespace {
constexpr double alike = 0.95, alikeSteps = 0.85;           // correlation of two sounds that are hard to tell apart
constexpr double level = -20, tolerance = 1;                // dB
constexpr double bright = 0.1, brightFrom = 3000;           // so much of the energy lies so high, else nobody hears where it is
constexpr double played = 0.1, playedFrom = 350;            // so much lies above what a phone's speaker leaves out, else nobody hears it there
constexpr double longestPause = 2;                          // seconds in which a landmark may be silent
constexpr double leap = 0.01, start = 0.01;                 // a sound that begins with a larger one than any in its first 10 ms clicks

constexpr size_t bands = 24, window = 1024;
constexpr double lowest = 100, highest = 14000, step = 0.01, silence = -60;
using Bands = std::array<float, bands>;

// What listen finds out about one packed sound. An empty picture means that no samples could be
// read, and checkAlone reports that. recipe points into the list of recipes, which has to outlive
// this.
struct Heard {
    const SoundRecipe* recipe;
    std::string name;                           // "Sound/System/edge"
    std::vector<Bands> picture = {};            // a row each 10 ms, in dB below the loudest
    double loud = -200, pause = 0;              // dB in the loudest tenth of a second; seconds
    double above = 0, played = 0;               // parts of the energy: above 3 kHz, and what a phone's speaker plays
    bool clicks = false;                        // where it begins
};

void transform(std::vector<std::complex<double>>& a) {      // Fourier's, in place; the length is a power of two
    // Puts the values in the order of their reversed indices, which the loops below rely on: of 8
    // values, 1 (001) changes places with 4 (100). j counts along with its carry running downwards
    // from the top bit; i < j keeps a pair from being swapped back.
    for (size_t i = 1, j = 0; i < a.size(); ++i) {
        size_t bit = a.size() / 2;
        for (; j & bit; bit /= 2) j ^= bit;
        j ^= bit;
        if (i < j) std::swap(a[i], a[j]);
    }
    // Joins neighbouring spectra of half the length into one, until a single one is left. odd has
    // to be computed first, since both halves are overwritten.
    for (size_t length = 2; length <= a.size(); length *= 2) {
        auto turn = std::polar(1.0, -2 * M_PI / double(length));
        for (size_t i = 0; i < a.size(); i += length) {
            std::complex<double> w = 1;
            for (size_t k = i; k < i + length / 2; ++k, w *= turn) {
                auto odd = a[k + length / 2] * w;
                a[k + length / 2] = a[k] - odd;
                a[k] += odd;
            }
        }
    }
}

// Compares the first sample of each channel, which is a leap from silence, with the largest step
// between neighbours of the same channel after it. A start at 5000 with steps of at most 600 is a
// click; a start of up to 327 never is, however smooth the rest.
bool clicks(const Samples& samples) {           // it begins within a wave
    size_t channels = size_t(samples.channels), first = std::min(samples.data.size(), size_t(start * samples.rate) * channels);
    int begins = 0, steepest = int(leap * 32768);
    for (size_t i = 0; i < first; ++i)
        if (i < channels) begins = std::max(begins, std::abs(samples.data[i]));
        else steepest = std::max(steepest, std::abs(samples.data[i] - samples.data[i - channels]));
    return begins > steepest;
}

void listen(Heard& sound, const Samples& samples) {
    sound.clicks = clicks(samples);
    size_t channels = size_t(samples.channels), count = samples.data.size() / channels, hop = size_t(step * samples.rate);
    std::vector<std::array<double, bands>> rows;
    std::vector<double> power;                  // of each 10 ms
    std::vector<std::complex<double>> spectrum(window);
    double all = 0, above = 0, high = 0, most = 1e-12;
    for (size_t at = 0; at < count; at += hop) {
        double sum = 0;
        // Loudness counts all channels. The last row may have fewer samples but is divided by a
        // full hop, as if silence followed.
        for (size_t i = at * channels; i < std::min(at + hop, count) * channels; ++i) sum += std::pow(samples.data[i] / 32768.0, 2);
        power.push_back(sum / double(hop * channels));
        for (size_t i = 0; i < window; ++i) {
            // The spectrum hears the first channel only. Its window is independent of the hop, so
            // it may reach into the following rows; beyond the end it sees zeros.
            double value = at + i < count ? samples.data[(at + i) * channels] / 32768.0 : 0;
            spectrum[i] = value * (0.5 - 0.5 * std::cos(2 * M_PI * double(i) / window));
        }
        transform(spectrum);
        auto& row = rows.emplace_back();
        // Starts at 1: frequency 0 is no sound, and its logarithm would be minus infinity.
        for (size_t i = 1; i < window / 2; ++i) {
            double hertz = double(i) * samples.rate / window, energy = std::norm(spectrum[i]);
            all += energy;
            if (hertz > brightFrom) above += energy;
            if (hertz > playedFrom) high += energy;
            // 1000 Hz gives 11.18 and so lands in band 11. What lies below 100 Hz or above 14 kHz
            // is counted in the outermost bands.
            double band = std::log(hertz / lowest) / std::log(highest / lowest) * bands;
            row[size_t(std::clamp(band, 0.0, bands - 1.0))] += energy;
        }
        most = std::max(most, *std::ranges::max_element(row));
    }
    sound.above = above / std::max(all, 1e-12), sound.played = high / std::max(all, 1e-12);
    double quiet = 0, tenth = 0;
    // A second pass, because the picture is relative to the loudest band of the whole sound, which
    // is known only now.
    for (size_t i = 0; i < rows.size(); ++i) {
        for (auto& picture = sound.picture.emplace_back(); double& energy : rows[i])
            picture[size_t(&energy - rows[i].data())] = float(std::max(silence, 10 * std::log10(energy / most + 1e-12)));
        // The sum of the last ten rows, a tenth of a second. It is divided by ten even when there
        // are fewer, so an even tone of 50 ms measures 3 dB quieter than a long one.
        tenth += power[i] - (i >= 10 ? power[i - 10] : 0);
        sound.loud = std::max(sound.loud, 10 * std::log10(tenth / 10 + 1e-12));
        // A row is a pause if none of its bands comes within 40 dB of the loudest; each such row
        // in succession adds 10 ms.
        quiet = *std::ranges::max_element(sound.picture.back()) > -40 ? 0 : quiet + step;
        sound.pause = std::max(sound.pause, quiet);
    }
}

// Pearson's: 1 if both pictures rise and fall together, around 0 if they have nothing in common.
// The shorter sound is continued with silence, so a difference in length makes two sounds less
// alike.
double correlation(const Heard& a, const Heard& b) {        // of their pictures, from the first moment to the last of both
    Bands still;
    still.fill(float(silence));
    double n = 0, x = 0, y = 0, xx = 0, yy = 0, xy = 0;
    for (size_t i = 0; i < std::max(a.picture.size(), b.picture.size()); ++i) {
        auto &p = i < a.picture.size() ? a.picture[i] : still, &q = i < b.picture.size() ? b.picture[i] : still;
        for (size_t k = 0; k < bands; ++k) {
            ++n;
            x += p[k], y += q[k];
            xx += p[k] * p[k], yy += q[k] * q[k], xy += p[k] * q[k];
        }
    }
    return (xy - x * y / n) / std::sqrt((xx - x * x / n) * (yy - y * y / n));
}

using Folders = std::map<std::string, std::vector<Heard>>;

Folders listenToAll(Pack& pack, const SoundRecipes& recipes) {
    Folders folders;
    for (auto& recipe : recipes)
        for (auto& name : recipe.names)
            if (!recipe.folder.empty()) folders[recipe.folder].push_back({&recipe, recipe.folder + "/" + name});
    // Pointers are gathered only after every sound has been added, since a growing vector would
    // move its elements and leave them dangling.
    std::vector<Heard*> all;
    for (auto& [folder, sounds] : folders)
        for (auto& sound : sounds) all.push_back(&sound);
    std::atomic<size_t> next = 0;
    // Each thread draws the next index from the counter, so no sound is heard twice and each
    // thread writes only to its own, without a lock. The threads are declared after next and all
    // and are therefore joined before those vanish, and before the caller goes on.
    std::vector<std::jthread> ears;
    for (unsigned i = 0; i < std::thread::hardware_concurrency(); ++i)
        ears.emplace_back([&] {
            for (size_t i; (i = next++) < all.size();)
                if (auto file = soundFile(pack.out, all[i]->name))
                    if (auto samples = readSound(*file)) listen(*all[i], *samples);
        });
    return folders;
}

// Everything after the check for an empty picture relies on measurements; without a file they
// would still have their starting values, and faults would follow that mean nothing.
void checkAlone(Pack& pack, const Heard& sound) {
    auto fault = [&](const std::string& what) { pack.fault(sound.recipe->file, sound.recipe->line, sound.name + " " + what); };
    auto number = [](double value) { return std::to_string(value).substr(0, 4); };
    // A recipe that is softer by 6 aims at -26 dB; if it measures -24, off is 2 and beyond the
    // tolerance. A negative value means too quiet.
    double off = sound.loud - (level - sound.recipe->softer);
    if (sound.picture.empty()) return fault("is not packed");
    if (std::abs(off) > tolerance) fault("is " + number(off) + " dB louder than it should be");
    if (sound.recipe->placed && !sound.recipe->dull && sound.above < bright)
        fault("is too dull to tell where it is: only " + number(sound.above * 100) + " % of its energy lies above 3 kHz");
    bool goesRound = sound.recipe->loop || sound.recipe->music;
    if (!goesRound && sound.played < played) fault("can't be heard on a phone: only " + number(sound.played * 100) + " % of its energy lies above 350 Hz");
    if (!goesRound && sound.clicks) fault("begins with a click");
    if (sound.recipe->loop && sound.pause > longestPause) fault("pauses for " + number(sound.pause) + " seconds");
}

// Variants from one recipe may resemble each other and are skipped, as is music. The fault is put
// down to b, which is the later of the two in its folder.
void checkPair(Pack& pack, const Heard& a, const Heard& b) {
    if (a.recipe == b.recipe || a.recipe->music) return;
    double found = correlation(a, b);
    if (found > (a.recipe->folder == "Sound/Pace" ? alikeSteps : alike))
        pack.fault(b.recipe->file, b.recipe->line, b.name + " is hard to tell from " + a.name + ": " + std::to_string(found).substr(0, 4));
}

// Names of sounds that stand in code, maps and tables.
class Names {
public:
    Names(Pack& pack, const Folders& folders) : pack(pack) {
        for (auto& [folder, sounds] : folders)
            for (auto& sound : sounds) known.insert(sound.name);
    }

    // Has to run before the names are checked. Code may hold other pairs of this form; one counts
    // only if its second word is known music. Then "Music/jiayuan1" is known besides "Music/m7".
    void learnAliases(const fs::path& code) {               // {"jiayuan1", "m7"}: music has other names there
        const std::regex pair("\\{\"(\\w+)\", \"(\\w+)\"\\}");
        eachMatch(code, pair, [&](auto&, int, auto& match) {
            if (known.contains("Music/" + match.str(2))) known.insert("Music/" + match.str(1));
        });
    }

    void checkFiles(const fs::path& folder, const std::regex& names, const std::string& before) {
        eachMatch(folder, names, [&](auto& file, int line, auto& match) { check(file, line, before + match.str(1)); });
    }

    void checkTables() {
        for (auto& table : readTables(pack))
            for (auto& row : table.rows)
                for (size_t i = 0; i < row.cells.size(); ++i) {
                    auto& column = table.columns[i];
                    // A column without sounds yields an empty text, so the loop below has nothing
                    // to do.
                    std::istringstream cell(column.sound() ? row.cells[i] : "");
                    for (std::string name; std::getline(cell, name, ';');)
                        if (name != "0") check(table.file, row.line, std::string(column.refers).replace(column.refers.find('*'), 1, name));
                }
    }

private:
    Pack& pack;
    std::set<std::string> known;

    // Searches line by line, so a match can't span two lines; numbers start at 1 for the fault
    // messages. A folder that doesn't exist makes the iterator throw.
    template <typename Use> static void eachMatch(const fs::path& folder, const std::regex& pattern, Use use) {
        for (auto& entry : fs::recursive_directory_iterator(folder)) {
            if (!entry.is_regular_file() || entry.path().extension() == ".md") continue;
            std::ifstream in(entry.path());
            int number = 0;
            for (std::string line; std::getline(in, line);) {
                ++number;
                for (std::sregex_iterator match(line.begin(), line.end(), pattern), end; match != end; ++match)
                    use(entry.path(), number, *match);
            }
        }
    }

    void check(const fs::path& file, int line, const std::string& name) {       // what ends with "/" or has a "{" is the beginning of a name
        std::string begin = name.substr(0, name.find('{'));
        // The set is sorted, so if any name starts with begin, the first one not below it does.
        // "Sound/Pace/{}" is cut to "Sound/Pace/" and passes if any sound lies there; a whole name
        // must be found exactly.
        auto found = known.lower_bound(begin);
        bool whole = begin == name && !name.ends_with('/');
        if (found == known.end() || (whole ? *found != name : !found->starts_with(begin)))
            pack.fault(file, line, name + ": there is no recipe for this sound");
    }
};
}

// First the packed sounds are measured and judged, each against the earlier ones of its own
// folder, then every mention of a sound is looked up. recipes must live until the end because
// folders points into it.
void checkSounds(Pack& pack, const fs::path& code) {
    SoundSources sources(pack);
    auto recipes = readRecipes(pack, sources);
    auto folders = listenToAll(pack, recipes);
    for (auto& [folder, sounds] : folders)
        for (size_t i = 0; i < sounds.size(); ++i) {
            checkAlone(pack, sounds[i]);
            for (size_t k = 0; k < i; ++k) checkPair(pack, sounds[k], sounds[i]);
        }
    Names names(pack, folders);
    names.learnAliases(code);
    // The outer group takes the whole path, folder included, so nothing is put before it. Music is
    // mentioned without its folder and gets "Music/" in front.
    names.checkFiles(code, std::regex("\"((Sound|Voice)/[^\"]*)\""), "");
    names.checkFiles(code, std::regex("PlayBgMusic\\(\"([^\"]+)\""), "Music/");
    names.checkFiles(pack.content / "maps", std::regex("((Sound|Voice)/[^ \t`]+)"), "");
    names.checkFiles(pack.content / "maps", std::regex("music=([^ \t`]+)"), "Music/");
    names.checkTables();
}
