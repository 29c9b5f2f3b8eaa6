#pragma once
#include <filesystem>

// Where the packed content lies: beside the program or in a folder above it.
const std::filesystem::path& contentFolder();

// Newer files of the same names, which updates brought: they win over those. The game sets it.
std::filesystem::path& updatesFolder();

// Where the client keeps what is its own. The game sets it.
std::filesystem::path& homeFolder();
