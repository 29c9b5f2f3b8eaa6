#include "platform/decoded.hpp"

#include "platform/log.hpp"
#include "platform/sound_file.hpp"

#include <AL/al.h>

DecodedSounds::Sound DecodedSounds::get(const std::filesystem::path& file) {
    std::error_code missing;
    auto [found, fresh] = sounds.try_emplace({file, std::filesystem::last_write_time(file, missing)});
    Sound& sound = found->second;
    sound.used = ++uses;
    if (!fresh) return sound;
    auto samples = readSound(file);
    if (!samples) {
        LogError("can't read the sound " + file.string());
        return sound;
    }
    sound.seconds = samples->seconds();
    sound.bytes = samples->data.size() * sizeof(short);
    makeRoom(sound.bytes);
    alGenBuffers(1, &sound.buffer);
    ALenum format = samples->channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16;
    alBufferData(sound.buffer, format, samples->data.data(), ALsizei(sound.bytes), samples->rate);
    total += sound.bytes;
    return sound;
}

void DecodedSounds::makeRoom(size_t bytes) {
    for (long kept = 0; total + bytes > most;) {
        auto oldest = sounds.end();
        for (auto i = sounds.begin(); i != sounds.end(); ++i)
            if (i->second.buffer && i->second.used > kept && (oldest == sounds.end() || i->second.used < oldest->second.used)) oldest = i;
        if (oldest == sounds.end()) return;
        kept = oldest->second.used;
        alGetError();
        alDeleteBuffers(1, &oldest->second.buffer);
        if (alGetError() != AL_NO_ERROR) continue;      // it is being heard
        total -= oldest->second.bytes;
        sounds.erase(oldest);
    }
}
