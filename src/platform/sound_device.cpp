/*
 * Keeps an SDL device open whose own thread pulls frames from the mixer. Without a real device the
 * dummy driver pulls them instead, so that sounds still run out. The regular call of isBack
 * replaces a lost device, tries again after three seconds without one, and enlarges the buffer
 * when frames come too late.
 */
#include "platform/sound_device.hpp"

#include "platform/log.hpp"

#include <SDL.h>
#include <utility>

using namespace std::chrono_literals;

void SoundDevice::open() {
    // isHeard begins as true, so a first failure is logged, while later tries that fail stay
    // quiet.
    bool wasHeard = std::exchange(isHeard, start(driver));
    looked = Clock::now();
    if (isHeard) driver = SDL_GetCurrentAudioDriver();
    else start("dummy");
    if (wasHeard && !isHeard) LogError("no sound device");
}

bool SoundDevice::start(const std::string& driver) {
    if (!driver.empty()) SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, driver.c_str(), SDL_HINT_OVERRIDE);
    SDL_AudioSpec wish{};
    wish.freq = Mixer::rate;
    wish.format = AUDIO_F32SYS;
    wish.channels = Uint8(mixer.channels());
    wish.samples = Uint16(buffer);
    wish.userdata = this;
    wish.callback = [](void* device, Uint8* frames, int bytes) {
        static_cast<SoundDevice*>(device)->render({reinterpret_cast<float*>(frames), size_t(bytes) / sizeof(float)});
    };
    // Before the device opens, as its thread may render at once; an old time would count the break
    // as a gap.
    gaps = 0;
    rendered = {};
    bool isServed = SDL_WasInit(SDL_INIT_AUDIO) || !SDL_InitSubSystem(SDL_INIT_AUDIO);
    // The last 0 allows no changes: SDL converts for the device, and render gets floats at the
    // mixer's rate and channels.
    device = isServed ? SDL_OpenAudioDevice(nullptr, 0, &wish, nullptr, 0) : 0;
    SDL_ResetHint(SDL_HINT_AUDIODRIVER);
    if (device) SDL_PauseAudioDevice(device, 0);
    else SDL_QuitSubSystem(SDL_INIT_AUDIO);
    return device;
}

void SoundDevice::close() {
    // Once this returns, the callback no longer runs. A second call finds 0 and does nothing.
    if (device) SDL_CloseAudioDevice(std::exchange(device, 0));
}

// Called by the device's thread. Two buffers are on their way; who asks for the next one later than they last has left a gap.
void SoundDevice::render(std::span<float> frames) {
    auto now = Clock::now(), before = std::exchange(rendered, now);
    // With 256 frames, 5 ms each, a gap is more than about 10 ms between two calls. The first call
    // has no time before it and doesn't count.
    if (before.time_since_epoch().count() && now - before > std::chrono::microseconds(2'000'000LL * buffer / Mixer::rate)) ++gaps;
    mixer.render(frames);
}

bool SoundDevice::isBack() {
    constexpr int bearable = 3, largest = 1024;
    bool isLost = isHeard && SDL_GetAudioDeviceStatus(device) == SDL_AUDIO_STOPPED;
    if (isLost || (!isHeard && Clock::now() > looked + 3s)) {
        close();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);  // with all that it knew of the sound server
        open();
        return isHeard;
    }
    // Three gaps double the buffer, from 256 to 512 and then 1024, where it ends. Opening sets
    // gaps to 0, so the new size is judged afresh.
    if (isHeard && gaps >= bearable && buffer < largest) {
        buffer *= 2;
        close();
        open();
    }
    return false;
}

void SoundDevice::speakers(Speakers kind) {
    bool six = kind == Speakers::surround;
    // A device's channels are fixed when it opens. Only a change to or from six needs another one,
    // and start asks the mixer for the number, so the mixer has to change first.
    if (six == (mixer.channels() == 6)) return mixer.speakers(kind);
    close();                                // meanwhile nothing is mixed, so nothing is missed
    mixer.speakers(kind);
    open();
}
