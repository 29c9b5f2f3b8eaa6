#include "net/cipher.hpp"

#include "core/settings.hpp"

#include <array>
#include <codecvt>
#include <cstdint>
#include <cstring>
#include <locale>
#include <span>

// A block is a number whose bit i is bit i of the text, so that a table of places, counted from 1, moves its bits.
namespace {
using u8 = std::uint8_t;
using u64 = std::uint64_t;

// clang-format off
constexpr u8 keyPlaces[56] = {
    57, 49, 41, 33, 25, 17,  9,  1, 58, 50, 42, 34, 26, 18, 10,  2, 59, 51, 43, 35, 27, 19, 11,  3, 60, 52, 44, 36,
    63, 55, 47, 39, 31, 23, 15,  7, 62, 54, 46, 38, 30, 22, 14,  6, 61, 53, 45, 37, 29, 21, 13,  5, 28, 20, 12,  4};
constexpr u8 roundKeyPlaces[48] = {
    14, 17, 11, 24,  1,  5,  3, 28, 15,  6, 21, 10, 23, 19, 12,  4, 26,  8, 16,  7, 27, 20, 13,  2,
    41, 52, 31, 37, 47, 55, 30, 40, 51, 45, 33, 48, 44, 49, 39, 56, 34, 53, 46, 42, 50, 36, 29, 32};
constexpr u8 shifts[16] = {1, 1, 2, 2, 2, 2, 2, 2, 1, 2, 2, 2, 2, 2, 2, 1};
constexpr u8 first[64] = {
    58, 50, 42, 34, 26, 18, 10, 2, 60, 52, 44, 36, 28, 20, 12, 4, 62, 54, 46, 38, 30, 22, 14, 6, 64, 56, 48, 40, 32, 24, 16, 8,
    57, 49, 41, 33, 25, 17,  9, 1, 59, 51, 43, 35, 27, 19, 11, 3, 61, 53, 45, 37, 29, 21, 13, 5, 63, 55, 47, 39, 31, 23, 15, 7};
constexpr u8 last[64] = {
    40, 8, 48, 16, 56, 24, 64, 32, 39, 7, 47, 15, 55, 23, 63, 31, 38, 6, 46, 14, 54, 22, 62, 30, 37, 5, 45, 13, 53, 21, 61, 29,
    36, 4, 44, 12, 52, 20, 60, 28, 35, 3, 43, 11, 51, 19, 59, 27, 34, 2, 42, 10, 50, 18, 58, 26, 33, 1, 41,  9, 49, 17, 57, 25};
constexpr u8 widened[48] = {
    32,  1,  2,  3,  4,  5,  4,  5,  6,  7,  8,  9,  8,  9, 10, 11, 12, 13, 12, 13, 14, 15, 16, 17,
    16, 17, 18, 19, 20, 21, 20, 21, 22, 23, 24, 25, 24, 25, 26, 27, 28, 29, 28, 29, 30, 31, 32,  1};
constexpr u8 mixed[32] = {
    16, 7, 20, 21, 29, 12, 28, 17,  1, 15, 23, 26,  5, 18, 31, 10, 2, 8, 24, 14, 32, 27,  3,  9, 19, 13, 30,  6, 22, 11,  4, 25};
constexpr u8 boxes[8][4][16] = {
    {{14, 4, 13, 1, 2, 15, 11, 8, 3, 10, 6, 12, 5, 9, 0, 7}, {0, 15, 7, 4, 14, 2, 13, 1, 10, 6, 12, 11, 9, 5, 3, 8},
     {4, 1, 14, 8, 13, 6, 2, 11, 15, 12, 9, 7, 3, 10, 5, 0}, {15, 12, 8, 2, 4, 9, 1, 7, 5, 11, 3, 14, 10, 0, 6, 13}},
    {{15, 1, 8, 14, 6, 11, 3, 4, 9, 7, 2, 13, 12, 0, 5, 10}, {3, 13, 4, 7, 15, 2, 8, 14, 12, 0, 1, 10, 6, 9, 11, 5},
     {0, 14, 7, 11, 10, 4, 13, 1, 5, 8, 12, 6, 9, 3, 2, 15}, {13, 8, 10, 1, 3, 15, 4, 2, 11, 6, 7, 12, 0, 5, 14, 9}},
    {{10, 0, 9, 14, 6, 3, 15, 5, 1, 13, 12, 7, 11, 4, 2, 8}, {13, 7, 0, 9, 3, 4, 6, 10, 2, 8, 5, 14, 12, 11, 15, 1},
     {13, 6, 4, 9, 8, 15, 3, 0, 11, 1, 2, 12, 5, 10, 14, 7}, {1, 10, 13, 0, 6, 9, 8, 7, 4, 15, 14, 3, 11, 5, 2, 12}},
    {{7, 13, 14, 3, 0, 6, 9, 10, 1, 2, 8, 5, 11, 12, 4, 15}, {13, 8, 11, 5, 6, 15, 0, 3, 4, 7, 2, 12, 1, 10, 14, 9},
     {10, 6, 9, 0, 12, 11, 7, 13, 15, 1, 3, 14, 5, 2, 8, 4}, {3, 15, 0, 6, 10, 1, 13, 8, 9, 4, 5, 11, 12, 7, 2, 14}},
    {{2, 12, 4, 1, 7, 10, 11, 6, 8, 5, 3, 15, 13, 0, 14, 9}, {14, 11, 2, 12, 4, 7, 13, 1, 5, 0, 15, 10, 3, 9, 8, 6},
     {4, 2, 1, 11, 10, 13, 7, 8, 15, 9, 12, 5, 6, 3, 0, 14}, {11, 8, 12, 7, 1, 14, 2, 13, 6, 15, 0, 9, 10, 4, 5, 3}},
    {{12, 1, 10, 15, 9, 2, 6, 8, 0, 13, 3, 4, 14, 7, 5, 11}, {10, 15, 4, 2, 7, 12, 9, 5, 6, 1, 13, 14, 0, 11, 3, 8},
     {9, 14, 15, 5, 2, 8, 12, 3, 7, 0, 4, 10, 1, 13, 11, 6}, {4, 3, 2, 12, 9, 5, 15, 10, 11, 14, 1, 7, 6, 0, 8, 13}},
    {{4, 11, 2, 14, 15, 0, 8, 13, 3, 12, 9, 7, 5, 10, 6, 1}, {13, 0, 11, 7, 4, 9, 1, 10, 14, 3, 5, 12, 2, 15, 8, 6},
     {1, 4, 11, 13, 12, 3, 7, 14, 10, 15, 6, 8, 0, 5, 9, 2}, {6, 11, 13, 8, 1, 4, 10, 7, 9, 5, 0, 15, 14, 2, 3, 12}},
    {{13, 2, 8, 4, 6, 15, 11, 1, 10, 9, 3, 14, 5, 0, 12, 7}, {1, 15, 13, 8, 10, 3, 7, 4, 12, 5, 6, 11, 0, 14, 9, 2},
     {7, 11, 4, 1, 9, 12, 14, 2, 0, 6, 10, 13, 15, 3, 5, 8}, {2, 1, 14, 7, 4, 10, 8, 13, 15, 12, 9, 0, 3, 5, 6, 11}}};
// clang-format on

u64 moved(u64 bits, std::span<const u8> places) {
    u64 out = 0;
    for (std::size_t to = 0; to < places.size(); ++to) out |= (bits >> (places[to] - 1) & 1) << to;
    return out;
}

std::array<u64, 16> roundKeys(const std::string& key) {
    constexpr u64 half = (1 << 28) - 1;
    u64 bits = 0;
    std::memcpy(&bits, key.data(), std::min(key.size(), sizeof bits));
    bits = moved(bits, keyPlaces);
    std::array<u64, 16> keys;
    for (std::size_t round = 0; round < keys.size(); ++round) {
        auto turned = [by = shifts[round]](u64 side) { return (side >> by | side << (28 - by)) & half; };
        bits = turned(bits & half) | turned(bits >> 28) << 28;
        keys[round] = moved(bits, roundKeyPlaces);
    }
    return keys;
}

u64 scrambled(u64 side, u64 key) {
    u64 in = moved(side, widened) ^ key, out = 0;
    for (int box = 0; box < 8; ++box, in >>= 6) {
        auto bit = [in](int i) { return in >> i & 1; };
        out |= u64(boxes[box][2 * bit(0) + bit(5)][8 * bit(1) + 4 * bit(2) + 2 * bit(3) + bit(4)]) << (4 * box);
    }
    return moved(out, mixed);
}

enum class Way { encipher, decipher };
void run(std::string& bytes, const std::string& key, Way way) {
    auto keys = roundKeys(key);
    for (std::size_t at = 0; at < bytes.size(); at += sizeof(u64)) {
        u64 block;
        std::memcpy(&block, &bytes[at], sizeof block);
        block = moved(block, first);
        u64 left = block & 0xFFFFFFFF, right = block >> 32;
        for (std::size_t round = 0; round < keys.size(); ++round) {
            if (way == Way::encipher) left = std::exchange(right, left ^ scrambled(right, keys[round]));
            else right = std::exchange(left, right ^ scrambled(left, keys[15 - round]));
        }
        block = moved(left | right << 32, last);
        std::memcpy(&bytes[at], &block, sizeof block);
    }
}

using Utf16 = std::wstring_convert<std::codecvt_utf8_utf16<char16_t>, char16_t>;
bool isPlain(char c) { return (c >= '0' && c <= '9') || ((c | 0x20) >= 'a' && (c | 0x20) <= 'z'); }
int digit(char c) { return !isPlain(c) ? 0 : c <= '9' ? c - '0' : (c | 0x20) - 'a' + 10; }
}

std::string firstSignKey() { return settings().text("sign_key"); }
std::string loginKey() { return settings().text("login_key"); }

std::string EncodePwd(const std::string& text, const std::string& key) {
    std::u16string wide = Utf16().from_bytes(text);
    wide.resize((wide.size() + 3) / 4 * 4);
    std::string bytes(reinterpret_cast<const char*>(wide.data()), wide.size() * sizeof(char16_t)), out;
    run(bytes, key, Way::encipher);
    for (char c : bytes) {
        if (isPlain(c)) out += c;
        else out.append({'%', "0123456789ABCDEF"[u8(c) >> 4], "0123456789ABCDEF"[u8(c) & 15]});
    }
    return out;
}

std::optional<std::string> DecodePwd(const std::string& enciphered, const std::string& key) {
    std::string bytes;
    for (std::size_t at = 0; at < enciphered.size(); ++at) {
        if (isPlain(enciphered[at])) {
            bytes += enciphered[at];
            continue;
        }
        if (at + 2 >= enciphered.size()) return {};
        bytes += char(digit(enciphered[at + 1]) * 16 + digit(enciphered[at + 2]));
        at += 2;
    }
    if (bytes.size() % sizeof(u64)) return {};
    run(bytes, key, Way::decipher);
    std::u16string wide(bytes.size() / sizeof(char16_t), u'\0');
    std::memcpy(wide.data(), bytes.data(), bytes.size());
    wide.erase(wide.find_last_not_of(u'\0') + 1);
    try {
        return Utf16().to_bytes(wide);
    } catch (const std::range_error&) {
        return {};
    }
}
