#pragma once
#include "common/stronger.hpp"
#include "core/routine.hpp"
#include "core/text.hpp"
#include "growth/skills.hpp"

class ScreenElement;

// The skill screen, by what is learnt there.
void AddInnerForces(ScreenElement& screen);
void AddSchoolSkills(ScreenElement& screen);
void AddTalents(ScreenElement& screen);
void AddTrainings(ScreenElement& screen);
void AddCrafts(ScreenElement& screen);

// What the role could learn this moment.
constexpr i32 talentLessons = 1000, trainingLessons = 2000, craftLessons = 3000;          // where their numbers begin; those of schools are higher
struct Lesson {
    i32 of;                                             // the same at each of its levels
    i32 id;                                             // what it has now
    Text words;                                         // to which level, what that brings, what it costs
    Routine (*raise)(i32 id);

    bool isTalent() const { return of >= talentLessons && of < trainingLessons; }
    bool isCraft() const { return of >= craftLessons && of < craftLessons + 1000; }
};
std::vector<Lesson> Lessons();
void AddInnerLessons(std::vector<Lesson>& lessons);
void AddSchoolLessons(std::vector<Lesson>& lessons);
void AddTalentLessons(std::vector<Lesson>& lessons);
void AddTrainingLessons(std::vector<Lesson>& lessons);
void AddCraftLessons(std::vector<Lesson>& lessons);

Text LessonWords(const Text& name, int level, const Text& brings, const Text& costs);
struct Trait {
    Text words;
    double value;
    Trait(Text words, auto value) : words(std::move(words)), value(double(value)) {}
};
Text Traits(std::initializer_list<Trait> all);          // what is 0 isn't worth a word
Text LevelWords(const Text& name, int level, int most);
// brings: beside what it has made of the role · next: what another one costs, if it is possible
Until TellRaised(const Stronger& role, const Text& name, int level, const Text& next, const Text& brings = {});
