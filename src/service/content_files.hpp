#pragma once
#include "core/routine.hpp"

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <vector>

// A file of the game's content, as an update server lists it.
struct ContentFile {
    std::string name, digest;
    std::int64_t size;
};
// Lines: name|digest|size. The first of a name counts; names that leave the folder are left out. None if this is no such list.
std::optional<std::vector<ContentFile>> readList(const std::string& text);

// What is here already. Lists vouch for it: the shipped one, and our own of what updates brought.
class ContentFiles {
public:
    RoutineFor<std::vector<ContentFile>> missing(std::vector<ContentFile> listed);
    void put(const ContentFile& file, const std::filesystem::path& fresh);         // in place of the old one

private:
    std::map<std::string, std::string> own;             // digests by name
    void writeOwn() const;
};
