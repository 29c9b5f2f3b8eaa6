#include "platform/language.hpp"

#include <cstdlib>

std::string machineLanguage() {
    std::string lang = std::getenv("LANG") ? std::getenv("LANG") : "";
    for (auto* traditional : {"zh_TW", "zh_HK", "zh_MO", "zh_Hant"})
        if (lang.starts_with(traditional)) return "zh-Hant";
    if (lang.starts_with("zh")) return "zh-Hans";
    size_t end = lang.find_first_of("_.@");
    return end == 2 ? lang.substr(0, end) : "en";
}
