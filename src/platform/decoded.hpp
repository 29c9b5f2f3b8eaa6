#pragma once
#include <filesystem>
#include <map>

// Sounds as they are played, decoded once. What hasn't been heard for longest makes room for others.
class DecodedSounds {
public:
    explicit DecodedSounds(size_t most = 64 << 20) : most(most) {}       // bytes

    struct Sound {
        unsigned buffer = 0;                    // none if the file can't be read
        double seconds = 0;
        size_t bytes = 0;
        long used = 0;
    };
    Sound get(const std::filesystem::path& file);
    size_t bytes() const { return total; }

private:
    std::map<std::pair<std::filesystem::path, std::filesystem::file_time_type>, Sound> sounds;      // an update may replace a file
    size_t most, total = 0;
    long uses = 0;

    void makeRoom(size_t bytes);
};
