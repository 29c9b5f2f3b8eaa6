/*
 * Finds sound files by name and decodes or writes them with libsndfile. Whatever is read passes
 * playable first, so that the rate and the channels can be divided by and used for sizes. A sound
 * is decoded whole up to a limit, while endless music is read in portions from a handle that stays
 * open. What can't be played shows as no value, a length of 0 or empty data.
 */
#include "platform/sound_file.hpp"

#include <sndfile.hh>
#include <sys/stat.h>

namespace fs = std::filesystem;

namespace {
constexpr sf_count_t largest = 48 << 20;    // bytes of a decoded sound: eight minutes
constexpr sf_count_t piece = 8192;          // libsndfile crashes when a long Vorbis file is written at once

bool playable(SndfileHandle& in) {          // the handle itself is true even when opening failed
    if (!in.rawHandle() || in.frames() <= 0 || in.frames() == SF_COUNT_MAX) return false;          // cut off, nobody knows how long it is
    return (in.channels() == 1 || in.channels() == 2) && in.samplerate() >= 1000 && in.samplerate() <= 400'000;
}
}

std::optional<fs::path> soundFile(const fs::path& folder, const std::string& name) {
    // The C string would end at a zero character, and another file would be looked for.
    if (name.empty() || name.find('\0') != name.npos) return {};
    // Refuses "/x", "../x" and "a/../x"; a name like "a/..x" doesn't climb and may pass.
    if (name.starts_with("/") || name.starts_with("../") || name.find("/../") != name.npos) return {};
    std::string file = folder.native() + "/" + name;
    struct stat found;
    // One look at the folder, for "Sound/System/edge" that is Sound/System, spares five looks for
    // the endings.
    if (stat(file.substr(0, file.rfind('/')).c_str(), &found)) return {};           // most folders hold no updates
    // The order decides where several kinds exist: .ogg goes before .wav.
    for (const char* ending : {".ogg", ".wav", ".opus", ".flac", ".mp3"})
        if (!stat((file + ending).c_str(), &found) && S_ISREG(found.st_mode)) return file + ending;
    return {};
}

double soundLength(const fs::path& file) {
    SndfileHandle in(file.string());
    return playable(in) ? double(in.frames()) / in.samplerate() : 0;
}

std::optional<Samples> readSound(const fs::path& file) {
    SndfileHandle in(file.string());
    // Dividing the limit can't overflow, as multiplying a huge frame count from the head could.
    // Stereo may have 12,582,912 frames, about 262 seconds at 48000.
    if (!playable(in) || in.frames() > largest / sf_count_t(sizeof(short)) / in.channels()) return {};
    Samples out{in.channels(), in.samplerate(), std::vector<short>(size_t(in.frames() * in.channels()))};
    sf_count_t got = in.read(out.data.data(), sf_count_t(out.data.size()));
    if (got <= 0) return {};
    // A file may hold less than its head says; only what came is kept.
    out.data.resize(size_t(got));
    return out;
}

bool writeSound(const fs::path& file, const Samples& sound) {
    int kind = file.extension() == ".ogg"    ? SF_FORMAT_OGG | SF_FORMAT_VORBIS
               : file.extension() == ".opus" ? SF_FORMAT_OGG | SF_FORMAT_OPUS
                                             : SF_FORMAT_WAV | SF_FORMAT_PCM_16;
    SndfileHandle out(file.string(), SFM_WRITE, kind, sound.channels, sound.rate);
    if (!out.rawHandle()) return false;
    for (size_t at = 0; at < sound.data.size();) {
        // Counted in single samples, not frames. As 8192 is even, stereo pairs aren't torn apart.
        // 20,000 samples go out as 8192, 8192 and 3616.
        sf_count_t count = std::min(piece, sf_count_t(sound.data.size() - at));
        if (out.write(sound.data.data() + at, count) != count) return false;
        at += size_t(count);
    }
    return true;
}

EndlessSound::EndlessSound(const fs::path& file) : in(std::make_unique<SndfileHandle>(file.string())) {}
EndlessSound::~EndlessSound() = default;

Samples EndlessSound::next(double seconds) {
    if (!playable(*in)) return {};
    // Frames are rounded down before they are multiplied by the channels, so a portion holds whole
    // frames.
    Samples out{in->channels(), in->samplerate(), std::vector<short>(size_t(seconds * in->samplerate()) * size_t(in->channels()))};
    size_t filled = 0;
    // Four seconds of a three-second file are its three seconds, a read that gives nothing, a
    // return to the start, and its first second again. A file that ends just where a portion does
    // is rewound by the next call.
    for (bool again = false; filled < out.data.size();) {
        sf_count_t got = in->read(out.data.data() + filled, sf_count_t(out.data.size() - filled));
        filled += size_t(std::max<sf_count_t>(got, 0));
        if (got > 0) again = false;
        else if (again || in->seek(0, SEEK_SET) != 0) break;
        else again = true;                  // twice nothing: the file has changed meanwhile
    }
    out.data.resize(filled);
    return out;
}
