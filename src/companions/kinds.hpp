#pragma once
#include "companions/pets.hpp"
#include "data/table.hpp"

struct PetKind {
    int id;
    Text name;
    int icon, model, element, manaMin, manaMax, hpMin, hpMax, speedMin, speedMax;
    Run<i32> skills;
    Text origin;                                        // empty: not in the handbook
    int footSteps;
    bool isImmortal;
};
inline Table<PetKind> petKinds{"Pet.bytes"};

struct PetFood { int item, value; };                    // the experience or the lifespan in it
inline Table<PetFood> petFood{"Item", {"ItemId", "EffectValue"}};

int StonesFor(int kind, bool isMount = false);          // spirit stones for setting one free

constexpr int lastOfWild = 6, mutation = 1000, lastMutated = 8999, firstImmortal = 9004;
inline bool isMutated(int kind) { return kind > mutation && kind <= lastMutated; }
constexpr int starsGift = 300;                          // what each star adds to all three aptitudes

// What a pet or a child has learnt, and what its gear brings.
struct KnownSkill { Text what; int skill; };            // "天赋技能1"
std::vector<KnownSkill> SkillsOf(const HomePet& who, const Text& fromGear);
Text SayKnown(const KnownSkill& known);                 // with what it does and costs
Text SayWithoutCost(const KnownSkill& known);

// What a pet can become good at. The highest that it can reach is drawn from its kind's range.
struct Aptitude {
    Text name;
    u16 HomePet::*now, HomePet::*most;
    int PetKind::*low, PetKind::*high;

    int from(const HomePet& pet) const { return pet.star * starsGift + petKinds[pet.id].*low; }
    int to(const HomePet& pet) const { return pet.star * starsGift + petKinds[pet.id].*high; }
};
inline const Aptitude aptitudes[] = {
    {{"灵力", "Magic"}, &HomePet::lingliGift, &HomePet::lingliGiftMax, &PetKind::manaMin, &PetKind::manaMax},
    {{"血气", "HP"}, &HomePet::xueqiGift, &HomePet::xueqiGiftMax, &PetKind::hpMin, &PetKind::hpMax},
    {{"速度", "Speed"}, &HomePet::speedGift, &HomePet::speedGiftMax, &PetKind::speedMin, &PetKind::speedMax},
};
inline const Text aptitudeRange{"{0}资质上限随机范围：{1}到{2}", "{0} aptitude: {1} to {2} at most"};
