#include "ui/turns.hpp"

#include "core/captions.hpp"
#include "core/clock.hpp"
#include "core/speech.hpp"

#include <algorithm>

namespace {
constexpr double answers = 1;                           // seconds in which a server answers the player
constexpr double patience = 5;                          // nobody stands there in silence
double acted = 0;
}

void PlayerActs() { acted = gameTime(); }
double SpeechTurn() {
    bool isAnswer = gameTime() >= acted && gameTime() < acted + answers;
    return isAnswer ? gameTime() : std::min(Captions::instance().spokenUntil[size_t(Channel::chat)], gameTime() + patience);
}
