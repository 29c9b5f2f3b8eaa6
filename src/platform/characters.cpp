#include "platform/characters.hpp"

#include <unordered_map>

namespace {
constexpr char32_t pairs[] =            // a simplified character, then its Traditional one
#include "platform/traditional.inc"
    ;

std::unordered_map<char32_t, char32_t> table(int from) {
    std::unordered_map<char32_t, char32_t> other;
    for (size_t i = 0; i + 2 < std::size(pairs); i += 2) other.emplace(pairs[i + size_t(from)], pairs[i + size_t(1 - from)]);
    return other;
}
char32_t in(const std::unordered_map<char32_t, char32_t>& table, char32_t character) {
    auto other = table.find(character);
    return other == table.end() ? character : other->second;
}
}

std::u32string characters(std::string_view text) {
    static constexpr char32_t smallest[] = {0, 0x80, 0x800, 0x10000};
    std::u32string out;
    for (size_t at = 0; at < text.size();) {
        unsigned char first = static_cast<unsigned char>(text[at++]);
        int more = first < 0x80 ? 0 : first >= 0xF0 && first < 0xF8 ? 3 : first >= 0xE0 ? 2 : 1;
        if (first >= 0xF8 || (first >= 0x80 && first < 0xC0)) continue;
        char32_t code = more ? first & (0x3Fu >> more) : first;
        int left = more;
        for (; left && at < text.size() && (text[at] & 0xC0) == 0x80; --left) code = code << 6 | (text[at++] & 0x3F);
        bool half = code >= 0xD800 && code < 0xE000;
        if (!left && !half && code >= smallest[more] && code < 0x110000) out += code;
    }
    return out;
}

std::string bytes(std::u32string_view text) {
    std::string out;
    for (char32_t code : text) {
        int more = code < 0x80 ? 0 : code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
        out += char(more ? (0xFF00u >> (more + 1)) | code >> 6 * more : code);
        while (more--) out += char(0x80 | (code >> 6 * more & 0x3F));
    }
    return out;
}

std::string ToTraditionalChinese(std::string_view text) {
    static const auto table = ::table(0);
    auto all = characters(text);
    for (auto& character : all) character = in(table, character);
    return bytes(all);
}

char32_t simplified(char32_t character) {
    static const auto table = ::table(1);
    return in(table, character);
}
