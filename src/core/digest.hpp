#pragma once
#include <filesystem>
#include <string>
#include <string_view>

// MD5 as servers and update lists expect it: 32 lower-case hexadecimal digits.
std::string GetMD5WithString(std::string_view bytes);
std::string Md5file(const std::filesystem::path& file);         // throws when it can't be read
std::string EncryptData(std::string_view password);             // of its characters in code page 936
