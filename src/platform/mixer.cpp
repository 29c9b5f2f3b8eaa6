#include "platform/mixer.hpp"

#include "platform/log.hpp"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alext.h>
#include <AL/efx.h>
#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {
constexpr float nearest = 1;                // full volume up to here
constexpr float size = 0.5;                 // who passes through a sound hears it all around instead of leaping over
constexpr float behind = -12;               // dB that what lies behind loses of its high pitches
constexpr float faintest = 0.05f;           // who turns the voice down finds the way back by ear

std::vector<ALCint> format(Speakers kind) {
    bool stereo = kind == Speakers::stereo;
    ALCint channels = stereo ? ALC_STEREO_SOFT : kind == Speakers::mono ? ALC_MONO_SOFT : ALC_5POINT1_SOFT;
    return {ALC_FORMAT_CHANNELS_SOFT, channels, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_FREQUENCY, Mixer::rate,
        ALC_HRTF_SOFT, stereo, ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE, 0};
}

bool holds(const Sector& sector, float x, float z) {        // the direction x, z
    float angle = std::atan2(x, z) * float(180 / M_PI) - sector.start;
    return sector.width >= 360 || angle - 360 * std::floor(angle / 360) <= sector.width;
}
}

Mixer::Output::Output() {
    setenv("ALSOFT_DRIVERS", "null", 0);    // it need not look for sound devices, SDL does
    device = alcLoopbackOpenDeviceSOFT(nullptr);
    context = alcCreateContext(device, format(Speakers::stereo).data());
    if (!alcMakeContextCurrent(context)) LogError("no sound: OpenAL can't mix");
    alDistanceModel(AL_LINEAR_DISTANCE_CLAMPED);
}

Mixer::Output::~Output() {
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(context);       // with all its sources
    alcCloseDevice(device);
}

Mixer::Mixer(std::filesystem::path content) : content(std::move(content)) {
    alGenFilters(1, &dull);
    alFilteri(dull, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
}

double Mixer::play(int sound, const std::string& name, const Sound& how) {
    auto file = recordingOf(content, name, how);
    auto decoded = file ? sounds.get(*file) : DecodedSounds::Sound();
    if (!decoded.buffer) return 0;
    std::lock_guard lock(still);
    if (makeRoom(how)) {
        ALuint source = 0;
        alGenSources(1, &source);
        alSourcei(source, AL_BUFFER, ALint(decoded.buffer));
        alSourcei(source, AL_LOOPING, how.loops);
        if (how.reverb) alSource3i(source, AL_AUXILIARY_SEND_FILTER, ALint(reverb()), 0, AL_FILTER_NULL);
        if (how.at) {
            alSourcef(source, AL_REFERENCE_DISTANCE, nearest);
            alSourcef(source, AL_MAX_DISTANCE, how.reach);
            alSourcef(source, AL_SOURCE_RADIUS, size);
        } else sources.flat(source);
        apply(playing.emplace_back(sound, source, how, int(how.delay * rate)));
        if (playing.back().delay <= 0) alSourcePlay(source);
    }
    return decoded.seconds / how.pitch;
}

ALuint Mixer::reverb() {
    if (hall) return hall;
    ALuint effect = 0;
    alGenEffects(1, &effect);
    alEffecti(effect, AL_EFFECT_TYPE, AL_EFFECT_REVERB);
    alGenAuxiliaryEffectSlots(1, &hall);
    alAuxiliaryEffectSloti(hall, AL_EFFECTSLOT_EFFECT, ALint(effect));
    alDeleteEffects(1, &effect);
    return hall;
}

// Where too many sound already, the farthest goes for a nearer one. Loops stay: nobody would start them again.
bool Mixer::makeRoom(const Sound& wanted) {
    if (playing.size() < most) return true;
    auto away = [this](const Sound& how) { return how.at && !how.loops ? distance(*how.at, here) : 0; };
    auto farthest = std::ranges::max_element(playing, {}, [&](auto& p) { return away(p.how); });
    if (away(farthest->how) <= away(wanted)) return false;
    sources.cut(farthest->source);
    playing.erase(farthest);
    return true;
}

void Mixer::apply(const Playing& p) {
    auto& how = p.how;
    float gain = how.level * (!how.recording.empty() ? volumes.messages : how.voice ? volumes.voices : volumes.sounds);
    if (how.at) {
        float x = how.at->x - here.x, z = how.at->z - here.z;
        float ahead = (x * sine + z * cosine) / std::max(nearest, std::hypot(x, z));        // −1 right behind
        alFilterf(dull, AL_LOWPASS_GAINHF, std::pow(10.f, std::max(0.f, -ahead) * behind / 20));
        alSourcei(p.source, AL_DIRECT_FILTER, ALint(dull));
        alSource3f(p.source, AL_POSITION, how.at->x, 0, -how.at->z);
        if (!holds(how.sector, -x, -z)) gain = 0;
    }
    alSourcef(p.source, AL_GAIN, gain);
    alSourcef(p.source, AL_PITCH, how.pitch);
}

void Mixer::change(int sound, const Sound& how) {
    std::lock_guard lock(still);
    for (auto& p : playing)
        if (p.sound == sound) {
            p.how = how;
            apply(p);
        }
}

void Mixer::stop(int sound) {
    std::lock_guard lock(still);
    std::erase_if(playing, [&](auto& p) {
        if (p.sound == sound) sources.cut(p.source);
        return p.sound == sound;
    });
}

void Mixer::listen(Place at, float heading) {
    std::lock_guard lock(still);
    here = at;
    sine = std::sin(heading * float(M_PI / 180));
    cosine = std::cos(heading * float(M_PI / 180));
    const float facing[] = {sine, 0, -cosine, 0, 1, 0};
    alListener3f(AL_POSITION, at.x, 0, -at.z);
    alListenerfv(AL_ORIENTATION, facing);
    for (auto& p : playing)
        if (p.how.at) apply(p);
}

void Mixer::volume(const Volumes& wanted) {
    std::lock_guard lock(still);
    volumes = wanted;
    for (auto& p : playing) apply(p);
    band.gain(fade * volumes.music);
}

void Mixer::music(const std::filesystem::path& file) {
    auto opened = file.empty() ? nullptr : std::make_unique<EndlessSound>(file);
    {
        std::lock_guard lock(still);
        band.cut();
        fade = 1;
        band.gain(volumes.music);
    }
    score = std::move(opened);
    tick();
}

void Mixer::pauseMusic(bool on) {
    std::lock_guard lock(still);
    band.pause(on);
}

void Mixer::fadeMusic(float level) {
    std::lock_guard lock(still);
    fade = level;
    band.gain(fade * volumes.music);
}

void Mixer::tick() {
    constexpr int ahead = 8;
    auto missing = [&] {
        std::lock_guard lock(still);
        return ahead - band.pieces();
    };
    for (int pieces = score ? missing() : 0; pieces > 0; --pieces) {
        auto piece = score->next(0.25);
        std::lock_guard lock(still);
        band.add(piece.data, piece.channels, piece.rate);
    }
}

void Mixer::speech(int channel, std::span<const short> piece, int pieceRate) {
    std::lock_guard lock(still);
    mouths.at(size_t(channel)).add(piece, 1, pieceRate);
}

void Mixer::speechVolume(int channel, int percent) {
    std::lock_guard lock(still);
    mouths.at(size_t(channel)).gain(std::max(faintest, float(percent) / 100));
}

void Mixer::hush(int channel) {
    std::lock_guard lock(still);
    mouths.at(size_t(channel)).cut();
}

int Mixer::speaking(int channel) {
    std::lock_guard lock(still);
    return mouths.at(size_t(channel)).pieces();
}

void Mixer::speakers(Speakers kind) {
    std::lock_guard lock(still);
    sources.kind = kind;
    alcResetDeviceSOFT(output.device, format(kind).data());
    for (auto* stream : {&mouths[0], &mouths[1], &band}) stream->rearrange();
    for (auto& p : playing)
        if (!p.how.at) sources.flat(p.source);
}

void Mixer::mix(float* frames, int count) {
    if (sources.kind == Speakers::stereo || sources.kind == Speakers::surround) return alcRenderSamplesSOFT(output.device, frames, count);
    bool mono = sources.kind == Speakers::mono;
    unmixed.resize(size_t(count * (mono ? 1 : 6)));
    alcRenderSamplesSOFT(output.device, unmixed.data(), count);
    if (!mono) return encoder.encode(unmixed.data(), frames, count);
    for (int i = 0; i < 2 * count; ++i) frames[i] = unmixed[size_t(i / 2)] * float(M_SQRT1_2);
}

// What is to begin within these frames begins at its own.
void Mixer::render(std::span<float> frames) {
    std::lock_guard lock(still);
    float* next = frames.data();
    for (int count = int(frames.size()) / channels(), part; count > 0; count -= part, next += part * channels()) {
        part = count;
        for (auto& p : playing)
            if (p.delay > 0) part = std::min(part, p.delay);
        mix(next, part);
        for (auto& p : playing)
            if (p.delay > 0 && !(p.delay -= part)) alSourcePlay(p.source);
    }
    sources.rendered();
    std::erase_if(playing, [](auto& p) {
        if (!Sources::ended(p.source)) return false;
        alDeleteSources(1, &p.source);
        return true;
    });
}
