#pragma once
#include "core/text.hpp"
#include "platform/live.hpp"

#include <filesystem>
#include <memory>
#include <stdexcept>
#include <nlohmann/json_fwd.hpp>
#include <string>

// Why the game can't begin: for the terminal, and in a few words for the ear.
struct CannotBegin : std::runtime_error {
    Text words;
    CannotBegin(const std::string& what, Text words) : runtime_error(what), words(std::move(words)) {}
};

// What the installation decides, not the player: addresses, keys and switches. Those in content/settings.json fit the
// practice world; a settings file of one's own replaces single ones.
class Settings : public Live<Settings> {
public:
    explicit Settings(const std::filesystem::path& content, const std::filesystem::path& own = {});     // throws CannotBegin
    ~Settings();

    std::string text(const std::string& key, const std::string& fallback = "") const;
    double number(const std::string& key, double fallback = 0) const;
    bool on(const std::string& key, bool fallback = false) const { return number(key, fallback) != 0; }

private:
    std::unique_ptr<nlohmann::json> values;
};
inline Settings& settings() { return Settings::instance(); }
