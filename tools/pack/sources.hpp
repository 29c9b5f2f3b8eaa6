#pragma once
#include "pack.hpp"

#include <vector>

// A package of recordings or instruments: content/sounds/sources.list lists them, tools/setup has fetched them.
struct SoundSource {
    std::string package, licence;
    std::filesystem::path folder = {};
    bool goesWith(const SoundSource& other) const;      // in one sound
};

class SoundSources {
public:
    struct File {
        std::filesystem::path path;
        const SoundSource* source;
    };

    explicit SoundSources(Pack& pack);                  // tells what hasn't been fetched
    const File& find(const std::string& name) const;    // "horse-canter", or more of its path where several have that name
    const auto& all() const { return sources; }

    bool complete = true;

private:
    std::vector<std::unique_ptr<SoundSource>> sources;
    std::vector<File> files;
};
