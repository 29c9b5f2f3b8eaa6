#pragma once
#include "core/text.hpp"
#include "data/table.hpp"
#include "net/wire.hpp"

#include <array>
#include <chrono>
#include <map>
#include <optional>

struct Role;
struct Strength;

// What somebody wears: the role itself, a pet, a child or a partner. The same rules hold for all.

using GearValues = std::array<i16, 7>;                  // mana, HP, MP, attack, defense, speed, boldness: so tables and messages have them
extern const Text gearValueNames[7];

struct GearSlot { static constexpr int weapon = 1, cloak = 9, collar = 21; };             // from the collar on, it is for pets and children

struct EquipKind {
    int id;
    Text name;
    int level, slot;                                    // slot: 1 to 9 of people, 21 to 23 of pets and children
    int mana, hp, mp, attack, defence, speed, qipo;
    int forgeThings, forgeCoins, refineThings, recastThings, recastCoins, blessThings, blessCoins, changeThings;
    Run<i32> stones;                                    // that can be set into it

    GearValues values() const;
};
inline Table<EquipKind> equipKinds{"Equip", {"EquipId", "EquipName", "EquipLv", "Position", "Mana", "HP", "MP", "Attack", "Defense", "Speed", "Qipo",
    "MakeNumber", "MakeMoney", "StrengthenNumber", "RemoveNumber", "RemoveMoney", "BlessedNumber", "BlessedMoney", "TransformationItemNumber", "SetType"}};

struct SengokuInfo { i32 id = 0; u8 level = 0; };       // a soul stone, by its item
struct EquipSkillInfo { i32 id = 0; std::chrono::sys_seconds time = {}; };                             // since when it is blessed with it
struct EnchantingInfo { u8 valueType = 0; i16 value = 0; std::chrono::sys_seconds time = {}; };        // since when it lies on the weapon
constexpr std::chrono::days blessingLasts{30}, enchantmentLasts{1};

struct EquipmentInfo {
    i32 id = 0;
    GearValues values = {};
    u8 refineLv = 0, refineNum = 0;                     // refineNum: failures in a row
    u8 setLevel = 0;                                    // of all its stones
    i32 talent = 0;
    EquipSkillInfo skill = {};                          // 0: none
    std::vector<SengokuInfo> sengoku = {};
    std::vector<EnchantingInfo> enchanting = {};
    std::array<i32, 2> petSkill = {}, petTempSkill = {}, petWishSkill = {};           // of a pet or child: known, drawn, wished for
    u8 singleSkillTimes = 0, notWishSkillTimes = 0;
    struct Recast { GearValues values; i32 talent; };
    std::optional<Recast> undecided = {};               // only the practice world keeps it here

    const EquipKind& kind() const { return equipKinds[id]; }
    int slot() const { return kind().slot; }
    bool isPeoples() const { return slot() < GearSlot::collar; }

    void wire(auto& io) {                               // as people's gear is told, without its stones
        auto time = [&](std::chrono::sys_seconds& time) {
            Ticks ticks = time;
            io(ticks);
            time = ticks;
        };
        io(id);
        for (auto& value : values) io(value);
        io(refineLv, refineNum, setLevel);
        time(skill.time);
        io(skill.id);
        for (u8 type : {1, 2, 6, 3, 4, 5}) {            // nobody lays MP on a weapon
            auto known = std::ranges::find(enchanting, type, &EnchantingInfo::valueType);
            bool isNew = known == enchanting.end();
            EnchantingInfo laid = isNew ? EnchantingInfo{type} : *known;
            io(laid.value);
            time(laid.time);
            if (isNew && laid.value > 0 && type != 6) enchanting.push_back(laid);
        }
        i16 number = i16(talent);
        io(number);
        talent = number;
    }
};
struct StoneRow { std::string uuid; i32 id, count; u8 slot; i16 level; };
struct WornRows { Rows<EquipmentInfo> pieces; Rows<StoneRow> stones; };
WornRows Told(const std::vector<EquipmentInfo>& worn);
std::vector<EquipmentInfo> Worn(const WornRows& told);  // without stones where nothing is worn
std::vector<EquipmentInfo> KnownOf(std::vector<EquipmentInfo> told);   // pieces and stones that no table has are left out

Text EquipmentTypeToString(int slot);
Text StoneFigure(int stone);                            // "攻击"
Text StoneAmount(int stone, float value);               // "24", of some "百分之2.5"

// All that the player's role and companions wear, by who wears it; what a practice role and its partners wear. Pets and children of
// the practice world keep their own.
struct Gear {
    std::map<std::string, std::vector<EquipmentInfo>> worn = {};

    EquipmentInfo* FindEquipByType(const std::string& who, int slot);
    const std::vector<EquipmentInfo>& of(const std::string& who) const;
    static Gear first(const Role& role);
};
struct GearWork { bool isDone = false; };               // since the pets' screen or a child's gear has opened: the server knows their figures anew
const std::string ownGear;                              // the role's
std::string PartnersGear(int partner);

// Refining, up to level 12: what it adds in percent and to a value, how likely the next level is, and after how many failures it is sure
constexpr int REFINE_LEVEL_MAX = 12;
constexpr float RefineBonus(int level) { return 1.25f * float(level * (level + 1)); }
constexpr int RefineShare(int value, int level) { return value * level * (level + 1) / 80; }
int RefineChance(int level);
int SureAfter(int level);

// Soul stones
float StoneValue(const SengokuInfo& stone, float worth = 1);           // worth: what stones are worth to a partner
void Inlay(EquipmentInfo& piece, int stone);
void Convert(EquipmentInfo& piece, int from, int to);   // at the price of a level

constexpr float partnersShare = 0.5f;                   // of what can be rolled, as long as the server says nothing else
struct Range { int from, to; };
Range RecastRange(int equip, int value, float worth = 1);              // which of the values
int MainValue(int equip);
bool IsSplendid(int value, Range range);                // in its highest tenth

// Why a step can't be taken, whatever one pays; empty if it can. What else speaks against it the server knows.
Text WhyNotForge(const EquipmentInfo& piece, int level = std::numeric_limits<int>::max());             // of whoever wears it
Text WhyNotRefine(const EquipmentInfo& piece);
Text WhyNotInlay(const EquipmentInfo& piece, int stone);

// What a step costs
struct Cost { int item; int count; i64 coins; };
Cost ForgeCost(const EquipmentInfo& piece);
Cost RefineCost(const EquipmentInfo& piece);
Cost RecastCost(const EquipmentInfo& piece, int times);
Cost BlessCost(const EquipmentInfo& piece);
Cost InlayCost(const EquipmentInfo& piece, int stone);
Cost InCoins(const Cost& cost);                         // a partner's gear takes coins in place of things

// What somebody can do and bear with it
void AddGear(const std::vector<EquipmentInfo>& worn, Strength& sum, float worth = 1);

i64 WithInsight(i64 exp, const std::vector<EquipmentInfo>& worn);      // experience, once the stones that add to it have
std::vector<i32> GearSkills(const std::vector<EquipmentInfo>& worn);   // of pets and children
std::vector<i32> SpecialSkills(const Role& role);       // in battle: what everybody can do, and what its gear is blessed with

std::vector<EquipmentInfo>& GearOfPartner(Role& role, int partner);
std::vector<EquipmentInfo> FirstGear(int firstSlot, int lastSlot, int level, float worth = 1);         // the practice world's, for somebody of this level
