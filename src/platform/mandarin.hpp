#pragma once
#include <string>

// A Chinese text as the Mandarin voice of espeak-ng has to get it: that voice leaves out decimal points, makes a million of a
// hundred million, says signs in English, and knows one reading of each character.
std::u32string forMandarin(const std::u32string& text);
