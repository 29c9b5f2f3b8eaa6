#include "platform/desktop.hpp"

#include "platform/folders.hpp"
#include "platform/log.hpp"

#include <SDL.h>
#include <cstring>

namespace {
struct Modifier {
    int mask;
    SDL_Keycode left, right;
    const char* name;
};
constexpr Modifier modifiers[] = {
    {KMOD_CTRL, SDLK_LCTRL, SDLK_RCTRL, "Ctrl"},
    {KMOD_SHIFT, SDLK_LSHIFT, SDLK_RSHIFT, "Shift"},
    {KMOD_ALT, SDLK_LALT, SDLK_RALT, "Alt"},
};

std::string name(SDL_Keycode key) {
    for (auto& m : modifiers)
        if (key == m.left || key == m.right) return m.name;
    return SDL_GetKeyName(key);
}

std::string chord(const SDL_Keysym& key) {      // "Ctrl+Shift+Left"
    std::string pressed = name(key.sym), beside;
    for (auto& m : modifiers)
        if (key.mod & m.mask && pressed != m.name) beside += std::string(m.name) + "+";
    return beside + pressed;
}

std::set<std::string> held() {
    std::set<std::string> names;
    int count = 0;
    const Uint8* down = SDL_GetKeyboardState(&count);
    for (int code = 0; code < count; ++code)
        if (down[code]) names.insert(name(SDL_GetKeyFromScancode(SDL_Scancode(code))));
    return names;
}
}

Desktop::Desktop() : mixer(contentFolder()) {
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");          // Ctrl+C in the terminal ends the client
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");    // a still picture needs no OpenGL
    openSound();
    openWindow();
}

Desktop::~Desktop() {
    if (sound) SDL_CloseAudioDevice(sound);
    if (window) SDL_DestroyWindow(window);
    SDL_Quit();
}

void Desktop::openSound() {
    SDL_AudioSpec wish{};
    wish.freq = Mixer::rate;
    wish.format = AUDIO_F32SYS;
    wish.channels = 2;
    wish.samples = 512;
    wish.userdata = &mixer;
    wish.callback = [](void* mixer, Uint8* frames, int bytes) {
        static_cast<Mixer*>(mixer)->render(reinterpret_cast<float*>(frames), bytes / int(2 * sizeof(float)));
    };
    auto open = [&] { return SDL_InitSubSystem(SDL_INIT_AUDIO) ? 0 : SDL_OpenAudioDevice(nullptr, 0, &wish, nullptr, 0); };
    sound = open();
    if (!sound) {                           // everything sounds and ends as always, only unheard
        LogError(std::string("no sound device: ") + SDL_GetError());
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        SDL_SetHint(SDL_HINT_AUDIODRIVER, "dummy");
        sound = open();
    }
    if (sound) SDL_PauseAudioDevice(sound, 0);
}

void Desktop::openWindow() {
    const char* driver = SDL_InitSubSystem(SDL_INIT_VIDEO) ? nullptr : SDL_GetCurrentVideoDriver();
    if (driver && (!std::strcmp(driver, "offscreen") || !std::strcmp(driver, "dummy"))) driver = nullptr;
    if (driver) window = SDL_CreateWindow("Driftmoor", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, 1280, 720, SDL_WINDOW_RESIZABLE);
    if (!window) LogError(std::string("no display, so no keys: ") + (driver ? SDL_GetError() : "SDL finds none"));
    SDL_StopTextInput();
}

Input Desktop::poll() {
    Input input;
    for (SDL_Event event; SDL_PollEvent(&event);) {
        if (event.type == SDL_QUIT) input.keys.push_back("Escape");
        if (event.type == SDL_KEYDOWN) {
            bool erases = typing && event.key.keysym.sym == SDLK_BACKSPACE;
            if (!event.key.repeat || erases) input.keys.push_back(chord(event.key.keysym));     // the client repeats the others
        }
        if (event.type == SDL_TEXTINPUT) input.typed += event.text.text;
        if (event.type == SDL_WINDOWEVENT) {
            int what = event.window.event;
            if (what == SDL_WINDOWEVENT_EXPOSED) draw();
            if (what == SDL_WINDOWEVENT_FOCUS_LOST) input.focused = focused = false;
            if (what == SDL_WINDOWEVENT_FOCUS_GAINED && !std::exchange(focused, true)) input.focused = true;
        }
    }
    input.held = held();
    return input;
}

void Desktop::draw() {
    SDL_Surface* picture = SDL_GetWindowSurface(window);
    if (!picture) return;
    SDL_FillRect(picture, nullptr, SDL_MapRGB(picture->format, 16, 20, 28));
    SDL_UpdateWindowSurface(window);
}

void Desktop::edit(bool on) {
    typing = on;
    on ? SDL_StartTextInput() : SDL_StopTextInput();
}

void Desktop::copy(const std::string& text) {
    if (SDL_SetClipboardText(text.c_str())) LogError(std::string("can't copy: ") + SDL_GetError());
}

void Desktop::fullScreen(bool on) {
    if (window) SDL_SetWindowFullscreen(window, on ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}
