#include "core/zither.hpp"

#include "core/audio.hpp"

#include <cmath>

namespace {
const std::string letters = "ZXCVBASDFGQWERT123456_P0O+I";
constexpr size_t notes = 21, firstTempo = 15, lastTempo = 18;
}

std::optional<Score::Beat> Score::next() {
    for (; at < text.size(); ++at) {
        size_t code = letters.find(text[at]);
        if (code == letters.npos || text[at] == '+') continue;
        if (at == 0 && code >= firstTempo && code <= lastTempo) {
            tempo = int(code - firstTempo) + 1;
            continue;
        }
        Beat beat{.seconds = (0.625 - 0.125 * tempo) * (text[at] == 'O' ? 4 : 1)};
        if (code < notes) {
            beat.note = int(code);
            while (beat.semitones < 2 && at > size_t(beat.semitones) && text[at - beat.semitones - 1] == '+') ++beat.semitones;
        }
        for (bool more = true; more && at + 1 < text.size();) {
            switch (text[at + 1]) {
                case '_': beat.seconds /= 2; break;
                case 'P': beat.seconds /= 16; break;
                case 'I':
                    more = together < 4;
                    if (!more) break;
                    ++together;
                    beat.seconds = 0;
                    break;
                default: more = false; continue;
            }
            ++at;
        }
        if (beat.seconds > 0) together = 0;
        ++at;
        return beat;
    }
    return {};
}

Routine PlayGuzheng(std::string text, Sound how) {
    Score score{.text = std::move(text)};
    co_await PlayGuzheng(score, how);
}

Routine PlayGuzheng(Score& score, Sound how) {
    while (auto beat = score.next()) {
        how.pitch = float(std::pow(1.059463, beat->semitones));
        if (beat->note >= 0) PlayAudio("Sound/GuZheng/" + std::to_string(beat->note), how);
        if (beat->seconds > 0) co_await wait(beat->seconds);
    }
}
