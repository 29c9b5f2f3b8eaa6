#include "companions/pets.hpp"

#include "common/messages.hpp"
#include "common/strength.hpp"
#include "companions/kinds.hpp"
#include "companions/pet_deeds.hpp"
#include "companions/pet_messages.hpp"
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "home/children.hpp"
#include "player.hpp"

Text HomePet::name() const { return givenName.empty() ? pets[id].name : givenName; }
bool HomePet::isImmortal() const { return petKinds[id].isImmortal; }

HomePet* Pets::FindPet(const std::string& uuid) {
    auto pet = std::ranges::find(PetList, uuid, &HomePet::uuid);
    return pet == PetList.end() ? nullptr : &*pet;
}
HomePet* Pets::FindBattlePet() {
    auto pet = std::ranges::find(PetList, true, &HomePet::isBattle);
    return pet == PetList.end() ? nullptr : &*pet;
}
std::vector<HomePet> Pets::PetToArray() const {
    auto sorted = PetList;
    std::ranges::stable_sort(sorted, std::greater{}, [](auto& pet) { return std::pair(pet.level, pet.power); });
    return sorted;
}

// What the server tells of them

namespace {
void listed(const GetPetList::Reply& answer) {
    auto& mine = home<Pets>();
    if (!answer.append) mine.PetList.clear(), mine.OwnPetMaxNum = answer.OwnPetMaxNum;
    mine.areKnown = true;
    std::set<std::string> news;                         // the skills of those that are known stay
    for (auto [pet] : answer.pets) {
        auto* known = mine.FindPet(pet.uuid);
        if (!known) known = &mine.PetList.emplace_back(), news.insert(pet.uuid);
        pet.skillList = std::move(known->skillList);
        *known = pet;
    }
    constexpr u8 figuresAlone = 3;
    if (answer.append != figuresAlone) {
        for (auto& skill : answer.skills)
            if (news.contains(skill.pet) && !IsPlainAttack(skill.id)) mine.FindPet(skill.pet)->skillList.push_back(skill.id);
        for (auto& piece : answer.equipment) Wears(piece.pet, piece);
    }
    auto* fights = mine.FindBattlePet();
    home().BattlePet = fights ? fights->id : 0;
}

void OnGetLife(const PetLives::Reply& now) {
    for (auto& [uuid, life, core] : now.pets) {
        auto* pet = home<Pets>().FindPet(uuid);
        if (!pet) continue;
        bool could = pet->canFight();
        pet->life = u16(life), pet->InnerAlchemy = core;
        if (could && !pet->canFight())
            afterBattle([name = pet->name()] { Msg(Text{"{0}的寿命用完了，吃了长寿果才能再出战", "{0} has no lifespan left, and can fight again once it has eaten a Longevity Fruit"}(name)); });
    }
}
void OnGetPetProperty(const PetFigures::Reply& now) {
    for (auto& [uuid, hp, speed] : now.pets)
        if (auto* pet = home<Pets>().FindPet(uuid)) pet->xueqi = hp, pet->speed = u16(speed);
}

// The practice world's pets

constexpr int ordinary = 1000;                          // an aptitude that is neither good nor bad
constexpr int behind = 5, ahead = 5;                    // levels between a pet and its owner: one that has just come, one that has grown
constexpr int usualLife = 100;

const Share<HomePet> born{[](const HomePet& pet, Strength& sum) {
    auto percent = [](int usual, u16 gift) { return usual * (gift ? gift : ordinary) / ordinary; };
    sum.grow(pet.level, percent(petsHp, pet.xueqiGift), percent(60, pet.lingliGift), 80, percent(110, pet.speedGift));
}};
const Share<HomePet> raised{[](const HomePet& pet, Strength& sum) {
    sum.Attack += 5 * pet.molin, sum.Defense += 5 * pet.molin;
    sum.Hit = i16(sum.Hit + 30 * pet.star), sum.Dodge = i16(sum.Dodge + 30 * pet.star);
}};

GetPetList::Reply told(const Role& role, const std::string& only) {
    auto& mine = role.get<Pets>();
    GetPetList::Reply all{u16(mine.OwnPetMaxNum), !only.empty(), {}, {}, {}};
    for (auto& pet : mine.PetList) {
        if (!only.empty() && only != pet.uuid) continue;
        auto& [told] = all.pets.emplace_back(pet);
        auto can = StrengthOf(pet);
        told.xueqi = can.HP, told.zhenqi = can.MP, told.lingli = u16(can.Dexterity);
        told.speed = u16(can.Speed), told.atk = u16(can.Attack), told.def = u16(can.Defense), told.power = can.Power;
        for (i32 skill : pet.skillList) all.skills.push_back({pet.uuid, skill});
        ListGear(pet, all.equipment);
    }
    return all;
}
}

Pets Pets::first(const Role& owner) {
    constexpr int fireFox = 1, ofFire = 4, itsTalent = 120009;
    HomePet pet{.uuid = "1", .id = fireFox, .level = u16(owner.level), .life = usualLife, .isBattle = true, .petType = ofFire, .skillList = {itsTalent}};
    for (auto& aptitude : aptitudes) pet.*aptitude.now = ordinary, pet.*aptitude.most = u16((aptitude.from(pet) + aptitude.to(pet)) / 2);
    pet.equipList = FirstGear(21, 23, pet.level);
    return {.PetList = {pet}, .OwnPetMaxNum = 4};
}

bool HasRoomForPet(const Role& role, int count) {
    auto& mine = role.get<Pets>();
    return int(mine.PetList.size()) + count <= mine.OwnPetMaxNum;
}
void NeedRoomForPet(const Role& role, int count) {
    if (!HasRoomForPet(role, count)) throw Refusal{{"你带不了更多宠物了", "You can't carry another pet"}};
}

void DrawAptitudes(HomePet& pet) {
    for (auto& aptitude : aptitudes) {
        int from = aptitude.from(pet), to = aptitude.to(pet);
        pet.*aptitude.most = u16(from + Any(to - from + 1));
        pet.*aptitude.now = u16(pet.*aptitude.most * 7 / 10);
    }
}

HomePet& GivePet(Role& role, int kind) {
    NeedRoomForPet(role);
    auto& mine = role.get<Pets>();
    auto& its = petKinds[kind];
    bool fights = mine.FindBattlePet();
    auto& pet = mine.PetList.emplace_back(HomePet{.uuid = std::to_string(++mine.born), .id = kind, .level = u16(std::max(1, role.level - behind)),
        .life = usualLife, .isBattle = !fights, .petType = i16(its.element), .skillList = its.skills});
    DrawAptitudes(pet);
    pet.equipList = FirstGear(21, 23, pet.level);
    role.tell<GetPetList>(told(role, pet.uuid));
    Text how = fights ? Text{"在助战的宠物里选出战，它就和你一起打。", "Choose Fight under Support, Pet, and it fights beside you."}
                      : Text{"打起来，它就在你旁边。", "It fights beside you."};
    role.tell<Notice>({(Text{"{0}跟上了你。", "{0} is with you now. "}(pet.name()) + how).str()});
    return pet;
}

void Grow(const Role& owner, HomePet& pet, i64 exp) {
    exp += pet.exp;
    for (int next; (next = petGrowth[pet.level].exp) && exp >= next && pet.level < owner.level + ahead && petGrowth.has(pet.level + 1); ++pet.level) exp -= next;
    pet.exp = i32(exp);
}

void PetFought(Role& role, const std::string& uuid, bool hasFallen) {
    auto* pet = role.get<Pets>().FindPet(uuid);
    if (!pet) return;
    if (!pet->isImmortal()) pet->life = u16(std::max(0, pet->life - (hasFallen ? 10 : 1)));
    if (pet->isActiveAlchemy) pet->InnerAlchemy = std::max(0, pet->InnerAlchemy - 2);
    role.tell<PetLives>({{{uuid, pet->life, pet->InnerAlchemy}}});
    if (pet->canFight() || !std::exchange(pet->isBattle, false)) return;
    role.tell<GetPetList>(told(role, uuid));
}

HomePet& CompanionOf(Role& role, const std::string& uuid) {
    if (auto* pet = role.get<Pets>().FindPet(uuid)) return *pet;
    if (auto* child = role.get<Children>().Find(uuid)) return child->body;
    throw Refusal{{"它已经不在你身边了", "It is no longer with you"}};
}

void Wears(const std::string& who, const GetPetList::Equipment& told) {
    if (!equipKinds.has(told.id)) return;
    auto* known = home<Gear>().FindEquipByType(who, equipKinds[told.id].slot);
    if (!known) known = &home<Gear>().worn[who].emplace_back();
    known->id = told.id, known->petSkill = {told.skill1, told.skill2};
}

std::vector<KnownSkill> SkillsOf(const HomePet& who, const Text& fromGear) {
    std::vector<KnownSkill> all;
    for (int skill : who.skillList) all.push_back({Text{"天赋技能{0}", "Talent Skill {0}"}(all.size() + 1), skill});
    if (who.InnerAlchemySkillId) all.push_back({{"内丹技能", "Core Skill"}, who.InnerAlchemySkillId});
    for (int number = 0; int skill : GearSkills(home<Gear>().worn[who.uuid])) all.push_back({fromGear(++number), skill});
    return all;
}
Text SayWithoutCost(const KnownSkill& known) { return Text{"{0}，{1}，{2}", "{0}, {1}, {2}"}(known.what, GetSkillName(known.skill), GetSkillDec(known.skill)); }
Text SayKnown(const KnownSkill& known) {
    float mp = skills[known.skill].mp;
    return SayWithoutCost(known) + (mp > 0 ? Text{"，消耗真气：等级*{0}", ", costs {0} MP for each level"}(mp) : Text());
}

void ListGear(const HomePet& who, Rows<GetPetList::Equipment>& all) {
    for (auto& piece : who.equipList) {
        auto &now = piece.petSkill, &fresh = piece.petTempSkill;
        all.push_back({piece.id, who.uuid, u8(piece.slot()), now[0], now[1], fresh[0], fresh[1]});
    }
}

void Calls(const HomePet& pet) { PlayAudio("Voice/Atk/" + models[petKinds[pet.id].model].attack1, {.voice = true}); }
void AskForPets(const std::string& only) { net().ask<GetPetList>({only}, Wait::untilThere); }

void petList(Feature& f) {
    f.on<GetPetList>(listed);
    f.on<PetLives>(OnGetLife);
    f.on<PetFigures>(OnGetPetProperty);
    f.atEntry<GetPetList>({"Pet"});
    f.practice<GetPetList>([](auto& asked, Role& role) { return told(role, asked.pet); });
}
