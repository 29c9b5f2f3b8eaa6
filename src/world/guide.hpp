#pragma once
#include "core/text.hpp"

// How far the newcomer guide has come. It begins with a new role, and other screens go by it.
enum class GuideProcess {
    start,                                      // learns to walk and turn; keys mean nothing else
    nav,                                        // chooses somebody from the list of people
    task,                                       // is led from one to the next
    help,                                       // finds the settings
    help1,                                      // and the help there
    finished = 11
};
struct Guide {
    GuideProcess process = GuideProcess::finished;
    int answered = 0;                           // whose talk was answered last
    bool isAt(GuideProcess step) const { return process == step; }
};

Text HowToFight();                              // said once, in a newcomer's first battle; else nothing
bool OverGuide2();                              // may a walk begin, or is something else to be learnt first?
