#pragma once
#include <filesystem>
#include <string>

class Store;

// What nobody else may read, such as saved passwords: it stands in the preferences enciphered, under a key of this
// installation's own. What can't be opened again, because somebody changed it, counts as not saved.
class Secrets {
public:
    Secrets(Store& store, std::filesystem::path keyFile) : store(store), keyFile(std::move(keyFile)) {}

    void set(const std::string& name, const std::string& secret);       // an empty one forgets
    std::string get(const std::string& name) const;     // empty if there is none

    // For whoever keeps a file of their own. Empty where that fails.
    std::string sealed(const std::string& name, const std::string& secret) const;
    std::string opened(const std::string& name, const std::string& sealed) const;

private:
    Store& store;
    std::filesystem::path keyFile;                      // made with the first secret
};
