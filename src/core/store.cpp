#include "core/store.hpp"

#include "platform/log.hpp"

#include <cmath>
#include <fcntl.h>
#include <fstream>
#include <nlohmann/json.hpp>
#include <unistd.h>

namespace {
std::filesystem::path earlier(std::filesystem::path file) { return file += ".earlier"; }

bool flush(const std::filesystem::path& file) {
    int written = openat(AT_FDCWD, file.c_str(), O_RDONLY | O_CLOEXEC);
    bool isFlushed = !fsync(written);
    close(written);
    return isFlushed;
}
}

std::map<std::string, bool>& SetAside() {
    static std::map<std::string, bool> names;
    return names;
}

bool SetAside(const std::filesystem::path& file) {
    auto aside = file;
    aside += ".damaged";
    std::error_code failed;
    std::filesystem::rename(file, aside, failed);
    LogError(file.string() + " can't be read; it is set aside as " + aside.filename().string());
    std::filesystem::rename(earlier(file), file, failed);
    return SetAside()[file.stem()] = !failed;
}

nlohmann::json readObject(const std::filesystem::path& file) {
    std::ifstream in(file);
    if (!in) return nlohmann::json::object();
    auto values = nlohmann::json::parse(in, nullptr, false);
    if (values.is_object()) return values;
    return SetAside(file) ? readObject(file) : nlohmann::json::object();
}

Store::Store(std::filesystem::path path) : file(std::move(path)), values(std::make_unique<nlohmann::json>(readObject(file))) {}
Store::~Store() = default;

std::optional<double> Store::number(const std::string& key) const {
    auto value = values->find(key);
    if (value == values->end() || !(value->is_number() || value->is_boolean())) return {};
    return value->is_boolean() ? double(value->get<bool>()) : value->get<double>();
}

std::optional<std::string> Store::text(const std::string& key) const {
    auto value = values->find(key);
    if (value == values->end() || !value->is_string()) return {};
    return value->get<std::string>();
}

void Store::set(const std::string& key, const std::string& text) {
    (*values)[key] = text;
    save();
}

void Store::set(const std::string& key, double number) {
    double rounded = std::round(number * 1e4) / 1e4;
    if (rounded == std::floor(rounded) && std::abs(rounded) < 1e15) (*values)[key] = std::int64_t(rounded);
    else (*values)[key] = rounded;
    save();
}

void Store::remove(const std::string& key) {
    values->erase(key);
    save();
}

void Store::save() {                                    // what was set holds in any case until the end of this run
    isSaved = keepWhole(file, values->dump(1, ' ', false, nlohmann::json::error_handler_t::replace) + "\n");
}

void writeWhole(const std::filesystem::path& file, const std::string& content, std::optional<std::filesystem::perms> who) {
    auto fresh = file;
    fresh += ".new";
    std::ofstream out(fresh, std::ios::binary);
    if (who && out) std::filesystem::permissions(fresh, *who);          // before there is anything to read
    out << content;
    out.close();
    if (!out || (who && !flush(fresh))) throw std::runtime_error(fresh.string() + " can't be written");
    std::filesystem::rename(fresh, file);
}

bool keepWhole(const std::filesystem::path& file, const std::string& content) {
    std::error_code none;                               // before the first time
    std::filesystem::remove(earlier(file), none);
    std::filesystem::create_hard_link(file, earlier(file), none);
    try {
        writeWhole(file, content, forOwner);
        return true;
    } catch (const std::exception& error) {
        LogError(error.what());
        return false;
    }
}
