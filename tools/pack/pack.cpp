#include "pack.hpp"

#include <iostream>

namespace fs = std::filesystem;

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
