#include "common/strength.hpp"

#include "practice/role.hpp"

namespace {
const Share<Role> level{[](const Role& role, Strength& sum) { sum.grow(role.level); }};
}

void Strength::grow(int level, int hp, int attack, int defense, int speed) {
    HP += hpAt(level) * hp / 100;
    MP += mpAt(level);
    Attack += (15 + 5 * level) * attack / 100;
    Dexterity += (20 + 8 * level) * attack / 100;
    Defense += (10 + 4 * level) * defense / 100;
    Speed += (10 + 2 * level) * speed / 100;
}

Attributes Strength::whole() const {
    Attributes all = *this;
    for (auto each : {&Attributes::HP, &Attributes::MP, &Attributes::Dexterity, &Attributes::Speed, &Attributes::Attack, &Attributes::Defense})
        all.*each += i32(i64(all.*each) * percent.*each / 100);
    all.HPLimit = all.HP;
    all.MPLimit = all.MP;
    int elements = JinStrengthen + MuStrengthen + ShuiStrengthen + HuoStrengthen + TuStrengthen + JinResistance + MuResistance +
                   ShuiResistance + HuoResistance + TuResistance;
    int luck = Hit + Dodge + Crit + Toughness + FengQiang + FengKang;              // in tenths of a percent
    all.Power = all.HP / 5 + all.MP / 5 + 2 * (all.Attack + all.Defense + all.Speed) + all.Dexterity + elements + luck + 2 * QiPo;
    return all;
}
