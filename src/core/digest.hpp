#pragma once
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

// MD5 as servers and update lists expect it: 32 lower-case hexadecimal digits.
class Md5 {                             // of bytes that come piece by piece
public:
    Md5();
    void add(std::string_view bytes);
    std::string digits();               // once, at the end

private:
    std::shared_ptr<void> state;
};
std::string GetMD5WithString(std::string_view bytes);
std::string Md5file(const std::filesystem::path& file);         // throws when it can't be read
std::string EncryptData(std::string_view password);             // of its characters in code page 936
bool IsPassword(std::string_view text);                         // does every character of it count there?
