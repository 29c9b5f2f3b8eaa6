#include "platform/sound.hpp"

#include "platform/folders.hpp"
#include "platform/sound_file.hpp"

std::optional<std::filesystem::path> recordingOf(const std::filesystem::path& content, const std::string& name, const Sound& how) {
    if (!how.recording.empty()) return how.recording;
    for (std::string language : {"English/", ""}) {
        if (!language.empty() && !how.english) continue;
        for (auto& folder : {updatesFolder(), content})
            if (auto file = folder.empty() ? std::nullopt : soundFile(folder, language + name)) return file;
    }
    return {};
}
