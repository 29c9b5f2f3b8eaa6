/*
 * Estimates the seconds of speech from a text's characters, its digits and the manner's speed.
 */
#include "platform/reading.hpp"

#include <algorithm>
#include <cmath>

double ReadingTime(const std::string& text, const Manner& how) {         // figures take longer than they look
    auto digits = std::ranges::count_if(text, [](char c) { return c >= '0' && c <= '9'; });
    // Bytes 10xxxxxx only continue a UTF-8 character, so 好 counts once, not three times.
    auto length = std::ranges::count_if(text, [](char c) { return (c & 0xC0) != 0x80; });
    double usual = double(length) * (how.english ? 0.07 : 0.25) + double(digits) * (how.english ? 0.3 : 0.1);
    // Speed 50 divides by 1, 100 by 3, and 0 by a third.
    return usual / std::pow(3, (how.speed - 50) / 50.);
}
