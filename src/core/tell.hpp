#pragma once
#include "core/audio.hpp"
#include "core/text.hpp"

// Sounds can be off while speech is on: whoever doesn't hear a recording hears its words.
void Tell(const std::string& recording, const Text& words);             // "You have bought it"
bool IsHeard(const Playing& recording);                 // if not, it ends here, and its words are to be read
