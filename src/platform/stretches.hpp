#pragma once
#include <string>
#include <vector>

// A piece of a text for one of the two voices of espeak-ng, written as that voice says it right.
struct Stretch {
    bool chinese;
    std::string text;
    double pause = 0;                       // seconds behind it, at the usual speed
};

// Chinese and Latin letters each go to their own voice. Figures and signs go with the words beside them, else with the game's
// language. Nothing in the text is a command to the voice; signs that stand alone are named.
std::vector<Stretch> stretches(const std::string& text, bool english);
