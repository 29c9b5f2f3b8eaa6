/*
 * Feeds speech and music to OpenAL sources piece by piece and ends them without a click. A stream
 * that is cut gives its source away to fade and goes on with a new one, so what comes next needn't
 * wait. The old source is deleted in rendered, which must be called only after another piece was
 * rendered. All of it needs a current OpenAL context.
 */
#include "platform/sources.hpp"

#include <AL/al.h>
#include <AL/alext.h>

namespace {
ALint value(ALuint source, ALenum what) {
    ALint value = 0;
    alGetSourcei(source, what, &value);
    return value;
}

void forgetHeard(ALuint source) {
    // OpenAL hands buffers back oldest first, and one can't be deleted while it is queued.
    for (ALint heard = value(source, AL_BUFFERS_PROCESSED); heard > 0; --heard) {
        ALuint buffer = 0;
        alSourceUnqueueBuffers(source, 1, &buffer);
        alDeleteBuffers(1, &buffer);
    }
}
}

void Sources::flat(ALuint source) const {
    alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);
    // Relative to the listener and straight ahead, so it stays in front when the listener moves or
    // turns.
    alSource3f(source, AL_POSITION, 0, 0, -1);
    alSourcef(source, AL_SOURCE_RADIUS, kind == Speakers::stereo ? 1e6f : 0);       // so large that the head model doesn't colour it
    alSourcei(source, AL_DIRECT_CHANNELS_SOFT, kind != Speakers::mono);             // of two channels each has its speaker
}

bool Sources::ended(ALuint source) { return value(source, AL_SOURCE_STATE) == AL_STOPPED; }

void Sources::cut(ALuint source) {
    alSourcef(source, AL_GAIN, 0);
    fading.push_back(source);
}

void Sources::rendered() {
    for (ALuint source : fading) {
        // Stopping marks all queued buffers as processed, so forgetHeard can then free them all.
        alSourceStop(source);
        // Only a streaming source has buffers of its own here. That of any other source isn't
        // deleted with it, as others may use it.
        if (value(source, AL_SOURCE_TYPE) == AL_STREAMING) forgetHeard(source);
        alDeleteSources(1, &source);
    }
    fading.clear();
}

Stream::Stream(Sources& sources) : sources(sources) { begin(); }

void Stream::begin() {
    alGenSources(1, &source);
    sources.flat(source);
    alSourcef(source, AL_GAIN, volume);
}

void Stream::add(std::span<const short> piece, int channels, int rate) {
    if (piece.empty()) return;
    // Before the source can be started again, because a stopped one plays its queue from the front
    // and would repeat what was heard.
    forgetHeard(source);
    ALuint buffer = 0;
    alGenBuffers(1, &buffer);
    alBufferData(buffer, channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, piece.data(), ALsizei(piece.size_bytes()), rate);
    alSourceQueueBuffers(source, 1, &buffer);
    // A source that ran dry has stopped, and a new buffer alone doesn't wake it.
    if (!paused && value(source, AL_SOURCE_STATE) != AL_PLAYING) alSourcePlay(source);
}

int Stream::pieces() const { return value(source, AL_BUFFERS_QUEUED) - value(source, AL_BUFFERS_PROCESSED); }

void Stream::gain(float gain) { alSourcef(source, AL_GAIN, volume = gain); }

void Stream::pause(bool on) {
    paused = on;
    on ? alSourcePause(source) : alSourcePlay(source);
}

void Stream::cut() {
    sources.cut(source);
    // The new source isn't paused, even if the old one was; begin gives it the volume that was
    // set.
    paused = false;
    begin();
}
