#pragma once
#include "practice/role.hpp"

#include <filesystem>
#include <map>

// What was kept under other names: {"Record.now", "before"}. Whoever comes back after an update finds everything.
extern const std::map<std::string, std::string> formerNames;

// What the practice world keeps from one run to the next, in a file that only its owner can read.
struct Kept {
    std::map<u32, Account> accounts;
    std::map<u32, Role> roles;                          // those without an account are left out
    u32 lastGone = 0;                                   // the highest number of a deleted role: nobody gets it with its friends, spouse and letters

    void load(const std::filesystem::path& file);
    bool save(const std::filesystem::path& file) const;             // false: it can't be written
};
