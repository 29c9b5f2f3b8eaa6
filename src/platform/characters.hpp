#pragma once
#include <string>
#include <string_view>

// Whole characters instead of bytes. What is none (broken bytes, halves of a pair) is left out.
std::u32string characters(std::string_view text);
std::string bytes(std::u32string_view text);

// Chinese in the other script, character by character.
std::string ToTraditionalChinese(std::string_view text);
char32_t simplified(char32_t character);
