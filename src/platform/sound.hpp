#pragma once
#include <cmath>
#include <filesystem>
#include <optional>
#include <string>

// A place of the map or the battle field: x east, z north.
struct Place {
    float x = 0, z = 0;
};
inline float distance(Place a, Place b) { return std::hypot(b.x - a.x, b.z - a.z); }

// Where a sound can be heard: within so many degrees, clockwise from the first, as seen from the sound. 0 is north.
struct Sector {
    float start = 0, width = 360;
};

// How a sound is heard. Without a place it is flat.
struct Sound {
    bool voice = false;                     // as loud as voices, not as effects
    std::optional<Place> at = {};
    float pitch = 1;
    int id = 0;                             // those of one id are cut off together
    double delay = 0;                       // seconds until it begins
    bool loops = false;
    bool reverb = false;
    float level = 1;
    float reach = 50;                       // no longer heard from here on
    Sector sector = {};
    std::filesystem::path recording = {};   // a voice message: the file that is played instead of the named sound
    bool english = false;                   // its English recording, where there is one
};

// The file that is played; none if there is no such sound.
std::optional<std::string> recordingOf(const std::filesystem::path& content, const std::string& name, const Sound& how);

// How loud each kind of sound is, 0 to 1. Speech keeps its own.
struct Volumes {
    float sounds = 1, voices = 1, messages = 1, music = 1;
};

enum class Speakers { stereo = 1, mono, surround, encoded };      // encoded: surround in two channels
