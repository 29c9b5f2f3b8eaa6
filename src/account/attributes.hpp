#pragma once
#include "net/wire.hpp"

// What a role can do and bear.
struct Attributes {
    i32 HP = 0, HPLimit = 0, MP = 0, MPLimit = 0;
    i32 Dexterity = 0, Speed = 0, Attack = 0, Defense = 0;
    i16 JinStrengthen = 0, MuStrengthen = 0, ShuiStrengthen = 0, HuoStrengthen = 0, TuStrengthen = 0;       // of each element
    i16 JinResistance = 0, MuResistance = 0, ShuiResistance = 0, HuoResistance = 0, TuResistance = 0;
    i16 QiPo = 0, Hit = 0, Dodge = 0, Crit = 0, Toughness = 0, FengQiang = 0, FengKang = 0;
    i32 VitalityValue = 0, EvilValue = 0, Power = 0;
    i16 Heals = 0, Healed = 0;                          // how much better, in tenths of a percent; only battles know it
};
