#pragma once
#include <array>

// Puts surround sound into two channels so that a decoder finds it again: what lies behind is turned by a quarter of a
// wave, one way in the left channel and the other way in the right.
class SurroundEncoder {
public:
    void encode(const float* six, float* two, int frames);      // front left and right, centre, bass, back left and right

private:
    // Leaves every pitch as loud as it is and only turns it. The two kinds stay a quarter of a wave apart.
    struct Turn {
        std::array<float, 4> squares;
        struct {
            float in[2], out[2];
        } past[4] = {};
        float step(float value);
    };
    static constexpr std::array<float, 4> ahead = {0.47940086f, 0.87621849f, 0.97659759f, 0.99749926f};
    static constexpr std::array<float, 4> behind = {0.16175850f, 0.73302893f, 0.94534970f, 0.99059916f};
    Turn frontLeft{ahead}, frontRight{ahead}, backLeft{behind}, backRight{behind};
    float before[2] = {};                       // the front comes a frame later
};
