#pragma once
#include "data/table.hpp"

// The rules of battles in the practice world, as the heads of these tables explain them.

struct SkillPower { int id, power, speed, chance; };    // chance: of its states, in tenths of a percent
inline Table<SkillPower> powers{"Skill", {"ID", "AtkBase", "Velocity", "Efficiency"}};
struct SkillEffect { int id; Run<i32> states; int rounds, hp, mp, ep, selfHp, drain, clears, weather; bool revives; };
inline Table<SkillEffect> effects{"SkillEffect", {"ID", "State", "Rounds", "HP", "MP", "EP", "SelfHP", "Drain", "Clears", "Environment", "Revives"}};
struct BuffRule { int id, deals, takes, metalTakes, speed, hp, mp, throws, forbids; };
inline Table<BuffRule> buffRules{"BuffEffect", {"ID", "Deals", "Takes", "MetalTakes", "Speed", "HP", "MP", "Throws", "Forbids"}};
struct WeatherRule { int id, helps, hinders, speed, hp, hits; };
inline Table<WeatherRule> weatherRules{"Environment", {"ID", "Helps", "Hinders", "Speed", "HP", "Hits"}};

constexpr int firstOfCouples = 100101, lastOfCouples = 100104;          // skills that the married have beside each other
constexpr bool IsForSpouse(int skill) { return skill == firstOfCouples || skill == firstOfCouples + 1; }

struct Attributes;
// What a blow of this power takes, before luck and states: each figure does what the sheets say of it.
float BlowOf(const Attributes& user, const Attributes& target, int power, int element, bool arePlayers);

int sum(const auto& held, auto& rules, auto column) {   // of what all states of somebody do, or all weather
    int all = 0;
    for (auto& [id, until] : held) all += rules[id].*column;
    return all;
}
