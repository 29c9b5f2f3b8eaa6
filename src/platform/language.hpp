#pragma once
#include <string>

// The machine's language: "en", "fr" …; Chinese is "zh-Hans", or "zh-Hant" where Traditional characters are written.
std::string machineLanguage();
