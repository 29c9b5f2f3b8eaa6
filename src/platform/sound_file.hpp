#pragma once
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class SndfileHandle;

// A decoded sound: 16 bit, mono or stereo, its channels side by side.
struct Samples {
    int channels = 1, rate = 48000;
    std::vector<short> data = {};
    double seconds() const { return double(data.size()) / channels / rate; }
};

// The file of a named sound ("Sound/System/edge"), whatever its kind. None if the name leads out of the folder.
std::optional<std::filesystem::path> soundFile(const std::filesystem::path& folder, const std::string& name);

double soundLength(const std::filesystem::path& file);                          // seconds, from the file's head; 0 if it can't be played
std::optional<Samples> readSound(const std::filesystem::path& file);            // none if it is broken, empty, or gigantic
bool writeSound(const std::filesystem::path& file, const Samples& sound);       // .wav, .ogg or .opus; false if it can't be written

// Music of any length, read a piece at a time and from its beginning again after its end.
class EndlessSound {
public:
    explicit EndlessSound(const std::filesystem::path& file);
    ~EndlessSound();
    Samples next(double seconds);           // without data once the file can't be read

private:
    std::unique_ptr<SndfileHandle> in;
};
