#include "platform/folders.hpp"

namespace fs = std::filesystem;

namespace {
fs::path find() {
    std::error_code error;
    fs::path beside = fs::read_symlink("/proc/self/exe", error).parent_path();
    for (fs::path folder = beside;; folder = folder.parent_path()) {
        if (fs::is_directory(folder / "content", error)) return folder / "content";
        if (folder == folder.parent_path()) return beside / "content";
    }
}
}

const fs::path& contentFolder() {
    static const fs::path folder = find();
    return folder;
}

fs::path& updatesFolder() {
    static fs::path folder;
    return folder;
}

fs::path& homeFolder() {
    static fs::path folder;
    return folder;
}
