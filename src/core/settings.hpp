#pragma once
#include "platform/live.hpp"

#include <filesystem>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <string>

// What the installation decides, not the player: addresses, keys and switches, from one JSON file. Whoever reads a
// setting names what holds without it; the defaults fit the practice world.
class Settings : public Live<Settings> {
public:
    explicit Settings(const std::filesystem::path& file = {});      // throws a sentence for the user when the file can't be read
    ~Settings();

    std::string text(const std::string& key, const std::string& fallback = "") const;
    double number(const std::string& key, double fallback = 0) const;
    bool on(const std::string& key, bool fallback = false) const { return number(key, fallback) != 0; }

private:
    std::unique_ptr<nlohmann::json> values;
};
inline Settings& settings() { return Settings::instance(); }
