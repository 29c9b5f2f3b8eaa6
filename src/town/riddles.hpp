#pragma once
#include "core/text.hpp"

#include <functional>

struct Role;

// Somebody lets the role listen, and asks what that was.
struct Riddle {
    int sound = 0;                                      // a row of QuestionSound that is heard before; 0: none
    Text words = {}, right = {}, wrong = {}, alsoWrong = {};
    Text again = {"不是这个。再听一次。", "Not that one. Listen again."};            // after a wrong answer
};
void LetHear(Role& role, int npc, int sound, std::function<void(Role&)> then);
void AskByEar(Role& role, int npc, const Riddle& riddle, std::function<void(Role&, bool isRight)> answered);
