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

Text LevelWords(const Text& name, int level, int most);
void TellRaised(const Text& name, int level);
