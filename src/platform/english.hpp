#pragma once
#include <string>

// An English text as the English voice of espeak-ng has to get it: that voice makes words of some letters ("ep", "eksp"), reads dates
// and shares by their signs, and makes no pause between words without a blank.
std::u32string forEnglish(const std::u32string& text);
