#pragma once
#include "companions/stable.hpp"
#include "core/routine.hpp"
#include "data/table.hpp"
#include "player.hpp"

#include <array>

// Kinds of mounts: what each brings at first, and with each level in tenths. The same numbers are their shapes.
struct HorseKind { int id, hp, mp, hurt, speed, hpGrow, mpGrow, hurtGrow, speedGrow, jin, mu, shui, huo, tu, starItem; };
inline Table<HorseKind> horseKinds{"Mounts",
    {"ID", "HP", "MP", "Hurt", "Speed", "HPGrow", "MPGrow", "HurtGrow", "SpeedGrow", "JingPower", "MuPower", "ShuiPower", "HuoPower", "TuPower", "UpStarType"}};
struct HorsePace { int id; std::string one, two, three; };              // how fast one rides it, by its stars
inline Table<HorsePace> horsePaces{"Mounts", {"ID", "OneStarsMove", "TwoStarsMove", "ThreeStarsMove"}};
struct HorseTalents { int id, first, second, third, fourth, fifth, sixth, seventh, eighth; };
inline Table<HorseTalents> horseTalents{"Mounts",
    {"ID", "SkillID1", "SkillID2", "SkillID3", "SkillID4", "SkillID5", "SkillID6", "SkillID7", "SkillID8"}};
inline std::string paceOf(int kind, int stars) {
    auto& paces = horsePaces[kind];
    return stars == 1 ? paces.one : stars == 2 ? paces.two : stars == 3 ? paces.three : "";
}
inline std::array<int, 8> skillsOf(int kind) {
    auto& all = horseTalents[kind];
    return {all.first, all.second, all.third, all.fourth, all.fifth, all.sixth, all.seventh, all.eighth};
}

struct HorseShape { int id; Text name; int changeItem, changeCount; };         // 0: it can't be changed into
inline Table<HorseShape> horseShapes{"MountsModel", {"ID", "Name", "SwitchID", "SwitchNum"}};
struct HorseSkill { int id; Text name, about; };
inline Table<HorseSkill> horseSkills{"MountSkill", {"ID", "Name", "Des"}};
struct HorseStudy { int number, souls, chance; };       // of the nth skill; the chance in hundredths of a percent
inline Table<HorseStudy> horseStudies{"MountSkillStudy", {"SkillID", "SkillNumber", "SkillPro"}};
struct HorseCost { int from, needs; };                  // from a level, or a number of stars
inline Table<HorseCost> horseLevels{"MountUpLv", {"Lv", "Exp"}}, horseStars{"MountUpStars", {"Stars", "UpStarsNumbers"}};

constexpr int groomsLevel = 12;                         // from which on the groom gives away the first one
constexpr int starSoul = 12302, moonSoul = 12303;
constexpr bool isOpen(int slot, int stars) { return slot < 3 * stars - 1; }    // slots count from 0
constexpr int opensWith(int slot) { return (slot + 1) / 3 + 1; }               // stars
inline int starItem(int kind) {
    constexpr int mountSpirit = 12301, greaterMountSpirit = 12305;
    return horseKinds[kind].starItem == 21 ? greaterMountSpirit : mountSpirit;
}
bool hasLearnt(const HomeHorse& horse, int slot);
std::vector<int> LearntSlots(const HomeHorse& horse);

constexpr int rarest = 8, soulStones = 1400;            // which soul costs these immortal stones as well
constexpr int soulItems(int kind) { return kind == rarest ? 30 : 40; }

Routine RideOrRest(HomeHorse horse);                    // what the player does with one
Routine LetGrow(HomeHorse horse);
Routine RaiseStars(HomeHorse horse);
Routine Comprehend(HomeHorse horse);
Routine ChangeShape(HomeHorse horse);
Routine ChangeSoul(HomeHorse horse);
Routine ReleaseHorse(HomeHorse horse);
