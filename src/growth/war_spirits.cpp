// War spirits: what they are, what the server tells of them, and how the practice world keeps them.
#include "growth/war_spirits.hpp"

#include "common/gain.hpp"
#include "common/reward.hpp"
#include "common/role_level.hpp"
#include "common/strength.hpp"
#include "core/chance.hpp"
#include "core/conductor.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "social/chat.hpp"

#include <cmath>

namespace {
struct Growth { int level, exp; };
Table<Growth> spiritGrowth{"PlayerLv", {"PlayerLv", "WarSpiritUpExp"}};

const Text types[] = {{"火", "Fire"}, {"水", "Water"}, {"风", "Wind"}, {"雷", "Thunder"}, {"土", "Earth"}, {"云", "Cloud"}};
const Text grades[] = {{"C品", "C-grade"}, {"B品", "B-grade"}, {"A品", "A-grade"}, {"S品", "S-grade"}};
Text at(const auto& all, int number) { return number >= 1 && number <= int(std::size(all)) ? all[number - 1] : Text(); }

using enum Ability;
constexpr Ability given[] = {magic, attack, defense, speed, accuracy, dodge, critical, toughness, healing, healed, sealStrength, sealResistance, metalStrength,
    metalResistance, woodStrength, woodResistance, waterStrength, waterResistance, fireStrength, fireResistance, earthStrength, earthResistance, HP, MP, boldness};
}

Text SpiritType(int type) { return at(types, type); }
Text SpiritGrade(int star) { return at(grades, star); }
Ability GivenBySpirit(int type) { return given[std::clamp(type - 1, 0, int(std::size(given)) - 1)]; }
Text FigureOfSpirit(int type) {                         // seals have names of their own here
    auto ability = GivenBySpirit(type);
    return ability == sealStrength ? Text{"封印", "seal strength"} : ability == sealResistance ? Text{"抗封印", "seal resistance"} : NameOf(ability);
}
int SpiritValue(int base, int level) {                  // in these steps, as servers reckon: 90 is 116 at level 4
    float more = 0.1f * float(level - 1);
    return int(std::floor((more + 1) * float(base)));
}
int HighestSpirit(int roleLevel) { return std::max(1, (roleLevel - 45) / 10 * 10); }

Text WarSpirit::name() const { return warSpiritKinds[id].name; }
Text WarSpirit::ShortDec() const {
    return Text{"{0}，{1}{2}战灵，等级:{3}", "{0}, {1} {2} War Spirit, level {3}"}(name(), SpiritGrade(star), SpiritType(type), lv);
}
int WarSpirit::NextLevel() const { return spiritGrowth[lv].exp; }
i64 WarSpirit::Worth() const {
    i64 all = star * star + exp;
    for (int level = 1; level < lv; ++level) all += spiritGrowth[level].exp;
    return all;
}
bool WarSpirit::BelongsTo(int which) const {
    return std::ranges::any_of(split(suit, ";"), [which](auto& each) { return which && wholeNumber(each) == which; });
}

int WarSpirits::WarSpiritCapacity() const {
    int taken = 0;
    for (auto& spirit : all) taken += spirit.isEquiped ? spirit.cost : 0;
    return taken;
}
WarSpirit* WarSpirits::Find(const std::string& uuid) {
    auto spirit = std::ranges::find(all, uuid, &WarSpirit::uuid);
    return spirit == all.end() ? nullptr : &*spirit;
}
const WarSpirit* WarSpirits::Worn(int type) const {
    auto spirit = std::ranges::find_if(all, [type](auto& each) { return each.isEquiped && each.type == type; });
    return spirit == all.end() ? nullptr : &*spirit;
}
int WarSpirits::CommandFor(const WarSpirit& spirit) const {
    auto* other = Worn(spirit.type);
    return std::max(0, WarSpiritCapacity() - (other ? other->cost : 0) + spirit.cost - WarSpiritCapacityMAX);
}
bool WarSpirits::CanEquip(const WarSpirit& spirit) const { return !spirit.isEquiped && !CommandFor(spirit); }
bool WarSpirits::IsActive(int suit) const {
    int count = int(std::ranges::count_if(all, [suit](auto& spirit) { return spirit.isEquiped && spirit.BelongsTo(suit); }));
    return count && count == GetSuitCount(suit);
}
void WarSpirits::Equip(const std::string& uuid, bool isEquiped) {
    auto* chosen = Find(uuid);
    if (!chosen) return;
    for (auto& other : all)
        if (other.type == chosen->type) other.isEquiped = false;
    chosen->isEquiped = isEquiped;
}

WarSpirit NewSpirit(int kind) {
    auto& is = warSpiritKinds[kind];
    WarSpirit spirit{.id = u16(kind), .star = u8(is.star), .type = u8(is.type), .cost = u16(is.cost), .baseType = u8(is.baseType), .baseValue = u16(is.baseValue), .suit = is.suit};
    for (auto [type, value] : {std::pair(is.type1, is.value1), {is.type2, is.value2}, {is.type3, is.value3}, {is.type4, is.value4}})
        if (type) spirit.gifts.push_back({u8(type), u16(value)});
    return spirit;
}
int GetSuitCount(int suit) {
    auto& is = warSpiritSuits[suit];
    int count = 0;
    for (auto* each : {&is.spirit1, &is.spirit2, &is.spirit3, &is.spirit4, &is.spirit5, &is.spirit6}) {
        if (each->empty() || *each == "0") break;
        ++count;
    }
    return count;
}

// What the server tells

namespace {
bool isKnown(const WarSpirit& spirit) { return spirit.type >= 1 && spirit.type <= std::size(types) && !spirit.uuid.empty(); }

void OnWarSpiritList(const WarSpiritList::Reply& told) {
    auto& mine = home<WarSpirits>() = {};
    mine.WarSpiritCapacityMAX = told.command;
    for (auto& spirit : told.spirits) {
        if (!isKnown(spirit) || mine.Find(spirit.uuid)) continue;
        mine.all.push_back(spirit);
        if (spirit.isEquiped) mine.Equip(spirit.uuid, true);
    }
}

Text grown(const WarSpirit& before, const WarSpirit& now) {
    Text words{"吞噬成功", "Devoured"};
    if (now.lv <= before.lv) return words;
    auto ability = GivenBySpirit(now.baseType);
    int more = SpiritValue(now.baseValue, now.lv) - SpiritValue(now.baseValue, before.lv);
    return words + Text{"，{0}升级到了{1}级，基础属性{2}提高了{3}", ". {0} is level {1} now, and its {2} has grown by {3}"}(now.name(), now.lv, FigureOfSpirit(now.baseType), Amount(ability, more));
}
Report obtained(const WarSpirit& spirit, int chests) {
    auto words = [spirit](i64 times) {
        Text got = times > 1 ? Text{"你获得了{3}个{0}{1}战灵{2}", "Got {3} {0} {1} War Spirit {2}{s}"}
                             : Text{"你获得了{0}{1}战灵{2}", "Got the {0} {1} War Spirit {2}"};
        return got(SpiritGrade(spirit.star), SpiritType(spirit.type), spirit.name(), times);
    };
    return Report().won(words)
        .level({"再开启{0}个战灵秘宝后可获得1个S品战灵选择包", "{0} more chest{s}, and you may choose an S-grade one"}, chests);
}

void OnChangeWarSpirit(const ChangeWarSpirit::Reply& told) {
    auto& mine = home<WarSpirits>();
    auto* known = mine.Find(told.spirit.uuid);
    if (!isKnown(told.spirit) || (!known && told.action != ChangeWarSpirit::obtained)) return Msg(Phrase::noSuchSpirit);
    Report report;
    if (told.action == ChangeWarSpirit::obtained) report = obtained(told.spirit, told.chests);
    else if (told.action != ChangeWarSpirit::equip) report.line(grown(*known, told.spirit));
    if (known) *known = told.spirit;
    else mine.all.push_back(told.spirit);
    if (told.action == ChangeWarSpirit::equip) mine.Equip(told.spirit.uuid, told.spirit.isEquiped);
    for (auto& uuid : told.gone) std::erase_if(mine.all, [&](auto& spirit) { return spirit.uuid == uuid; });
    report.tell();
}

// The practice world

constexpr int firstCommand = 12, chest = 13227, chestsToChoose = 30, casket = 13233, suitGives = 8;
constexpr int odds[] = {60, 28, 10, 2};                 // of a chest, by grade

const Share<Role> worn{[](const Role& role, Strength& sum) {
    auto& his = role.get<WarSpirits>();
    for (auto& spirit : his.all) {
        if (!spirit.isEquiped) continue;
        Add(GivenBySpirit(spirit.baseType), sum, SpiritValue(spirit.baseValue, spirit.lv));
        for (auto& gift : spirit.gifts) Add(GivenBySpirit(gift.type), sum, gift.value);
    }
    constexpr Ability ofSuits[] = {attack, magic, speed, critical, HP, dodge};
    for (int suit = 1; auto ability : ofSuits)
        if (his.IsActive(suit++)) IsPercent(ability) ? Add(ability, sum, suitGives * 10) : Add(ability, sum.percent, suitGives);
}};

WarSpirit& owned(Role& role, const std::string& uuid) {
    auto* spirit = role.get<WarSpirits>().Find(uuid);
    if (!spirit) throw Refusal{phrases[Phrase::noSuchSpirit].text};
    return *spirit;
}

ChangeWarSpirit::Reply equips(Role& role, const std::string& uuid) {
    auto& spirit = owned(role, uuid);
    auto& his = role.get<WarSpirits>();
    if (!spirit.isEquiped && !his.CanEquip(spirit)) throw Refusal{Text{"统御度还差{0}点", "Your command is {0} too low"}(his.CommandFor(spirit))};
    his.Equip(uuid, !spirit.isEquiped);
    TellRoleInfo(role);
    return {ChangeWarSpirit::equip, 0, spirit, {}};
}

ChangeWarSpirit::Reply devours(Role& role, const std::string& uuid, std::vector<std::string> prey, ChangeWarSpirit::Action action) {
    auto& his = role.get<WarSpirits>();
    WarSpirit grows = owned(role, uuid);
    int highest = HighestSpirit(role.level);
    if (grows.lv >= highest) throw Refusal{Text{"战灵已到{0}级，角色再升级后它才能成长", "It is level {0}, and grows on once you have more levels yourself"}(grows.lv)};
    i64 exp = grows.exp;
    ChangeWarSpirit::Reply reply{action};
    for (auto& each : prey) {
        auto& eaten = owned(role, each);
        if (eaten.isEquiped || each == uuid) throw Refusal{{"上阵的战灵不能被吞噬", "A spirit that is equipped can't be devoured"}};
        exp += eaten.Worth();
        reply.gone.push_back(each);
    }
    if (reply.gone.empty()) throw Refusal{{"没有多余的C品和B品战灵", "There is no C-grade or B-grade spirit to spare"}};
    for (int next; grows.lv < highest && (next = grows.NextLevel()) && exp >= next; ++grows.lv) exp -= next;
    grows.exp = u16(std::min<i64>(exp, 65535));
    std::erase_if(his.all, [&](auto& spirit) { return std::ranges::count(reply.gone, spirit.uuid); });
    *his.Find(uuid) = grows;
    if (grows.isEquiped) TellRoleInfo(role);
    reply.spirit = grows;
    return reply;
}

std::vector<std::string> small(Role& role, const std::string& but) {
    constexpr size_t most = 20;
    auto& his = role.get<WarSpirits>();
    std::map<int, const WarSpirit*> wanted;             // the best of each element whose place is free
    for (auto& spirit : his.all)
        if (auto& best = wanted[spirit.type]; !his.Worn(spirit.type) && (!best || best->star < spirit.star)) best = &spirit;
    std::vector<std::string> all;
    for (auto& spirit : his.all)
        if (all.size() < most && spirit.uuid != but && !spirit.isEquiped && spirit.star < 3 && spirit.lv == 1 && !spirit.exp && wanted[spirit.type] != &spirit) all.push_back(spirit.uuid);
    return all;
}

ChangeWarSpirit::Reply changed(const ChangeWarSpirit::Request& asked, Role& role) {
    if (asked.action == ChangeWarSpirit::equip) return equips(role, asked.spirit);
    if (asked.action == ChangeWarSpirit::devour) return devours(role, asked.spirit, {asked.other}, asked.action);
    return devours(role, asked.spirit, small(role, asked.spirit), ChangeWarSpirit::devourMany);
}

BuyCommand::Reply bought(const BuyCommand::Request&, Role& role) {
    int& command = role.get<WarSpirits>().WarSpiritCapacityMAX;
    if (command >= WarSpirits::mostCommand) throw Refusal{{"统御度已达最高", "Your command is as high as it can be"}};
    auto [currency, price] = BuyCommand::Price(command);
    Pay(role, currency, price);
    return {u16(++command)};
}

int fromChest(int star) {                               // a kind of this grade
    std::vector<int> all;
    for (auto& kind : warSpiritKinds.all())
        if (kind.star == star) all.push_back(kind.id);
    return all[size_t(Any(int(all.size())))];
}
void used(Role& role, int item, int count) {
    if (item != chest) return;
    for (int& opened = role.get<WarSpirits>().opened; count > 0; --count) {
        int star = 1;
        for (int luck = Any(100); star < 4 && luck >= odds[star - 1]; ++star) luck -= odds[star - 1];
        int left = chestsToChoose - ++opened % chestsToChoose;
        GiveWarSpirit(role, fromChest(star), count == 1 ? left : 0);       // told once, at the end
        if (left == chestsToChoose) GiveReward(role, casket);
    }
}
}

WarSpirits WarSpirits::first(const Role&) { return {.WarSpiritCapacityMAX = firstCommand}; }

void GiveWarSpirit(Role& role, int kind, int chests) {
    auto& his = role.get<WarSpirits>();
    auto& spirit = his.all.emplace_back(NewSpirit(kind));
    spirit.uuid = std::to_string(++his.born);
    role.tell<ChangeWarSpirit>({ChangeWarSpirit::obtained, u8(chests), spirit, {}});
}

void warSpirits(Feature& f) {
    f.atEntry<WarSpiritList>({"WarSpiritLayer"});
    f.on<WarSpiritList>(OnWarSpiritList);
    f.on<ChangeWarSpirit>(OnChangeWarSpirit);
    f.on<BuyCommand>([](auto& now) { home<WarSpirits>().WarSpiritCapacityMAX = now.command; });
    f.practice<WarSpiritList>([](auto&, Role& role) {
        auto& his = role.get<WarSpirits>();
        WarSpiritList::Reply reply{u16(his.WarSpiritCapacityMAX), {}};
        reply.spirits.assign(his.all.begin(), his.all.end());
        return reply;
    });
    f.practice<ChangeWarSpirit>(changed);
    f.practice<BuyCommand>(bought);
    practice().used.push_back(used);
}
