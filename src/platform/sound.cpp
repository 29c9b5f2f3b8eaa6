#include "platform/sound.hpp"

#include "platform/sound_file.hpp"

std::optional<std::filesystem::path> recordingOf(const std::filesystem::path& content, const std::string& name, const Sound& how) {
    if (!how.recording.empty()) return how.recording;
    auto english = how.english ? soundFile(content, "English/" + name) : std::nullopt;
    return english ? english : soundFile(content, name);
}
