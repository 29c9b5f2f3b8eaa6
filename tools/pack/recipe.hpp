#pragma once
#include "pack.hpp"
#include "sources.hpp"

#include <deque>
#include <set>
#include <vector>

// What a recipe says. content/sounds/README.md explains its words.
struct SoundRecipe {
    // A figure that may change while the note sounds: 660>880>440. With an x before it, it is a multiple of the note's own pitch or length.
    struct Glide {
        std::vector<double> stops;
        bool relative = false;
        Glide(double steady = 0) : stops{steady} {}
        double at(double part) const;           // part of the note, 0 to 1
        explicit operator bool() const { return stops[0] != 0; }
    };

    struct Note {
        double at, length;                      // seconds
        Glide pitch;
        std::filesystem::path recording = {};
        double from = 0;                        // seconds of the recording that are left out
    };

    // One voice of the sound: what sounds, its notes, its course and its filters.
    struct Layer {
        enum Wave { sine, triangle, square, saw, noise, string, all, recorded, instrument, recipe, words } wave = sine;
        const SoundRecipe* plays = nullptr;     // another recipe: an instrument, or somebody who speaks
        std::string says[2];                    // in Chinese and English
        std::filesystem::path font;             // of an instrument
        std::string preset;
        std::vector<Note> notes;
        double tune = 0;                        // seconds of a tune, its last rest included
        bool steady = false, each = false;      // without beginning or end; a note for each name

        Glide at, every, times = 1, loose, rise, hold, fade, level, side, echo;
        Glide low, high, narrow = 0.7, sway, pulse;
        Glide bright;                           // percent of its energy that come to lie above 3 kHz
        Glide pitch = 1;                        // of a recording: so many times as high, and as fast
        std::vector<Glide> band;
    };

    std::vector<std::string> names;             // each gets a sound of its own, as alike as two steps
    std::string folder;                         // "Sound/System"; none for instruments and speakers, which others play
    std::filesystem::path file;
    int line = 0;
    bool faulty = false;                        // told, and not rendered
    std::string text;                           // all that it is made from
    std::vector<Layer> layers;

    double softer = 0, key = 0, beat = 0, room = 0, loop = 0;
    bool placed = false, dull = false;          // heard at a place; exempt from what that asks for
    bool music = false;                         // for both ears, and goes round

    std::string voice;                          // of somebody who speaks
    double tone = 50, speed = 170, size = 1;
    std::vector<std::pair<std::string, const SoundRecipe*>> cast;       // who speaks the names that begin so

    std::set<const SoundSource*> sources = {};  // of its recordings
};

using SoundRecipes = std::deque<SoundRecipe>;   // they point at each other

SoundRecipes readRecipes(Pack& pack, const SoundSources& sources);           // all of content/sounds
