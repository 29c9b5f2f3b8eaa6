#pragma once
#include "platform/sound_file.hpp"

// A figure that may change while the layer sounds: 660 or 660>880.
struct Glide {
    double from = 0, to = 0;
    Glide(double steady = 0) : from(steady), to(steady) {}
    Glide(double from, double to) : from(from), to(to) {}
};

// One voice of a sound: a wave, its course and its filters. content/sounds/README.md explains the words.
struct Layer {
    enum Wave { sine, triangle, square, saw, noise } wave = sine;
    Glide pitch;
    Glide at, rise = 0.002, hold, fade = 0.1, level;
    Glide low, high, band, narrow = 0.7;
};

// All layers together, levelled to −20 dB (root mean square) in the loudest tenth of a second, or so much softer.
// Throws what is wrong with a sound that can't be heard as it was meant.
Samples render(const std::vector<Layer>& layers, double softer);
