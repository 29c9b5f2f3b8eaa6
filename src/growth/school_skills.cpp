// The skills of the role's school: what it fights with.
#include "battle/battles.hpp"
#include "common/role_level.hpp"
#include "common/strength.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "growth/skill_layer.hpp"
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
Text brings(const Study& study) {
    auto& next = studies[study.id + 1];
    if (!study.brings.empty()) return study.brings;
    if (next.power > study.power) return Text{"威力提升{0}", "Power +{0}"}(next.power - study.power);
    return next.velocity > study.velocity ? Text{"速率提升{0}%", "Speed +{0}%"}((next.velocity - study.velocity) * 0.1) : Text();
}

int highest(i32 skill) {                                // that the role's level allows
    while (!studies[skill].isLast && studies[skill].next <= home().RoleLv && studies.has(skill + 1)) ++skill;
    return studies[skill].level;
}
Routine raise(HomeSkill skill) {
    if (studies[skill.id].isLast) co_await Refuse({"当前等级为最高级", "That is the highest level"});
    auto now = co_await net().ask<RaiseSchoolSkill>({skill.id});
    TellRaised(GetSkillName(now.skill), studies[now.skill].level);
}

Text say(const HomeSkill& skill) {
    auto& now = studies[skill.id];
    auto& name = skills[skill.id].name;
    if (now.unlock > home().RoleLv) return Text{"{0}，未解锁，需要{1}级", "{0}, locked until level {1}"}(name, now.unlock);
    return LevelWords(name, now.level, highest(skill.id));
}

Text about(const HomeSkill& skill) {
    auto& now = studies[skill.id];
    auto& is = skills[skill.id];
    return Text{"【技能效果】{0}，【解锁等级】{1}，【五行系别】{2}，", "{0}. From role level {1} on, {2}. "}(is.about, now.unlock, GetTypeName(is.type)) +
           Text{"【威力】{0}，【速率】{1}%，【效率】{2}%，", "Power {0}, speed {1}%, efficiency {2}%. "}(now.power, now.velocity / 10.0, now.efficiency / 10.0) +
           Text{"【消耗真气】{0}，【消耗斗气】{1}，【技能间隔】{2}，", "Costs {0} MP and {1} rage, rests {2} round{s}. "}(GetCostMp(skill.id, home().RoleLv), is.ep, is.rest) +
           Text{"【五行抗性】金抗{0}，木抗{1}，水抗{2}，火抗{3}，土抗{4}", "Resistances: metal {0}, wood {1}, water {2}, fire {3}, earth {4}"}(now.metal, now.wood, now.water, now.fire, now.earth);
}
Text needs(const HomeSkill& skill) {
    auto& now = studies[skill.id];
    Text level = Text{"当前等级{0}，", "Level {0}. "}(now.level);
    if (now.isLast) return level + Text{"当前等级为最高级", "That is the highest level"};
    Text effect = brings(now).empty() ? Text() : Text{"升级效果：{0}，", "{0}. "}(brings(now)), things;
    for (auto& [item, count] : materials(now)) things += Text{"升级需要道具：{0}*{1}，", "It takes {1} {0}{s}. "}(items[item].name, count);
    return level + Text{"升级所需人物等级:{0}，", "The next one requires role level {0}. "}(now.next) + effect + things +
           Text{"升级需要仙币：{0}，当前拥有仙币：{1}", "It costs {0} Immortal Coins, you have {1}"}(now.price, home<Purse>().HomeCoin);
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
        [](auto& skill) { return FirstLevelOf(skill.id); }, say);
    skill->Detail({"角色门派的招式列表以及详细信息", "What your faction has taught you"});
    skill.Plain(about);
    skill.Plain(needs);
    skill.Button({"升级招式", "Upgrade Skill"}, raise).Detail({"升级已选中的门派招式", "For Immortal Coins"});
}

void schoolSkillTab(Feature& f) {
    f.on<RaiseSchoolSkill>(OnGetSectUp);
    f.practice<RaiseSchoolSkill>(raised);
}
