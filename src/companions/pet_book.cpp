// All kinds of pets that one can get, and how.
#include "companions/kinds.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"

namespace {
std::vector<PetKind> described() {
    std::vector<PetKind> all;
    std::ranges::copy_if(petKinds.all(), std::back_inserter(all), [](auto& kind) { return !kind.origin.empty(); });
    return all;
}
std::vector<KnownSkill> talents(const PetKind& kind) {
    std::vector<KnownSkill> all;
    for (int skill : kind.skills)
        if (!IsPlainAttack(skill)) all.push_back({Text{"天赋技能{0}", "Talent Skill {0}"}(all.size() + 1), skill});
    return all;
}
Text element(const PetKind& kind) {
    Text name = GetTypeName(kind.element);
    return Text{"五行：{0}", "Element: {0}"}(name.empty() ? Text{"无", "None"} : name);
}
Text sum(const PetKind& kind) {
    int from = 0, to = 0;
    for (auto& aptitude : aptitudes) from += kind.*aptitude.low, to += kind.*aptitude.high;
    return Text{"总资质(灵力+血气+速度)上限随机范围：{0}到{1}", "All aptitudes together, magic, HP and speed: {0} to {1} at most"}(from, to);
}
Text origin(const PetKind& kind) { return Text{"获取途径：{0}", "{0}"}(kind.origin); }

void book(ScreenElement& elements) {
    auto kind = elements.List({"宠物图鉴", "Pet Handbook"}, described, &PetKind::id, &PetKind::name);
    kind.Plain([](auto& kind) { return Text{"宠物名称：{0}", "{0}"}(kind.name); });
    kind.Plain(element);
    for (auto& aptitude : aptitudes)
        kind.Plain([&aptitude](const PetKind& kind) { return aptitudeRange(aptitude.name, kind.*aptitude.low, kind.*aptitude.high); });
    kind.Plain(sum);
    kind.List({"技能列表", "Skill List"}, talents, &KnownSkill::skill, SayWithoutCost, [](auto&) {});
    kind.Plain(origin);
}
}

void petBook(Feature& f) { f.screen("PetWiki", book); }
