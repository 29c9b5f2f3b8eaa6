#pragma once
#include <filesystem>
#include <set>
#include <string>

// Where content is read and where the packed form goes. Faults are listed, the rest is still packed.
struct Pack {
    std::filesystem::path content, out;
    int faults = 0;
    std::set<std::string> made = {};        // everything that belongs to the packed content: "Sound/System/edge.wav"

    void fault(const std::filesystem::path& file, int line, const std::string& what);
    bool current(const std::filesystem::path& made,
        const std::filesystem::path& from) const;       // newer than its source and this program
    void write(const std::string& name, const std::string& bytes);        // only if they are others than before
    void finish();                          // lists what was made, and removes what no longer is
};

void packSounds(Pack& pack);                // content/sounds/System.txt: all of Sound/System
void packTables(Pack& pack);                // content/tables: the database and the packed tables
void packMaps(Pack& pack);                  // content/maps: checked, otherwise as they are
