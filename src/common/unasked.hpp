#pragma once
#include "core/routine.hpp"
#include "core/text.hpp"

// Whatever speaks without having been asked goes through here, so that nobody talks into a talk, a question, a story, a battle, a
// game, typing or the newcomer guide. What the player has set off himself is told at once: with Msg, or a Report.
enum class Urgency {
    news,                                               // waits until one can listen; after five minutes it is only found in its list
    atEntry,                                            // "3 new letters": what waits for a role that enters becomes one sentence
    tonight,                                            // stands first in it: what there is only today
    chatter                                             // now or never, and by all features together once in three minutes
};
void Mention(const Text& words, Urgency urgency = Urgency::news);
bool CanListen();                                       // for who wants more than to say something
bool IsTalkedTo();                                      // in a talk, a question or a story: for these, lines of the chat wait as well
Until FreeToListen(double patience);                    // at once, or a moment after what goes on: something else may follow it

// A member of a game's screen: as long as it lives, nobody is to speak into it.
struct Undisturbed {
    Undisturbed();
    ~Undisturbed();
    Undisturbed(const Undisturbed&) = delete;
};

bool IsSomebodyTalking();                               // in a talk that is open, or a recorded voice right beside the player's ear
