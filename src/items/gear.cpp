// The rules of gear, whoever wears it.
#include "items/gear.hpp"

#include "common/strength.hpp"
#include "data/tables.hpp"
#include "platform/log.hpp"
#include "platform/platform.hpp"
#include "practice/role.hpp"

#include <algorithm>

const Text gearValueNames[7] = {{"灵力", "Magic"}, {"血气", "HP"}, {"真气", "MP"}, {"攻击", "Attack"}, {"防御", "Defense"}, {"速度", "Speed"}, {"气魄", "Boldness"}};

GearValues EquipKind::values() const {
    return {i16(mana), i16(hp), i16(mp), i16(attack), i16(defence), i16(speed), i16(qipo)};
}

Text EquipmentTypeToString(int slot) {
    static const std::map<int, Text> names = {{1, {"武器", "Weapon"}}, {2, {"法宝", "Artifact"}}, {3, {"项链", "Necklace"}}, {4, {"帽子", "Hat"}},
        {5, {"衣服", "Robe"}}, {6, {"腰带", "Belt"}}, {7, {"戒指", "Ring"}}, {8, {"鞋子", "Shoes"}}, {9, {"披风", "Cloak"}},
        {21, {"项圈", "Collar"}}, {22, {"护符", "Amulet"}}, {23, {"防具", "Armor"}}};
    auto name = names.find(slot);
    return name == names.end() ? Text() : name->second;
}

EquipmentInfo* Gear::FindEquipByType(const std::string& who, int slot) {
    auto& all = worn[who];
    auto piece = std::ranges::find(all, slot, &EquipmentInfo::slot);
    return piece == all.end() ? nullptr : &*piece;
}
const std::vector<EquipmentInfo>& Gear::of(const std::string& who) const {
    static const std::vector<EquipmentInfo> none;
    auto all = worn.find(who);
    return all == worn.end() ? none : all->second;
}
std::string PartnersGear(int partner) { return "partner " + std::to_string(partner); }

// How messages tell it

WornRows Told(const std::vector<EquipmentInfo>& worn) {
    WornRows told;
    for (auto& piece : worn) {
        told.pieces.push_back(piece);
        for (auto& stone : piece.sengoku) told.stones.push_back({std::to_string(stone.id), stone.id, 1, u8(piece.slot()), stone.level});
    }
    return told;
}

std::vector<EquipmentInfo> KnownOf(std::vector<EquipmentInfo> told) {
    auto isUnknown = [](auto& table) {
        return [&table](auto& each) {
            if (!table.has(each.id)) LogError("gear that no table has: " + std::to_string(each.id));
            return !table.has(each.id);
        };
    };
    std::erase_if(told, isUnknown(equipKinds));
    for (auto& piece : told) std::erase_if(piece.sengoku, isUnknown(items));
    std::ranges::stable_sort(told, {}, &EquipmentInfo::slot);
    return told;
}

std::vector<EquipmentInfo> Worn(const WornRows& told) {
    auto worn = told.pieces;
    for (auto& stone : told.stones) {
        auto piece = std::ranges::find(worn, stone.slot, &EquipmentInfo::slot);
        if (piece != worn.end()) piece->sengoku.push_back({stone.id, u8(stone.level)});
    }
    return KnownOf(worn);
}

// Refining

namespace {
struct Odds { int percent, sureAfter; };
constexpr Odds refining[REFINE_LEVEL_MAX] = {{90, 1}, {80, 1}, {70, 1}, {60, 2}, {50, 2}, {40, 2}, {30, 3}, {20, 5}, {10, 10}, {6, 17}, {4, 25}, {2, 50}};
}
int RefineChance(int level) { return level < REFINE_LEVEL_MAX ? refining[level].percent : 0; }
int SureAfter(int level) { return level < REFINE_LEVEL_MAX ? refining[level].sureAfter : 0; }

// Soul stones

namespace {
struct StoneKind { int id, type, value; };
Table<StoneKind> stoneKinds{"Item", {"ItemId", "EffectType", "EffectValue"}};
struct StoneType {
    Text name;
    int value = -1;                                     // which of the seven
    std::vector<i16 Attributes::*> others = {};
    bool isPercent = false;                             // in tenths
};
const StoneType stoneTypes[] = {
    {},
    {{"经验", "Experience"}, -1, {}, true},
    {{"攻击", "Attack"}, 3},
    {{"防御", "Defense"}, 4},
    {{"灵力", "Magic"}, 0},
    {{"血气", "HP"}, 1},
    {{"真气", "MP"}, 2},
    {{"速度", "Speed"}, 5},
    {{"全抗", "Resistance to All Elements"}, -1, {&Attributes::JinResistance, &Attributes::MuResistance, &Attributes::ShuiResistance, &Attributes::HuoResistance, &Attributes::TuResistance}},
    {{"金抗", "Metal Resistance"}, -1, {&Attributes::JinResistance}},
    {{"木抗", "Wood Resistance"}, -1, {&Attributes::MuResistance}},
    {{"水抗", "Water Resistance"}, -1, {&Attributes::ShuiResistance}},
    {{"火抗", "Fire Resistance"}, -1, {&Attributes::HuoResistance}},
    {{"土抗", "Earth Resistance"}, -1, {&Attributes::TuResistance}},
    {{"封印和抗封印", "Seal Strength and Seal Resistance"}, -1, {&Attributes::FengQiang, &Attributes::FengKang}, true},
    {{"抗封印", "Seal Resistance"}, -1, {&Attributes::FengKang}, true},
};
const StoneType& typeOf(int stone) {
    int type = stoneKinds[stone].type;
    return stoneTypes[type > 0 && type < int(std::size(stoneTypes)) ? type : 0];
}
}

float StoneValue(const SengokuInfo& stone, float worth) { return worth * float(stoneKinds[stone.id].value * stone.level * (stone.level + 1) / 2); }

Text StoneFigure(int stone) { return typeOf(stone).name; }
Text StoneAmount(int stone, float value) { return typeOf(stone).isPercent ? Text{"百分之{0}", "{0}%"}(value / 10) : Text("{0}")(value); }

namespace {
void sumUp(EquipmentInfo& piece) {
    int levels = 0;
    for (auto& stone : piece.sengoku) levels += stone.level;
    piece.setLevel = u8(levels);
}
SengokuInfo& stoneOf(EquipmentInfo& piece, int kind) {
    auto stone = std::ranges::find(piece.sengoku, kind, &SengokuInfo::id);
    return stone == piece.sengoku.end() ? piece.sengoku.emplace_back(SengokuInfo{kind}) : *stone;
}
}
void Inlay(EquipmentInfo& piece, int stone) {
    ++stoneOf(piece, stone).level;
    sumUp(piece);
}
void Convert(EquipmentInfo& piece, int from, int to) {
    auto old = std::ranges::find(piece.sengoku, from, &SengokuInfo::id);
    if (old == piece.sengoku.end()) return;             // what is worn has been told before the answer
    int level = old->level;
    piece.sengoku.erase(old);
    auto& stone = stoneOf(piece, to);
    stone.level = u8(std::max(1, stone.level + level - 1));
    sumUp(piece);
}

// Recasting

namespace {
struct Rolls { int id, main, mana, mostMana, hp, mostHp, mp, mostMp, attack, mostAttack, defence, mostDefence, speed, mostSpeed, qipo, mostQipo; };
Table<Rolls> rolls{"Remove", {"ID", "Nature", "ManaRemoveOne", "ManaRemoveMax", "HPRemoveOne", "HPRemoveMax", "MPRemoveOne", "MPRemoveMax", "AtkRemoveOne",
    "AtkRemoveMax", "DefRemoveOne", "DefRemoveMax", "SpeedRemoveOne", "SpeedRemoveMax", "QipoRemoveOne", "QipoRemoveMax"}};
}
Range RecastRange(int equip, int value, float worth) {
    auto& row = rolls[equip];
    const Range all[] = {{row.mana, row.mostMana}, {row.hp, row.mostHp}, {row.mp, row.mostMp}, {row.attack, row.mostAttack},
        {row.defence, row.mostDefence}, {row.speed, row.mostSpeed}, {row.qipo, row.mostQipo}};
    return {int(worth * float(all[value].from)), int(worth * float(all[value].to))};
}
int MainValue(int equip) { return rolls[equip].main; }
bool IsSplendid(int value, Range range) { return value > 0 && 9 * (range.to - range.from) <= 10 * (value - range.from); }

// What can't be done

Text WhyNotForge(const EquipmentInfo& piece, int level) {
    auto& next = equipKinds[piece.id + 1];
    if (next.slot != piece.slot()) return Text{"{0}已经不能再锻造了", "The {0} can't be forged any further"}(piece.kind().name);
    return level < next.level ? Text{"{0}需要{1}级才能穿戴", "{0} can only be worn from level {1} on"}(next.name, next.level) : Text();
}
Text WhyNotRefine(const EquipmentInfo& piece) {
    return piece.refineLv < REFINE_LEVEL_MAX ? Text() : Text{"精炼已满级", "It has the highest refine level"};
}
Text WhyNotInlay(const EquipmentInfo& piece, int stone) {
    bool isOther = !piece.sengoku.empty() && !std::ranges::count(piece.sengoku, stone, &SengokuInfo::id);
    return isOther ? Text{"一件装备只能镶嵌同一种魂石", "A piece can only have one kind of stone"} : Text();
}

// What the steps cost

namespace {
constexpr int spirit = 10101, soul = 10111, essence = 10121;
constexpr int thingInCoins = 45'000;

struct NextStone { int level, stones, coins; };
Table<NextStone> nextStones{"EquipSet", {"EquipSetLv", "SetNumber", "SetMoney"}};
}
Cost ForgeCost(const EquipmentInfo& piece) { return {spirit, piece.kind().forgeThings, piece.kind().forgeCoins}; }
Cost RefineCost(const EquipmentInfo& piece) {
    int next = piece.refineLv + 1, souls = next * piece.kind().refineThings;
    return {soul, piece.isPeoples() ? souls : std::max(1, souls * 2 / 3), 5000 * next};
}
Cost RecastCost(const EquipmentInfo& piece, int times) { return {spirit, times * piece.kind().recastThings, i64(times) * piece.kind().recastCoins}; }
Cost BlessCost(const EquipmentInfo& piece) { return {essence, piece.kind().blessThings, piece.kind().blessCoins}; }
Cost InlayCost(const EquipmentInfo& piece, int stone) { return {stone, nextStones[piece.setLevel].stones, nextStones[piece.setLevel].coins}; }
Cost InCoins(const Cost& cost) { return {0, 0, cost.coins + i64(thingInCoins) * cost.count}; }

// What it is good for

void AddGear(const std::vector<EquipmentInfo>& worn, Strength& sum, float worth) {
    static constexpr i32 Attributes::*all[] = {&Attributes::Dexterity, &Attributes::HP, &Attributes::MP, &Attributes::Attack, &Attributes::Defense, &Attributes::Speed};
    static constexpr int enchanted[] = {-1, 0, 1, 3, 4, 5};
    auto add = [&](int which, int value) {
        if (which < int(std::size(all))) sum.*all[which] += value;
        else sum.QiPo = i16(sum.QiPo + value);
    };
    auto now = platform().now();
    for (auto& piece : worn) {
        for (int i = 0; i < int(piece.values.size()); ++i) add(i, piece.values[i] + RefineShare(piece.values[i], piece.refineLv));
        for (auto& stone : piece.sengoku) {
            auto& type = typeOf(stone.id);
            int value = int(StoneValue(stone, worth));
            if (type.value >= 0) add(type.value, value);
            for (auto other : type.others) sum.*other = i16(sum.*other + value);
        }
        for (auto& [type, value, since] : piece.enchanting)
            if (type < std::size(enchanted) && type && now < since + enchantmentLasts) add(enchanted[type], value);
    }
}

i64 WithInsight(i64 exp, const std::vector<EquipmentInfo>& worn) {
    int more = 0;                                       // tenths of a percent
    for (auto& piece : worn)
        for (auto& stone : piece.sengoku)
            if (&typeOf(stone.id) == &stoneTypes[1]) more += int(StoneValue(stone));
    return exp + exp * more / 1000;
}

std::vector<i32> GearSkills(const std::vector<EquipmentInfo>& worn) {
    std::vector<i32> all;
    for (auto& piece : worn)
        std::ranges::copy_if(piece.petSkill, std::back_inserter(all), [&](int skill) { return skill && !std::ranges::count(all, skill); });
    return all;
}

std::vector<EquipmentInfo> FirstGear(int firstSlot, int lastSlot, int level, float worth) {
    std::vector<EquipmentInfo> all;
    for (auto& kind : equipKinds.all()) {
        if (kind.slot < firstSlot || kind.slot > lastSlot || std::ranges::count(all, kind.slot, &EquipmentInfo::slot)) continue;
        EquipmentInfo piece{.id = kind.id, .values = kind.values()};
        for (auto& value : piece.values) value = i16(worth * float(value) * float(std::clamp(level, 2, kind.level)) / float(kind.level));    // blunt at first
        all.push_back(std::move(piece));
    }
    return all;
}

std::vector<EquipmentInfo>& GearOfPartner(Role& role, int partner) {
    auto& worn = role.get<Gear>().worn[PartnersGear(partner)];
    if (worn.empty()) worn = FirstGear(1, 9, role.level, partnersShare);
    return worn;
}
