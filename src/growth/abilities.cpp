#include "growth/abilities.hpp"

#include <algorithm>

namespace {
struct Row {
    Text name, use;
    i32 (*of)(const Attributes& can);
    void (*add)(Attributes& to, i32 more);
    bool isPercent;
};
template <auto member> Row row(const Text& name, const Text& use, bool isPercent = false) {
    using Number = std::remove_cvref_t<decltype(std::declval<Attributes>().*member)>;
    return {name, use, [](auto& can) { return i32(can.*member); },
        [](auto& to, i32 more) { to.*member = Number(std::clamp<i64>(i64(to.*member) + more, 0, std::numeric_limits<Number>::max())); }, isPercent};
}
template <auto member> Row percent(const Text& name, const Text& use) { return row<member>(name, use, true); }
template <auto member> Row strength(const Text& element) {
    return row<member>(Text{"{0}强", "{0} strength"}(element), Text{"每10点{0}强增加{0}系技能百分之二的伤害", "each 10 add 2% to the damage of your {0} skills"}(element));
}
template <auto member> Row resistance(const Text& element) {
    return row<member>(Text{"{0}抗", "{0} resistance"}(element), Text{"每10点{0}抗增加对{0}系技能百分之二的伤害减免", "each 10 take 2% off the damage of {0} skills"}(element));
}

using A = Attributes;
const Text metal{"金", "metal"}, wood{"木", "wood"}, water{"水", "water"}, fire{"火", "fire"}, earth{"土", "earth"};
const Row rows[] = {
    row<&A::HP>({"血气", "HP"}, {"血气为0时阵亡", "at 0 you are defeated"}),
    row<&A::MP>({"真气", "MP"}, {"使用技能消耗真气", "skills cost MP"}),
    row<&A::Dexterity>({"灵力", "magic"}, {"影响技能基础伤害和治疗效果", "affects the base damage of skills, and healing"}),
    row<&A::Speed>({"速度", "speed"}, {"影响战斗中出手速度，进入战斗时，在此战斗中的速度会在90%到110%之间波动", "decides who acts first; in each battle it is between 90% and 110% of this"}),
    row<&A::Attack>({"攻击", "attack"}, {"每10点攻击增加百分之一伤害", "each 10 add 1% to your damage"}),
    row<&A::Defense>({"防御", "defense"}, {"每10点防御增加百分之一伤害减免", "each 10 take 1% off the damage you get"}),
    strength<&A::JinStrengthen>(metal), resistance<&A::JinResistance>(metal),
    strength<&A::MuStrengthen>(wood), resistance<&A::MuResistance>(wood),
    strength<&A::ShuiStrengthen>(water), resistance<&A::ShuiResistance>(water),
    strength<&A::HuoStrengthen>(fire), resistance<&A::HuoResistance>(fire),
    strength<&A::TuStrengthen>(earth), resistance<&A::TuResistance>(earth),
    percent<&A::Hit>({"命中", "accuracy"}, {"提升命中概率", "makes you hit more often"}),
    percent<&A::Dodge>({"闪避", "dodge"}, {"提升闪避概率", "makes you evade more often"}),
    percent<&A::Crit>({"暴击", "critical"}, {"提升暴击概率", "makes critical hits more likely"}),
    percent<&A::Toughness>({"韧性", "toughness"}, {"降低被暴击的概率", "makes critical hits on you less likely"}),
    percent<&A::FengQiang>({"封印强化", "seal strength"}, {"增加封印成功率", "makes your seals succeed more often"}),
    percent<&A::FengKang>({"封印抵抗", "seal resistance"}, {"降低被封印成功率", "makes seals on you fail more often"}),
    row<&A::QiPo>({"气魄", "boldness"}, {"每10点气魄增加百分之一对玩家的伤害，降低百分之一受到玩家的伤害", "each 10 add 1% to your damage against players, and take 1% off theirs"}),
    percent<&A::Heals>({"治疗", "healing"}, {}),
    percent<&A::Healed>({"被治疗", "healing received"}, {}),
};
const Row& at(Ability ability) { return rows[size_t(ability)]; }
}

std::vector<Ability> AbilitiesFrom(Ability first, Ability last) {
    std::vector<Ability> all;
    for (int each = int(first); each <= int(last); ++each) all.push_back(Ability(each));
    return all;
}
Text NameOf(Ability ability) { return at(ability).name; }
Text UseOf(Ability ability) { return at(ability).use; }
i32 ValueOf(Ability ability, const Attributes& can) { return at(ability).of(can); }
void Add(Ability ability, Attributes& to, i32 more) { at(ability).add(to, more); }
bool IsPercent(Ability ability) { return at(ability).isPercent; }
Text Amount(Ability ability, i32 value) { return IsPercent(ability) ? Text("{0}%")(value / 10.0) : Text("{0}")(value); }
