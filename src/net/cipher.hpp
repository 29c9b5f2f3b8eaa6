#pragma once
#include <optional>
#include <string>

// Keys are settings; without them those of the practice world hold.
std::string firstSignKey();                 // signs every request until a login's answer brings another key
std::string loginKey();                     // opens that one

// The cipher in which a login's answer brings the key that signs all later requests. Its own kind of DES: bits count from
// each byte's low end, and the halves stay where they are at the end. The key is eight characters long.
std::string EncodePwd(const std::string& text, const std::string& key = loginKey());
std::optional<std::string> DecodePwd(const std::string& enciphered, const std::string& key = loginKey());      // none if it is damaged
