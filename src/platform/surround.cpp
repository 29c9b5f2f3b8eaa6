/*
 * Mixes six-channel frames down to two, the back turned against the front. Filter memories and the
 * held-back front samples last between calls, so blocks of one stream must come in order.
 */
#include "platform/surround.hpp"

#include <utility>

namespace {
constexpr float centre = 0.7071f, near = 0.8165f, across = 0.5774f;
}

float SurroundEncoder::Turn::step(float value) {
    for (int i = 0; i < 4; ++i) {
        auto& [in, out] = past[i];
        // y[n] = a(x[n] + y[n-2]) - x[n-2]: index 1 must be read before the shifts below overwrite
        // it.
        float turned = squares[i] * (value + out[1]) - in[1];
        in[1] = std::exchange(in[0], value);
        out[1] = std::exchange(out[0], turned);
        value = turned;
    }
    return value;
}

void SurroundEncoder::encode(const float* six, float* two, int frames) {
    for (; frames--; six += 6, two += 2) {
        float left = std::exchange(before[0], frontLeft.step(six[0] + centre * six[2]));
        float right = std::exchange(before[1], frontRight.step(six[1] + centre * six[2]));
        two[0] = left - backLeft.step(near * six[4] + across * six[5]);
        two[1] = right + backRight.step(across * six[4] + near * six[5]);
    }
}
