#include "platform/mixer.hpp"

#include "platform/log.hpp"
#include "platform/sound_file.hpp"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <cstdlib>

namespace {
constexpr float nearest = 1, farthest = 50;     // full volume up to here, silence from there on

template <class F> F function(const char* name) { return reinterpret_cast<F>(alcGetProcAddress(nullptr, name)); }

ALint state(ALuint source) {
    ALint value = 0;
    alGetSourcei(source, AL_SOURCE_STATE, &value);
    return value;
}

void placed(ALuint source, const std::optional<Place>& at) {
    alSourcei(source, AL_SOURCE_RELATIVE, !at);
    alSourcef(source, AL_SOURCE_RADIUS, at ? 0 : 1);    // flat: all around, so that the head model doesn't colour it
    if (at) alSource3f(source, AL_POSITION, at->x, 0, -at->z);
}

ALuint speaker() {
    ALuint source = 0;
    alGenSources(1, &source);
    placed(source, {});
    return source;
}

void forgetSpoken(ALuint source) {
    ALint spoken = 0;
    alGetSourcei(source, AL_BUFFERS_PROCESSED, &spoken);
    for (; spoken > 0; --spoken) {
        ALuint buffer = 0;
        alSourceUnqueueBuffers(source, 1, &buffer);
        alDeleteBuffers(1, &buffer);
    }
}
}

Mixer::Mixer(std::filesystem::path folder) : content(std::move(folder)) {
    const ALCint format[] = {
        ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_FREQUENCY, rate, ALC_HRTF_SOFT, ALC_TRUE, 0};
    setenv("ALSOFT_DRIVERS", "null", 0);    // it need not look for sound devices, SDL does
    device = function<LPALCLOOPBACKOPENDEVICESOFT>("alcLoopbackOpenDeviceSOFT")(nullptr);
    context = alcCreateContext(static_cast<ALCdevice*>(device), format);
    if (!alcMakeContextCurrent(static_cast<ALCcontext*>(context))) LogError("no sound: OpenAL can't mix");
    alDistanceModel(AL_LINEAR_DISTANCE_CLAMPED);
    for (ALuint& s : speakers) s = speaker();
}

Mixer::~Mixer() {
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(static_cast<ALCcontext*>(context));       // with all its sources
    alcCloseDevice(static_cast<ALCdevice*>(device));
}

double Mixer::play(int id, const std::string& name, const Sound& how) {
    std::lock_guard lock(still);
    forgetEnded();
    auto& sound = decoded(name);
    if (!sound.buffer) return 0;
    alGetError();
    ALuint source = 0;
    alGenSources(1, &source);
    double length = sound.seconds / how.pitch;
    if (alGetError() != AL_NO_ERROR) return length;     // more at once than can be told apart
    Kind kind = how.voice ? voice : effect;
    alSourcei(source, AL_BUFFER, ALint(sound.buffer));
    alSourcef(source, AL_GAIN, volumes[kind]);
    alSourcef(source, AL_PITCH, how.pitch);
    alSourcef(source, AL_REFERENCE_DISTANCE, nearest);
    alSourcef(source, AL_MAX_DISTANCE, farthest);
    placed(source, how.at);
    alSourcePlay(source);
    playing.push_back({source, id, kind});
    return length;
}

void Mixer::stop(int id) {
    std::lock_guard lock(still);
    std::erase_if(playing, [&](auto& p) {
        if (p.id == id) fade(p.source);
        return p.id == id;
    });
}

void Mixer::volume(float sounds, float voices, float musics) {
    std::lock_guard lock(still);
    volumes = {sounds, voices, musics};
    for (auto& p : playing) alSourcef(p.source, AL_GAIN, volumes[p.kind]);
}

void Mixer::speech(int channel, std::span<const short> piece, int pieceRate) {
    if (piece.empty()) return;
    std::lock_guard lock(still);
    ALuint source = speakers.at(size_t(channel)), buffer = 0;
    forgetSpoken(source);
    alGenBuffers(1, &buffer);
    alBufferData(buffer, AL_FORMAT_MONO16, piece.data(), ALsizei(piece.size_bytes()), pieceRate);
    alSourceQueueBuffers(source, 1, &buffer);
    if (state(source) != AL_PLAYING) alSourcePlay(source);
}

void Mixer::hush(int channel) {
    std::lock_guard lock(still);
    ALuint& source = speakers.at(size_t(channel));
    fade(source);
    source = speaker();
}

bool Mixer::speaking(int channel) {
    std::lock_guard lock(still);
    return state(speakers.at(size_t(channel))) == AL_PLAYING;
}

void Mixer::render(float* frames, int count) {
    static const auto samples = function<LPALCRENDERSAMPLESSOFT>("alcRenderSamplesSOFT");
    std::lock_guard lock(still);
    samples(static_cast<ALCdevice*>(device), frames, count);
    for (ALuint source : fading) {
        alSourceStop(source);
        forgetSpoken(source);
        alDeleteSources(1, &source);
    }
    fading.clear();
}

void Mixer::fade(unsigned source) {
    alSourcef(source, AL_GAIN, 0);
    fading.push_back(source);
}

const Mixer::Decoded& Mixer::decoded(const std::string& name) {
    auto [found, fresh] = sounds.try_emplace(name);
    if (!fresh) return found->second;
    auto file = soundFile(content, name);
    auto sound = file ? readSound(*file) : std::nullopt;
    if (file && !sound) LogError("can't read the sound " + file->string());
    if (!sound) return found->second;
    auto& [buffer, seconds] = found->second;
    alGenBuffers(1, &buffer);
    alBufferData(buffer, sound->channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, sound->data.data(),
        ALsizei(sound->data.size() * sizeof(short)), sound->rate);
    seconds = sound->seconds();
    return found->second;
}

void Mixer::forgetEnded() {
    std::erase_if(playing, [](auto& p) {
        if (state(p.source) != AL_STOPPED) return false;
        alDeleteSources(1, &p.source);
        return true;
    });
}
