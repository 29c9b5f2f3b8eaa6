// What a school teaches, for whoever thinks of joining it, and the talents that the special places draw from.
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "growth/skills.hpp"
#include "growth/talents.hpp"
#include "ui/list.hpp"

namespace {
std::vector<int> skillsOf(int school) {
    std::vector<int> all;
    for (int which = 0; which < schoolSkills; ++which) all.push_back(SchoolSkill(school, which));
    return all;
}

Text saySkill(int id) {
    auto& skill = skills[id];
    return Text{"{0}，{1}系，使用间隔{2}回合，消耗真气{3}*角色等级，消耗斗气{4}，{5}", "{0}, {1}, rests {2} round{s}, costs {3} MP for each role level and {4} rage, {5}"}(
        skill.name, GetTypeName(skill.type), skill.rest, skill.mp, skill.ep, skill.about);
}
Text sayTalent(int id) {
    auto& talent = talents[id];
    return Text{"{0}，天赋等级{1}，{2}", "{0}, Talent Level {1}, {2}"}(talent.name, talent.level, talent.about);
}

class SkillListLayer : public GameBase {
public:
    explicit SkillListLayer(int school) {
        elements.Plain(SchoolTalent(school));
        elements.List({"门派招式", "Faction Skills"}, [school] { return skillsOf(school); }, std::identity(), saySkill, [](int) {});
        elements.List({"门派天赋", "Faction Talent"}, [school] { return TalentsOf(school); }, std::identity(), sayTalent, [](int) {});
    }
};

void pool(ScreenElement& elements) {
    elements.entersOnlyList = false;
    elements.List({"天赋", "Talents"}, SpecialTalents, std::identity(), [](int id) { return talents[id].name; },
        [](int id) { PlayTextSound(talents[id].about); }).back = [] { screens().Top()->leave(); };
}
}

void schoolBook(Feature& f) {
    f.screen<SkillListLayer>("SkillList");
    f.screen("TalentList", pool);
}
