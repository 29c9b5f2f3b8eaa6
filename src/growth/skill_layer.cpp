// All that a role learns: what it can learn this moment, and then everything, kind by kind.
#include "core/audio.hpp"
#include "game/feature.hpp"
#include "growth/lessons.hpp"
#include "ui/list.hpp"

namespace {
class SkillLayer : public GameBase {
public:
    SkillLayer() {
        finishSound = "Sound/UI/jineng";
        elements.List({"现在可学", "What you can learn now"}, Lessons, &Lesson::of, &Lesson::words, [this](Lesson lesson) { return learn(lesson); })
            .Detail({"点击即可学习，心法和修炼一次升到头", "A click learns it. Inner forces and trainings go as far as they can"})
            .When([] { return !Lessons().empty(); });
        AddInnerForces(elements);
        AddSchoolSkills(elements);
        AddTalents(elements);
        AddTrainings(elements);
        AddCrafts(elements);
    }

private:
    Routine learn(Lesson lesson) {
        co_await lesson.raise(lesson.id);
        if (!std::ranges::count(Lessons(), lesson.of, &Lesson::of)) focus.ExecuteCurAction();      // the next press would raise its neighbour
    }
};
}

std::vector<Lesson> Lessons() {                         // first what brings most
    std::vector<Lesson> all;
    AddTalentLessons(all);
    AddSchoolLessons(all);
    AddInnerLessons(all);
    AddTrainingLessons(all);
    AddCraftLessons(all);
    return all;
}

Text LessonWords(const Text& name, int level, const Text& brings, const Text& costs) {
    return Text{"{0}升到{1}级，{2}，{3}", "{0} to level {1}. {2}. {3}"}(name, level, brings, costs);
}
Text Traits(std::initializer_list<Trait> all) {
    Text said;
    for (auto& [words, value] : all)
        if (value) said += (said.empty() ? Text() : Text{"，", ", "}) + words(value);
    return said;
}
Text LevelWords(const Text& name, int level, int most) { return Text{"{0}，等级{1}，最高{2}", "{0}, level {1}, max {2}"}(name, level, most); }

Until TellRaised(const Stronger& role, const Text& name, int level, const Text& next, const Text& brings) {
    constexpr int raised = 11;
    StopAudio(raised);
    PlayAudio("Sound/Game/shengxing", {.id = raised});
    Text more = next.empty() ? Text() : Text{"，下一级需要{0}", ", the next one costs {0}"}(next);
    Text done = Text{"{0}升到了{1}级", "{0} upgraded to level {1}"}(name, level);
    return role.tell(brings.empty() ? done : done + Text{"，", ". "} + brings, more);
}

void skillScreen(Feature& f) { f.screen<SkillLayer>("Skill"); }
