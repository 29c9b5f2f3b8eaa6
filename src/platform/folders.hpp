#pragma once
#include <filesystem>

// Where the packed content lies: beside the program or in a folder above it.
const std::filesystem::path& contentFolder();
