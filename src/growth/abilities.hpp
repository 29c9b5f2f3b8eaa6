#pragma once
#include "account/attributes.hpp"
#include "core/text.hpp"

// What somebody can do and bear, figure by figure: how it is called, and what it is good for. The order is that of all sheets.
enum class Ability : u8 {
    HP, MP,
    magic, speed, attack, defense,
    metalStrength, metalResistance, woodStrength, woodResistance, waterStrength, waterResistance,
    fireStrength, fireResistance, earthStrength, earthResistance,
    accuracy, dodge, critical, toughness, sealStrength, sealResistance, boldness,
    healing, healed,                                    // on no sheet: what heals, and what is healed
};
constexpr Ability firstBasic = Ability::magic, lastBasic = Ability::defense, firstDetail = Ability::metalStrength, lastOnSheets = Ability::boldness;
std::vector<Ability> AbilitiesFrom(Ability first, Ability last);

Text NameOf(Ability ability);
Text UseOf(Ability ability);                                // "每10点攻击增加百分之一伤害"
i32 ValueOf(Ability ability, const Attributes& can);
void Add(Ability ability, Attributes& to, i32 more);
bool IsPercent(Ability ability);                            // counted in tenths
Text Amount(Ability ability, i32 value);                    // "12.5%"
