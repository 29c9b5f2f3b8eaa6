// Mounts: what the server tells of them, and how the practice world keeps them.
#include "companions/horses.hpp"

#include "common/gain.hpp"
#include "common/messages.hpp"
#include "common/role_level.hpp"
#include "common/strength.hpp"
#include "companions/horse_messages.hpp"
#include "companions/kinds.hpp"
#include "core/chance.hpp"
#include "core/speech.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "items/bag.hpp"

namespace {
// The slots that it has learnt, not the skills, stay when it becomes another one.
std::string skillsAt(const std::vector<int>& slots, int kind) {
    std::string all;
    for (int slot : slots) all += (all.empty() ? "" : ";") + std::to_string(skillsOf(kind)[size_t(slot)]);
    return all;
}
void becomes(HomeHorse& horse, int kind) {
    horse.skills = skillsAt(LearntSlots(horse), kind);
    horse.id = kind;
}
}

Text HomeHorse::name() const { return horseShapes[model].name; }

HomeHorse* Stable::FindHorse(const std::string& uuid) {
    auto horse = std::ranges::find(HorseList, uuid, &HomeHorse::uuid);
    return horse == HorseList.end() ? nullptr : &*horse;
}
HomeHorse* Stable::Ridden() {
    auto horse = std::ranges::find(HorseList, true, &HomeHorse::isRide);
    return horse == HorseList.end() ? nullptr : &*horse;
}
bool hasLearnt(const HomeHorse& horse, int slot) {
    int skill = skillsOf(horse.id)[size_t(slot)];
    return skill && std::ranges::count(split(horse.skills, ";"), std::to_string(skill));
}

std::vector<int> LearntSlots(const HomeHorse& horse) {
    std::vector<int> all;
    for (int slot = 0; slot < 8; ++slot)
        if (hasLearnt(horse, slot)) all.push_back(slot);
    return all;
}

// What the server tells

void AskForHorses() { net().ask<HorseList>({}, Wait::untilThere); }

namespace {
void mount() {                                          // the one that carries the role is heard at its next step
    auto* horse = home<Stable>().Ridden();
    home().HorseId = horse ? horse->model : 0;
}
void keep(const Rows<StackLeft>& left) { home<Bag>().SetBagItemNum(StacksOf(left)); }
void OnGethorseList(const HorseList::Reply& now) {
    auto& mine = home<Stable>().HorseList;
    mine.clear();
    for (auto& [horse] : now.horses)
        if (!home<Stable>().FindHorse(horse.uuid)) mine.push_back(horse);
    mount();
}

void OnSwitchModel(const SwitchModel::Reply& now) {
    AskForBag();
    auto* horse = home<Stable>().FindHorse(now.uuid);
    if (!horse) return;
    horse->model = now.model;
    mount();
    if (!now.kind) return Msg({"变身成功", "It has a new shape"});
    becomes(*horse, now.kind);
    auto& is = now.now;
    horse->lingli = is.lingli, horse->xueqi = is.xueqi, horse->zhenqi = is.zhenqi, horse->speed = is.speed;
    horse->horseDodge = is.horseDodge, horse->horseCrit = is.horseCrit;
    horse->jin = is.jin, horse->mu = is.mu, horse->shui = is.shui, horse->huo = is.huo, horse->tu = is.tu;
    Msg({"变魂成功", "It has a new soul"});
}
}

// The practice world's half

namespace {
void figure(HomeHorse& horse) {                         // what it brings at its level
    auto& kind = horseKinds[horse.id];
    auto at = [&](int first, int grow) { return u16(first + grow * horse.level / 10); };
    horse.lingli = at(kind.hurt, kind.hurtGrow), horse.xueqi = at(kind.hp, kind.hpGrow);
    horse.zhenqi = at(kind.mp, kind.mpGrow), horse.speed = at(kind.speed, kind.speedGrow);
    horse.jin = i16(kind.jin), horse.mu = i16(kind.mu), horse.shui = i16(kind.shui), horse.huo = i16(kind.huo), horse.tu = i16(kind.tu);
}

struct Gives { int skill; i32 Attributes::*what; };
const Gives percents[] = {{1, &Attributes::HP}, {2, &Attributes::MP}, {3, &Attributes::Dexterity}, {4, &Attributes::Speed}, {5, &Attributes::Attack}, {6, &Attributes::Defense}};
constexpr int great = 10, dodges = 7, glares = 8;       // as the table of their skills tells

void learntSkill(int skill, Strength& sum) {
    bool isGreat = skill > great;
    skill -= isGreat ? great : 0;
    for (auto& gives : percents)
        if (gives.skill == skill) sum.percent.*gives.what += isGreat ? 5 : 3;
    i16 luck = isGreat ? 40 : 20;
    if (skill == dodges) sum.Dodge = i16(sum.Dodge + luck);
    if (skill == glares) sum.Crit = i16(sum.Crit + luck);
}

const Share<Role> carried{[](const Role& role, Strength& sum) {
    auto& horses = role.get<Stable>().HorseList;
    auto horse = std::ranges::find(horses, true, &HomeHorse::isRide);
    if (horse == horses.end()) return;
    sum.HP += horse->xueqi, sum.MP += horse->zhenqi, sum.Dexterity += horse->lingli, sum.Speed += horse->speed;
    sum.QiPo = i16(sum.QiPo + horse->boldness());
    sum.JinStrengthen = i16(sum.JinStrengthen + horse->jin), sum.MuStrengthen = i16(sum.MuStrengthen + horse->mu);
    sum.ShuiStrengthen = i16(sum.ShuiStrengthen + horse->shui), sum.HuoStrengthen = i16(sum.HuoStrengthen + horse->huo);
    sum.TuStrengthen = i16(sum.TuStrengthen + horse->tu);
    for (auto& skill : split(horse->skills, ";")) learntSkill(std::atoi(skill.c_str()), sum);
}};

HomeHorse& owned(Role& role, const std::string& uuid) {
    auto* horse = role.get<Stable>().FindHorse(uuid);
    if (!horse) throw Refusal{{"它已经不在你身边了", "It is no longer with you"}};
    return *horse;
}
HorseList::Reply list(Role& role) {
    HorseList::Reply all{{}, 255};
    for (auto& horse : role.get<Stable>().HorseList) all.horses.push_back({horse});
    return all;
}
void tellPace(Role& role) {
    constexpr float onFoot = 8;
    auto* horse = role.get<Stable>().Ridden();
    role.tell<MoveSpeed>({horse ? float(std::atof(paceOf(horse->id, horse->StarLevel).c_str())) : onFoot});
}
void changed(Role& role) {
    tellPace(role);
    TellRoleInfo(role);
}

SelectRide::Reply rides(const SelectRide::Request& asked, Role& role) {
    auto& horse = owned(role, asked.uuid);
    bool isRide = !horse.isRide;
    for (auto& each : role.get<Stable>().HorseList) each.isRide = false;
    horse.isRide = isRide;
    changed(role);
    return {asked.uuid, isRide};
}

AddHorseExp::Reply grows(const AddHorseExp::Request& asked, Role& role) {
    auto& horse = owned(role, asked.uuid);
    if (horse.level >= horse.most()) throw Refusal{{"坐骑已到等级上限，升星后可以继续成长", "It can't grow further before it has another star"}};
    auto& bag = role.get<Bag>();
    HomeHorse grown = horse;                            // once the souls are paid for
    int used = 0, most = int(std::clamp<i64>(bag.GetBagItemNum(starSoul), 1, std::max(1, asked.times)));
    while (used < most && grown.level < grown.most()) {
        ++used;
        grown.exp += 50;
        if (int next = horseLevels[grown.level].needs; grown.exp >= next) grown.exp -= next, ++grown.level;
    }
    auto stacks = bag.Spend(starSoul, used);
    figure(horse = grown);
    changed(role);
    return {asked.uuid, horse.exp, horse.level, LeftOf(stacks)};
}

AddHorseStar::Reply shines(const AddHorseStar::Request& asked, Role& role) {
    auto& horse = owned(role, asked.uuid);
    if (horse.StarLevel > 2) throw Refusal{{"坐骑已达到最高3星，无法继续提升星级", "It has all 3 stars already"}};
    auto stacks = role.get<Bag>().Spend(starItem(horse.id), horseStars[horse.StarLevel].needs);
    ++horse.StarLevel;
    changed(role);
    return {horse.StarLevel, LeftOf(stacks), asked.uuid};
}

GraspSkill::Reply grasps(const GraspSkill::Request& asked, Role& role) {
    auto& horse = owned(role, asked.uuid);
    auto known = LearntSlots(horse);
    int slot = 0;
    while (slot < 8 && std::ranges::count(known, slot)) ++slot;
    if (slot > 7 || !isOpen(slot, horse.StarLevel)) throw Refusal{{"升星后才能领悟更多技能", "It can't learn more before it has another star"}};
    auto& study = horseStudies[int(known.size()) + 1];
    auto& bag = role.get<Bag>();
    std::vector<HomeBagInfoItem> stacks;
    bool isLearnt = false;
    for (int tries = 0; !isLearnt && tries < std::max<int>(1, asked.times) && (!tries || bag.GetBagItemNum(moonSoul) >= study.souls); ++tries) {
        auto spent = bag.Spend(moonSoul, study.souls);
        stacks.insert(stacks.end(), spent.begin(), spent.end());
        isLearnt = Any(10000) < study.chance;
    }
    if (isLearnt) known.push_back(slot), horse.skills = skillsAt(known, horse.id), changed(role);
    return {asked.uuid, isLearnt ? skillsOf(horse.id)[size_t(slot)] : 0, LeftOf(stacks)};
}

SwitchModel::Reply switched(const SwitchModel::Request& asked, Role& role) {
    auto& horse = owned(role, asked.uuid);
    auto& target = horseShapes[asked.model];
    if (!target.changeItem) throw Refusal{{"不能变成这种坐骑", "It can't become that"}};
    auto& bag = role.get<Bag>();
    bool isSoul = asked.what == SwitchModel::soul;
    int count = isSoul ? soulItems(target.id) : target.changeCount;
    if (bag.GetBagItemNum(target.changeItem) >= count && isSoul && target.id == rarest) Pay(role, Currency::immortalStones, soulStones), TellStones(role);
    bag.Spend(target.changeItem, count);
    if (!isSoul) horse.model = asked.model;
    else {
        if (horse.model == horse.id) horse.model = asked.model;
        becomes(horse, target.id);
        figure(horse);
        TellRoleInfo(role);
    }
    return {asked.uuid, horse.model, u8(isSoul ? horse.id : 0), horse};
}

int setFree(Role& role, const std::string& uuid) {      // gives its kind
    int kind = owned(role, uuid).id;
    std::erase_if(role.get<Stable>().HorseList, [&](auto& horse) { return horse.uuid == uuid; });
    tellPace(role);
    TellRoleInfo(role);
    return kind;
}

ExchangeHorse::Reply given(const ExchangeHorse::Request& asked, Role& role) {
    auto& mine = role.get<Stable>();
    if (mine.born || !horseKinds.has(asked.kind) || asked.kind > 6) throw Refusal{{"马倌只送一匹", "The groom gives away one only"}};
    GiveMount(role, asked.kind);
    return {{{mine.HorseList.back()}}, {}};
}
}

void GiveMount(Role& role, int kind) {
    auto& mine = role.get<Stable>();
    bool carries = !mine.Ridden();
    auto& horse = mine.HorseList.emplace_back(HomeHorse{.uuid = std::to_string(++mine.born), .id = kind, .model = u8(kind), .isRide = carries});
    figure(horse);
    if (carries) changed(role);
    Text how = carries ? Text{"你骑上去了，走得更快。", "You are in the saddle, and faster."}
                       : Text{"在助战的坐骑里可以换着骑。", "Change mounts under Support, Mount."};
    role.tell<Notice>({(Text{"{0}是你的坐骑了。", "{0} is your mount now. "}(horse.name()) + how).str()});
}

void horses(Feature& f) {
    f.atEntry<HorseList>({"HorseRiding"});
    f.on<HorseList>(OnGethorseList);
    f.on<MoveSpeed>([](auto& now) { home().MoveSpeed = now.speed; });
    f.on<AddHorseExp>([](auto& now) {
        keep(now.left);
        auto* horse = home<Stable>().FindHorse(now.uuid);
        if (!horse) return;
        horse->exp = now.exp;
        if (std::exchange(horse->level, u16(now.level)) != now.level) AskForHorses();
    });
    f.on<AddHorseStar>([](auto& now) {
        keep(now.left);
        if (auto* horse = home<Stable>().FindHorse(now.uuid)) horse->StarLevel = u8(now.stars);
        AskForHorses();
    });
    f.on<GraspSkill>([](auto& now) {
        keep(now.left);
        if (now.skill) AskForHorses();
    });
    f.on<ExchangeHorse>([](auto& now) {
        keep(now.left);
        AskForHorses();
    });
    f.on<ReleaseForNothing>([](auto&) { Msg({"放生成功", "It is free"}); });
    f.on<ReleaseHorseForStones>([](auto& now) {
        Msg(Text{"放生成功，获得{0}灵石", "It is free. You get {0} Spirit Stone{s}"}(now.spiritStones - home<Purse>().Lingshi));
        home<Purse>().Lingshi = now.spiritStones;
    });
    f.on<SwitchModel>(OnSwitchModel);
    // What follows from a change is only known from the whole list.
    f.on<SelectRide>([](auto&) {
        AskForHorses();
        game().routines.start(LearnRoleInfo(Wait::untilThere));
    });

    f.practice<HorseList>([](auto&, Role& role) { return tellPace(role), list(role); });
    f.practice<SelectRide>(rides);
    f.practice<AddHorseExp>(grows);
    f.practice<AddHorseStar>(shines);
    f.practice<GraspSkill>(grasps);
    f.practice<SwitchModel>(switched);
    f.practice<ExchangeHorse>(given);
    f.practice<ReleaseForNothing>([](auto& asked, Role& role) { return setFree(role, asked.uuid), ReleaseForNothing::Reply{asked.uuid}; });
    f.practice<ReleaseHorseForStones>([](auto& asked, Role& role) {
        return ReleaseHorseForStones::Reply{Gain(role, Currency::spiritStones, StonesFor(setFree(role, asked.uuid), true))};
    });
    f.offer(groom, {"挑坐骑", "Choose a mount"}, "Groom", groomsLevel);
}
