#include "pack.hpp"

#include "core/digest.hpp"
#include "core/store.hpp"

#include <fstream>
#include <iostream>

namespace fs = std::filesystem;

namespace {
std::string whole(const fs::path& file) {
    std::ifstream in(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
}
}

void Pack::fault(const fs::path& file, int line, const std::string& what) {
    std::cerr << file.string() << ":" << line << ": " << what << "\n";
    ++faults;
}

bool Pack::current(const fs::path& made, const fs::path& from) const {
    static const auto program = fs::last_write_time(fs::read_symlink("/proc/self/exe"));
    std::error_code missing;
    auto time = fs::last_write_time(made, missing);
    return !missing && time > fs::last_write_time(from) && time > program;
}

void Pack::write(const std::string& name, const std::string& bytes) {
    made.insert(name);
    fs::path file = out / name;
    if (fs::exists(file) && whole(file) == bytes) return;
    fs::create_directories(file.parent_path());
    writeWhole(file, bytes);
}

void Pack::finish() {
    if (faults) return;
    std::ifstream before(out / "files.txt");
    for (std::string line; std::getline(before, line);)
        if (std::string name = line.substr(0, line.find('|')); !made.contains(name)) fs::remove(out / name);

    std::string list;                       // updates compare with it
    for (auto& name : made) list += name + "|" + Md5file(out / name) + "|" + std::to_string(fs::file_size(out / name)) + "\n";
    write("files.txt", list);
}
