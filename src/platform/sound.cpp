/*
 * Finds the file for a sound. A recording given in how wins; then comes the English name, if asked
 * for, and last the plain one. For either name an update goes before what is in content, so an
 * English file in content still beats an updated plain one.
 */
#include "platform/sound.hpp"

#include "platform/folders.hpp"
#include "platform/sound_file.hpp"

#include <map>

namespace {
// What the game came with stays where it is while it runs: a battle's round looks for hundreds.
const std::optional<std::string>& packed(const std::filesystem::path& content, const std::string& name) {
    static std::map<std::string, std::optional<std::string>> known;
    // A miss is remembered like a find, so a file added to content later stays unknown. No lock
    // guards the map: calls must not overlap.
    auto [found, isNew] = known.try_emplace(content.native() + "/" + name);
    if (isNew) found->second = soundFile(content, name);
    return found->second;
}
}

std::optional<std::string> recordingOf(const std::filesystem::path& content, const std::string& name, const Sound& how) {
    if (!how.recording.empty()) return how.recording;
    for (std::string language : {"English/", ""}) {
        if (!language.empty() && !how.english) continue;
        if (auto updated = updatesFolder().empty() ? std::nullopt : soundFile(updatesFolder(), language + name)) return updated;
        if (auto& file = packed(content, language + name)) return file;
    }
    return {};
}
