#include "platform/desktop.hpp"

#include "platform/folders.hpp"
#include "platform/log.hpp"
#include "platform/painter.hpp"

#include <SDL.h>
#include <algorithm>
#include <alsa/asoundlib.h>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <unistd.h>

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

// SDL has places from 0 to 1, from the top.
Touch touch(const SDL_TouchFingerEvent& finger, Touch::Phase phase, Size window) {
    float wide = 720 * float(window.width) / float(window.height);
    return {int(finger.fingerId), finger.x * wide, (1 - finger.y) * 720, phase, finger.touchId == SDL_MOUSE_TOUCHID};
}

// SDL shows keys to an input method for as long as it is to tell what is written. So where keys write themselves, it is only to tell
// that between a key and its letter.
bool writes(const SDL_Keysym& key) {
    bool isOnKeypad = key.scancode >= SDL_SCANCODE_KP_DIVIDE && key.scancode <= SDL_SCANCODE_KP_PERIOD;
    return isOnKeypad || (key.sym >= SDLK_SPACE && !(key.sym & SDLK_SCANCODE_MASK));
}
int keepLetters(void* kept, SDL_Event* event) {
    auto& letters = *static_cast<std::optional<std::string>*>(kept);
    bool isLetter = event->type == SDL_TEXTINPUT, isPressed = event->type == SDL_KEYDOWN;
    if (!letters || !(isLetter || isPressed || event->type == SDL_KEYUP)) return true;
    if (isLetter) *letters += event->text.text;
    SDL_EventState(SDL_TEXTINPUT, isPressed && writes(event->key.keysym) ? SDL_ENABLE : SDL_DISABLE);
    return !isLetter;
}

void ignore(const char*, int, const char*, int, const char*, ...) {}

bool installed(const std::string& program) {
    std::string folders = std::getenv("PATH") ? std::getenv("PATH") : "";
    for (size_t at = 0; at <= folders.size(); at = std::min(folders.find(':', at), folders.size()) + 1)
        if (!access((folders.substr(at, folders.find(':', at) - at) + "/" + program).c_str(), X_OK)) return true;
    return false;
}
}

Desktop::Desktop() : mixer(contentFolder()) {
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");          // Ctrl+C in the terminal ends the client
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");    // a still picture needs no OpenGL
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "1");          // the mouse is a finger
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    snd_lib_error_set_handler(ignore);                      // without speakers, ALSA would write eight lines every three seconds
    setenv("PIPEWIRE_DEBUG", "0", false);                   // and PipeWire four
    device.open();
    openWindow();
    openSensor();
}

Desktop::~Desktop() {
    canvas.reset();
    if (motor) SDL_HapticClose(motor);
    if (pull) SDL_SensorClose(pull);
    if (window) SDL_DestroyWindow(window);
    SDL_Quit();
}

void Desktop::openWindow() {
    const char* driver = SDL_InitSubSystem(SDL_INIT_VIDEO) ? nullptr : SDL_GetCurrentVideoDriver();
    if (driver && (!std::strcmp(driver, "offscreen") || !std::strcmp(driver, "dummy"))) driver = nullptr;
    if (driver) window = SDL_CreateWindow("Driftmoor", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, 1280, 720, SDL_WINDOW_RESIZABLE);
    if (!window) LogError(std::string("no display, so no keys: ") + (driver ? SDL_GetError() : "SDL finds none"));
    else SDL_SetWindowMinimumSize(window, 320, 240);
    SDL_StopTextInput();
    SDL_SetEventFilter(keepLetters, &letters);
}

void Desktop::openSensor() {
    if (SDL_InitSubSystem(SDL_INIT_SENSOR)) return;
    for (int i = 0; i < SDL_NumSensors() && !pull; ++i)
        if (SDL_SensorGetDeviceType(i) == SDL_SENSOR_ACCEL) pull = SDL_SensorOpen(i);
}

Input Desktop::poll() {
    mixer.tick();
    Input input;
    for (SDL_Event event; SDL_PollEvent(&event);) {
        if (event.type == SDL_QUIT) input.closed = true;
        if (event.type == SDL_KEYDOWN) {
            bool erases = typing && event.key.keysym.sym == SDLK_BACKSPACE;
            if (!event.key.repeat || erases) input.keys.push_back(chord(event.key.keysym));     // the client repeats the others
        }
        if (event.type == SDL_TEXTINPUT) input.typed += event.text.text;
        if (event.type == SDL_TEXTEDITING) input.composed = event.edit.text;
        if (event.type == SDL_FINGERDOWN) input.touches.push_back(touch(event.tfinger, Touch::Began, size()));
        if (event.type == SDL_FINGERMOTION) input.touches.push_back(touch(event.tfinger, Touch::Moved, size()));
        if (event.type == SDL_FINGERUP) input.touches.push_back(touch(event.tfinger, Touch::Ended, size()));
        if (event.type == SDL_MOUSEWHEEL) input.wheel += event.wheel.y;
        if (event.type == SDL_APP_WILLENTERBACKGROUND) input.paused = away = true;
        if (event.type == SDL_APP_DIDENTERFOREGROUND && std::exchange(away, false)) input.paused = false;
        if (event.type == SDL_WINDOWEVENT) {
            int what = event.window.event;
            if (what == SDL_WINDOWEVENT_EXPOSED) present();
            if (what == SDL_WINDOWEVENT_FOCUS_LOST) input.focused = focused = false;
            if (what == SDL_WINDOWEVENT_FOCUS_GAINED && !std::exchange(focused, true)) input.focused = true;
        }
    }
    if (letters) input.typed += std::exchange(*letters, "");
    input.held = held();
    input.capitals = SDL_GetModState() & KMOD_CAPS;
    input.shaken = shaken();
    if (device.isBack()) input.focused = true;          // as for whoever comes back to the window
    input.voiceLost = speech.replaced();
    return input;
}

bool Desktop::shaken() {
    float now[3] = {};
    if (!pull || SDL_SensorGetData(pull, now, 3)) return false;
    return now[1] - std::exchange(pulled, now[1]) > 3 * SDL_STANDARD_GRAVITY;
}

Size Desktop::size() {
    Size size;
    if (window) SDL_GetWindowSize(window, &size.width, &size.height);
    return size;
}

void Desktop::draw(const Drawing& picture) {
    if (!window) return;
    if (!canvas || canvas->size != size() || canvas->quality != picture.quality) canvas = std::make_unique<Canvas>(size(), picture.quality);
    paint(picture, *canvas);
    present();
}

void Desktop::present() {
    SDL_Surface* screen = SDL_GetWindowSurface(window);
    if (!screen) return;
    if (canvas) SDL_BlitSurface(canvas->surface(), nullptr, screen, nullptr);
    SDL_UpdateWindowSurface(window);
}

void Desktop::title(const std::string& text) {
    if (window) SDL_SetWindowTitle(window, text.c_str());
}

void Desktop::resize(Size size) {
    if (window) SDL_SetWindowSize(window, size.width, size.height);
}

void Desktop::fullScreen(bool on) {
    if (window) SDL_SetWindowFullscreen(window, on ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

void Desktop::edit(Writing how) {
    typing = how != Writing::none;
    bool isAlone = how == Writing::keys && !SDL_HasScreenKeyboardSupport();           // a phone shows its keys only to whoever asks for words
    letters = isAlone ? std::optional("") : std::nullopt;
    if (!typing || isAlone) return SDL_StopTextInput();
    auto [width, height] = size();
    SDL_Rect below{width / 4, height / 2, width / 2, height / 4};       // where an input method offers its words
    SDL_SetTextInputRect(&below);
    SDL_StartTextInput();
}

bool Desktop::copy(const std::string& text) {
    if (window && !SDL_SetClipboardText(text.c_str())) return true;
    LogError(std::string("can't copy: ") + (window ? SDL_GetError() : "no display"));
    return false;
}

std::string Desktop::clipboard() {
    char* text = window ? SDL_GetClipboardText() : nullptr;
    std::string copied = text ? text : "";
    SDL_free(text);
    return copied;
}

// Addresses come from servers: nothing but pages is opened.
bool Desktop::browse(const std::string& address) {
    bool page = address.starts_with("https://") || address.starts_with("http://");
    return page && installed("xdg-open") && !SDL_OpenURL(address.c_str());
}

std::vector<Adapter> Desktop::adapters() {
    std::vector<Adapter> all;
    std::error_code none;
    for (auto& each : std::filesystem::directory_iterator("/sys/class/net", none)) {
        std::string name = each.path().filename(), address;
        if (name != "lo" && std::ifstream(each.path() / "address") >> address) all.push_back({name, address});
    }
    std::ranges::sort(all, {}, &Adapter::name);
    return all;
}

void Desktop::vibrate() {
    if (!motor && !SDL_InitSubSystem(SDL_INIT_HAPTIC) && (motor = SDL_HapticOpen(0))) SDL_HapticRumbleInit(motor);
    if (motor) SDL_HapticRumblePlay(motor, 0.8f, 200);
}
