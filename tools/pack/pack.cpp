/*
 * Writes packed files, counts faults and keeps the list of what lies in the output folders. An
 * unchanged file is not written again, so its time stays older than the list, and finish can take
 * its digest from there instead of reading it. finish has to come after the tables and maps are
 * written, since it removes listed ones that were not made this time.
 */
#include "pack.hpp"

#include "core/digest.hpp"
#include "core/store.hpp"

#include <fstream>
#include <iostream>
#include <map>
#include <vector>

namespace fs = std::filesystem;

std::string whole(const fs::path& file) {
    std::ifstream in(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
}

void Pack::fault(const fs::path& file, int line, const std::string& what) {
    std::cerr << file.string() << ":" << line << ": " << what << "\n";
    ++faults;
}

void Pack::write(const std::string& name, const std::string& bytes) {
    made.insert(name);
    fs::path file = out / name;
    if (fs::exists(file) && whole(file) == bytes) return;
    fs::create_directories(file.parent_path());
    writeWhole(file, bytes);
}

// Updates compare with this list. Its lines: name|digest|size
void Pack::finish() {
    const fs::path list = out / "files.txt";
    std::map<std::string, std::string> known;
    std::ifstream before(list);
    for (std::string line; std::getline(before, line);) known[line.substr(0, line.find('|'))] = line;

    std::map<std::string, std::string> lines;
    std::vector<fs::path> outdated;
    for (auto& entry : fs::recursive_directory_iterator(out)) {
        std::string name = entry.path().lexically_relative(out);
        if (!entry.is_regular_file() || name.find('/') == name.npos) continue;          // content lies in folders
        bool ours = name.starts_with("Tables/") || name.starts_with("Maps/");
        // A table or map that the last list doesn't name stays, and is listed from now on.
        if (ours && known.contains(name) && !made.contains(name)) outdated.push_back(entry.path());
        else if (known.contains(name) && entry.last_write_time() < fs::last_write_time(list)) lines[name] = known[name];
        else lines[name] = name + "|" + Md5file(entry.path()) + "|" + std::to_string(entry.file_size());
    }
    // Removed after the walk, so that the folders don't change under the iterator.
    for (auto& file : outdated) fs::remove(file);
    std::string text;
    for (auto& [name, line] : lines) text += line + "\n";
    write("files.txt", text);
}
