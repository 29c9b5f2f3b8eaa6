#include "core/settings.hpp"

#include "platform/log.hpp"

#include <algorithm>
#include <fstream>
#include <nlohmann/json.hpp>

namespace {
nlohmann::json read(const std::filesystem::path& file) {
    const Text words{"设置文件{0}读不出来，游戏无法开始", "The settings file {0} can't be read, so the game can't begin"};
    std::ifstream in(file);
    if (!in) throw CannotBegin("The settings file " + file.string() + " can't be read.", words(file.filename().string()));
    auto values = nlohmann::json::parse(in, nullptr, false, true);
    if (!values.is_object())
        throw CannotBegin("The settings file " + file.string() + " is not one JSON object.", words(file.filename().string()));
    return values;
}
}

Settings::Settings(const std::filesystem::path& content, const std::filesystem::path& own)
    : values(std::make_unique<nlohmann::json>(read(content / "settings.json"))) {
    if (own.empty()) return;
    auto wanted = read(own);
    for (auto& [key, value] : wanted.items())
        if (!values->contains(key)) LogError(own.string() + " has a setting that nobody reads: " + key);
    values->update(wanted);
}
Settings::~Settings() = default;

std::string Settings::text(const std::string& key, const std::string& fallback) const {
    auto value = values->find(key);
    return value != values->end() && value->is_string() && *value != "" ? value->get<std::string>() : fallback;
}

double Settings::number(const std::string& key, double fallback) const {
    auto value = values->find(key);
    if (value == values->end()) return fallback;
    return value->is_boolean() ? double(value->get<bool>()) : value->is_number() ? std::clamp(value->get<double>(), -1e9, 1e9) : fallback;
}
