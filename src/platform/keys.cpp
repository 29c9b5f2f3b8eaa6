#include "platform/keys.hpp"

#include <SDL_keyboard.h>

bool isKey(const std::string& name) {
    auto key = SDL_GetKeyFromName(name.c_str());
    return key != SDLK_UNKNOWN && name == SDL_GetKeyName(key);
}
