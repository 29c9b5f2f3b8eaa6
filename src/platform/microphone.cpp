#include "platform/microphone.hpp"

#include "platform/log.hpp"

#include <SDL.h>
#include <utility>

bool Microphone::listen() {
    close();
    SDL_AudioSpec wish{};
    wish.freq = rate;
    wish.format = AUDIO_S16SYS;
    wish.channels = 1;
    wish.samples = 1024;
    device = SDL_OpenAudioDevice(nullptr, 1, &wish, nullptr, 0);
    if (device) SDL_PauseAudioDevice(device, 0);
    else LogError(std::string("no microphone: ") + SDL_GetError());
    return device;
}

Samples Microphone::heard() {
    Samples out{1, rate, std::vector<short>(SDL_GetQueuedAudioSize(device) / sizeof(short))};
    SDL_DequeueAudio(device, out.data.data(), Uint32(out.data.size() * sizeof(short)));
    close();
    return out;
}

void Microphone::close() {
    if (device) SDL_CloseAudioDevice(std::exchange(device, 0));
}
