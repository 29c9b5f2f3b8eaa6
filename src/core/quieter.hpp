#pragma once

// While one of these lives, sounds, voices and music step back; voice messages and speech don't. What the player has set stays.
struct Quieter {
    explicit Quieter(float level);
    ~Quieter();
    Quieter(const Quieter&) = delete;

private:
    float level;
};
