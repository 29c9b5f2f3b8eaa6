#pragma once
#include "platform/sound_file.hpp"
#include "recipe.hpp"

#include <functional>

// The sound that a recipe makes under one of its names, levelled to −20 dB (root mean square) in the loudest tenth of a second,
// or so much softer. Throws what is wrong with a sound that can't be heard as it was meant.
Samples renderSound(const SoundRecipe& recipe, const std::string& name, bool english = false);

// A note of a sound font's instrument, which lasts so many samples. Its pitch may change from one to the next.
std::vector<double> playInstrument(const std::filesystem::path& font, const std::string& preset, const std::function<double(size_t)>& hertz,
    size_t length, int rate);
std::vector<double> speak(const SoundRecipe& speaker, const std::string& words, bool english, int rate);     // from the speech engine
