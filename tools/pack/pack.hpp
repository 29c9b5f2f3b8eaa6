#pragma once
#include <filesystem>
#include <string>

// Where content is read and where the packed form goes. Faults are listed, the rest is still packed.
struct Pack {
    std::filesystem::path content, out;
    int faults = 0;

    void fault(const std::filesystem::path& file, int line, const std::string& what);
    bool current(const std::filesystem::path& made,
        const std::filesystem::path& from) const;       // newer than its source and this program
};

void packSounds(Pack& pack);                // content/sounds/System.txt: all of Sound/System
