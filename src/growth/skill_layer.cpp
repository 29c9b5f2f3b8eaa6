// All that a role learns, kind by kind.
#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "game/feature.hpp"
#include "growth/skill_layer.hpp"

namespace {
class SkillLayer : public GameBase {
public:
    SkillLayer() {
        finishSound = "Sound/UI/jineng";
        AddInnerForces(elements);
        AddSchoolSkills(elements);
        AddTalents(elements);
        AddTrainings(elements);
        AddCrafts(elements);
    }
};
}

Text LevelWords(const Text& name, int level, int most) { return Text{"{0}，等级{1}，最高{2}", "{0}, level {1}, max {2}"}(name, level, most); }

void TellRaised(const Text& name, int level) {
    constexpr int raised = 11;
    StopAudio(raised);
    PlayAudio("Sound/Game/shengxing", {.id = raised});
    MsgLatest(Text{"{0}升到了{1}级", "{0} upgraded to level {1}"}(name, level));
}

void skillScreen(Feature& f) { f.screen<SkillLayer>("Skill"); }
