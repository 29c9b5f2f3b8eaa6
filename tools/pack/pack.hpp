#pragma once
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <set>
#include <string>
#include <vector>

struct WrittenTable;

// Where content is read and where the packed form goes. Faults are listed, the rest is still packed.
struct Pack {
    std::filesystem::path content, out;
    std::filesystem::path recordings = std::string(std::getenv("HOME") ? std::getenv("HOME") : "") + "/.cache/driftmoor/recordings";
    int faults = 0;
    std::set<std::string> made = {};        // all tables and maps: "Maps/m6.txt"
    std::shared_ptr<const std::vector<WrittenTable>> tables = {};           // once they are read

    void fault(const std::filesystem::path& file, int line, const std::string& what);
    void write(const std::string& name, const std::string& bytes);        // only if they are others than before
    void finish();                          // removes tables and maps that are no more, and lists all that there is
};

std::string whole(const std::filesystem::path& file);

void packSounds(Pack& pack);                // content/sounds: rendered
void packTables(Pack& pack);                // content/tables: the database and the packed tables
void packMaps(Pack& pack);                  // content/maps: checked, otherwise as they are
void checkSounds(Pack& pack, const std::filesystem::path& code);        // the packed ones, and the names that code uses
