// The skills of the role's school: what it fights with.
#include "battle/battles.hpp"
#include "common/role_level.hpp"
#include "common/strength.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "growth/lessons.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "ui/list.hpp"

namespace {
struct Study {
    int id;
    Text brings;                                        // the next level, where that isn't power or speed
    int level;
    bool isLast;
    int unlock, next;                                   // the role's level that it needs · for the skill's next level
    int power, velocity, efficiency, metal, wood, water, fire, earth;
    int price;
    Run<i32> things, counts;
};
Table<Study> studies{"Skill", {"ID", "UpDec", "Level", "MaxLv", "PlayerUnlockLv", "PlayerUseLv", "AtkBase", "Velocity", "Efficiency",
    "GoldDef", "WoodDef", "WaterDef", "FireDef", "SoilDef", "CostMoney", "CostPropID", "CostPropNum"}};

struct RaiseSchoolSkill {
    static constexpr int id = 1555;
    struct Request { i32 skill; static constexpr Keys keys{"ZhaoshiId"}; };
    struct Reply { i32 skill, coins; Rows<ItemLeft> left; };
};

std::vector<Needed> materials(const Study& study) {
    std::vector<Needed> all;
    for (size_t i = 0; i < study.things.size(); ++i)
        if (study.things[i] > 0) all.push_back({study.things[i], i < study.counts.size() ? study.counts[i] : 1});
    return all;
}
Text costs(const Study& study) {
    Text all;
    for (auto& [item, count] : materials(study)) all += Text{"{0}{1}个，", "{1} {0}{s}, "}(items[item].name, count);
    return all + Money(Currency::coins, study.price);
}
Text brings(const Study& study) {
    auto& next = studies[study.id + 1];
    if (!study.brings.empty()) return study.brings;
    if (next.power > study.power) return Text{"威力提升{0}", "Power +{0}"}(next.power - study.power);
    return Text{"速率提升{0}%", "Speed +{0}%"}((next.velocity - study.velocity) * 0.1);
}

int firstLevel(const HomeSkill& skill) { return skill.id - (skill.id - 1) % 100; }
bool isOpen(const Study& study) { return study.unlock <= home().RoleLv; }
int highest(i32 skill) {                                // that the role's level allows
    while (!studies[skill].isLast && studies[skill].next <= home().RoleLv && studies.has(skill + 1)) ++skill;
    return studies[skill].level;
}
bool isPossible(const Study& study) {
    return !study.isLast && isOpen(study) && study.next <= home().RoleLv && home<Purse>().HomeCoin >= study.price &&
           std::ranges::all_of(materials(study), [](auto& cost) { return home<Bag>().GetBagItemNum(cost.item) >= cost.count; });
}

Text locked(const Study& skill) { return Text{"{0}，未解锁，需要{1}级", "{0}, locked until level {1}"}(skills[skill.id].name, skill.unlock); }

Routine raise(i32 skill) {
    auto& before = studies[skill];
    if (!isOpen(before)) co_await Refuse(locked(before));
    if (before.isLast) co_await Refuse({"当前等级为最高级", "That is the highest level"});
    Stronger role;
    auto now = co_await net().ask<RaiseSchoolSkill>({skill});
    auto& next = studies[now.skill];
    co_await TellRaised(role, skills[now.skill].name, next.level, next.isLast || next.next > home().RoleLv ? Text() : costs(next), brings(before));
}

Text say(const HomeSkill& skill) {
    auto& now = studies[skill.id];
    if (!isOpen(now)) return locked(now);
    return LevelWords(skills[skill.id].name, now.level, highest(skill.id));
}

// What it does, what it is like, what it costs: whatever is 0 isn't worth a word.
Text about(const HomeSkill& skill) { return skills[skill.id].about; }
Text power(const HomeSkill& skill) {
    auto& now = studies[skill.id];
    return Text{"{0}系，", "{0}, "}(GetTypeName(skills[skill.id].type)) +
           Traits({{{"威力{0}", "power {0}"}, now.power}, {{"速率{0}%", "speed {0}%"}, now.velocity / 10.0}, {{"效率{0}%", "efficiency {0}%"}, now.efficiency / 10.0}});
}
Text use(const HomeSkill& skill) {
    auto& now = skills[skill.id];
    Text costs = Traits({{{"消耗真气{0}", "costs {0} MP"}, GetCostMp(skill.id, home().RoleLv)}, {{"消耗斗气{0}", "costs {0} rage"}, now.ep},
        {{"技能间隔{0}回合", "rests {0} round{s}"}, now.rest}});
    return costs.empty() ? Text{"不消耗真气", "costs nothing"} : costs;
}
Text protection(const HomeSkill& skill) {
    auto& now = studies[skill.id];
    return Traits({{{"金抗{0}", "metal resistance {0}"}, now.metal}, {{"木抗{0}", "wood resistance {0}"}, now.wood},
        {{"水抗{0}", "water resistance {0}"}, now.water}, {{"火抗{0}", "fire resistance {0}"}, now.fire}, {{"土抗{0}", "earth resistance {0}"}, now.earth}});
}
Text needs(const HomeSkill& skill) {
    auto& now = studies[skill.id];
    if (!isOpen(now)) return locked(now);
    if (now.isLast) return {"当前等级为最高级", "That is the highest level"};
    int level = std::max(now.unlock, now.next);
    Text first = level <= home().RoleLv ? Text() : Text{"升级所需人物等级{0}，", "The next level requires role level {0}. "}(level);
    return first + Text{"升级效果：{0}，需要{1}，当前拥有仙币{2}", "Next level: {0}, for {1}. You have {2} Immortal Coins"}(brings(now), costs(now), home<Purse>().HomeCoin);
}

void OnGetSectUp(const RaiseSchoolSkill::Reply& now) {
    home<Purse>().HomeCoin = now.coins;
    home<Bag>().SetBagItemNum(StacksOf(now.left));
    for (auto& skill : home<Skills>().SectList)
        if (skill.id == now.skill - 1) skill.id = now.skill;
    for (auto& plan : home<Battles>().RoleAutoSkillIdList) std::ranges::replace(plan, now.skill - 1, now.skill);
    if (home<Battles>().RoleAutoSkillId == now.skill - 1) home<Battles>().RoleAutoSkillId = now.skill;
}

// The practice world. The skill that knows an element best protects from it.

const Share<Role> resistances{[](const Role& role, Strength& sum) {
    Attributes best;
    auto learn = [](i16& known, int now) { known = std::max(known, i16(now)); };
    for (i32 skill : SkillsInBattle(const_cast<Role&>(role))) {
        auto& now = studies[skill];
        learn(best.JinResistance, now.metal), learn(best.MuResistance, now.wood), learn(best.ShuiResistance, now.water);
        learn(best.HuoResistance, now.fire), learn(best.TuResistance, now.earth);
    }
    for (auto each : {&Attributes::JinResistance, &Attributes::MuResistance, &Attributes::ShuiResistance, &Attributes::HuoResistance, &Attributes::TuResistance})
        sum.*each += best.*each;
}};

RaiseSchoolSkill::Reply raised(const RaiseSchoolSkill::Request& asked, Role& role) {
    auto& all = SchoolSkills(role);
    auto skill = std::ranges::find(all, asked.skill, &HomeSkill::id);
    auto& now = studies[asked.skill];
    if (skill == all.end()) throw Refusal{{"你没有学过这个招式", "You haven't learned this skill"}};
    if (now.isLast) throw Refusal{{"当前等级为最高级", "That is the highest level"}};
    if (int level = std::max(now.unlock, now.next); level > role.level)
        throw Refusal{Text{"升级需要{0}级", "That takes role level {0}"}(level)};
    auto left = Spend(role, now.price, materials(now));
    ++skill->id;
    TellRoleInfo(role);                                 // what it protects from
    return {skill->id, Balance(Currency::coins, role), ItemsLeftOf(left)};
}
}

void AddSchoolSkills(ScreenElement& screen) {
    auto skill = screen.List({"门派招式", "Faction Skills"}, []() -> auto& { return home<Skills>().SectList; },
        firstLevel, say);
    skill->Detail({"角色门派的招式列表以及详细信息", "What your faction has taught you"});
    skill.Plain(about);
    skill.Plain(power);
    skill.Plain(use);
    skill.Plain(protection).When([](const HomeSkill& skill) { return !protection(skill).empty(); });
    skill.Plain(needs);
    skill.Button({"升级招式", "Upgrade Skill"}, [](HomeSkill skill) { return raise(skill.id); })
        .Detail({"升级已选中的门派招式", "For Immortal Coins"});
}

void AddSchoolLessons(std::vector<Lesson>& lessons) {
    for (auto& skill : home<Skills>().SectList) {
        auto& now = studies[skill.id];
        if (isPossible(now)) lessons.push_back({firstLevel(skill), skill.id, LessonWords(skills[skill.id].name, now.level + 1, brings(now), costs(now)), raise});
    }
}

void schoolSkillTab(Feature& f) {
    f.on<RaiseSchoolSkill>(OnGetSectUp);
    f.practice<RaiseSchoolSkill>(raised);
}
