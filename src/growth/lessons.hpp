#pragma once
#include "core/text.hpp"
#include "growth/skills.hpp"

class ScreenElement;

// The skill screen, by what is learnt there.
void AddInnerForces(ScreenElement& screen);
void AddSchoolSkills(ScreenElement& screen);
void AddTalents(ScreenElement& screen);
void AddTrainings(ScreenElement& screen);
void AddCrafts(ScreenElement& screen);

struct Trait {
    Text words;
    double value;
    Trait(Text words, auto value) : words(std::move(words)), value(double(value)) {}
};
Text Traits(std::initializer_list<Trait> all);          // what is 0 isn't worth a word
Text LevelWords(const Text& name, int level, int most);
void TellRaised(const Text& name, int level);
