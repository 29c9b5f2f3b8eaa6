#include "ui/turns.hpp"

#include "core/captions.hpp"
#include "core/clock.hpp"
#include "core/speech.hpp"

namespace {
constexpr double answers = 1;                           // seconds in which a server answers the player
double acted = 0;
}

void PlayerActs() { acted = gameTime(); }
double SpeechTurn() {
    bool isAnswer = gameTime() >= acted && gameTime() < acted + answers;
    return isAnswer ? gameTime() : Captions::instance().spokenUntil[size_t(Channel::chat)];
}
