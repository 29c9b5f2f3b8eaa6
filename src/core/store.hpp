#pragma once
#include <algorithm>
#include <concepts>
#include <filesystem>
#include <limits>
#include <map>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>

// Values that outlive the program, kept in one readable file that is written anew at each change. Only its owner may read it.
class Store {
public:
    explicit Store(std::filesystem::path file);         // a damaged file is set aside, and the one before it or defaults hold
    ~Store();

    std::optional<double> number(const std::string& key) const;
    std::optional<std::string> text(const std::string& key) const;
    void set(const std::string& key, const std::string& text);
    void set(const std::string& key, double number);    // kept to four decimals: 0.45, not 0.44999998807907104
    void remove(const std::string& key);

    bool isSaved = true;                                // false: the last change couldn't be written

private:
    void save();
    std::filesystem::path file;
    std::unique_ptr<nlohmann::json> values;
};

nlohmann::json readObject(const std::filesystem::path& file);       // an empty one if there is no file, or only damaged ones

// What can't be read is kept beside, and nothing is written over it. True: the one that was kept before it stands in its place.
bool SetAside(const std::filesystem::path& file);
std::map<std::string, bool>& SetAside();                // the same by their names, until the player has been told

constexpr auto forOwner = std::filesystem::perms::owner_read | std::filesystem::perms::owner_write;

// Replaces a file by rename, so that an interrupted or failed write leaves the old one whole. What is its owner's is on the disk by
// then, so that a power cut does, too.
void writeWhole(const std::filesystem::path& file, const std::string& content, std::optional<std::filesystem::perms> who = {});

// The same for what readObject reads. It goes on without: false, and logged, if it can't be written.
bool keepWhole(const std::filesystem::path& file, const std::string& content);

// One value of the store, with what holds until it is first set: prefs().IsSpeakDir = true;
template <class T> class Pref {
public:
    Pref(Store& store, std::string key, T fallback) : store(store), key(std::move(key)), fallback(std::move(fallback)) {}

    T get() const {
        if constexpr (std::same_as<T, std::string>) return store.text(key).value_or(fallback);
        else if (auto number = store.number(key)) {
            if constexpr (std::same_as<T, bool>) return *number == 1;
            else if constexpr (std::integral<T>) return T(std::clamp(*number, double(std::numeric_limits<T>::min()), double(std::numeric_limits<T>::max())));
            else return T(*number);
        } else return fallback;
    }
    operator T() const { return get(); }
    Pref& operator=(const T& value) {
        if constexpr (std::same_as<T, std::string>) store.set(key, value);
        else store.set(key, double(value));
        return *this;
    }

private:
    Store& store;
    std::string key;
    T fallback;
};
