#pragma once

struct Input;

// The machine's own screen reader speaks outside the game and while the player types. Inside, it would talk over the game and
// catch its gestures.
class ScreenReader {
public:
    ScreenReader();
    void tick(const Input& input);

private:
    bool away = false, speaks = false;
    double back = -1;                               // when the player came back
    double next = 0.5;                              // a reader that has begun again by itself is silenced again
};
