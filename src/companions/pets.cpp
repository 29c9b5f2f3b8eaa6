#include "companions/pets.hpp"

#include "common/strength.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"

Text HomePet::name() const { return givenName.empty() ? pets[id].name : givenName; }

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
Pets Pets::first(const Role& owner) {
    HomePet pet{.uuid = "1", .id = 1, .level = u16(owner.level), .life = 100, .isBattle = true, .petType = 4, .skillList = {120009}};
    return {.PetList = {pet}, .OwnPetMaxNum = 4};
}

namespace {
struct GetPetList {
    static constexpr int id = 2600;
    struct Request { std::string pet; };                // empty: all of them
    struct Pet {                                        // without its skills
        HomePet p;
        void wire(auto& io) {
            io(p.uuid, p.id, p.level, p.exp, p.lingli, p.xueqi, p.speed, p.atk, p.def, p.life, p.lingliGift, p.lingliGiftMax, p.xueqiGift,
                p.xueqiGiftMax, p.speedGift, p.speedGiftMax, p.isBattle, p.petType, p.zhenqi, p.givenName, p.isPratice, p.isActiveAlchemy,
                p.InnerAlchemy, p.InnerAlchemySkillId, p.InnerAlchemySkillIdNew, p.molin, p.star, p.speedDown, p.huantong, p.power);
        }
    };
    struct Equipment { i32 id; std::string pet; u8 type; i32 skill1, skill2, newSkill1, newSkill2; };
    struct Skill { std::string pet; i32 id; };
    struct Reply { u16 OwnPetMaxNum; u8 append; Rows<Pet> pets; Rows<Equipment> equipment; Rows<Skill> skills; };
};
constexpr int firstAttack = 120000, lastAttack = 120005;        // the plain ones, which no pet has to learn

void listed(const GetPetList::Reply& answer) {
    auto& mine = home<Pets>();
    if (!answer.append) mine = {{}, answer.OwnPetMaxNum};
    bool isNews = false;                                // of pets that are known: their skills stay
    for (auto [pet] : answer.pets) {
        auto* known = mine.FindPet(pet.uuid);
        if (!known) known = &mine.PetList.emplace_back();
        else isNews = true;
        pet.skillList = std::move(known->skillList);
        *known = pet;
    }
    if (!isNews && answer.append != 3)
        for (auto& skill : answer.skills)
            if (auto* pet = mine.FindPet(skill.pet); pet && (skill.id < firstAttack || skill.id > lastAttack)) pet->skillList.push_back(skill.id);
    auto* fights = mine.FindBattlePet();
    home().BattlePet = fights ? fights->id : 0;
}

const Share<HomePet> level{[](const HomePet& pet, Strength& sum) { sum.grow(pet.level, petsHp, 60, 80, 110); }};

GetPetList::Reply list(const GetPetList::Request& asked, Role& role) {
    GetPetList::Reply all{u16(role.get<Pets>().OwnPetMaxNum), !asked.pet.empty(), {}, {}, {}};
    for (auto& pet : role.get<Pets>().PetList) {
        if (!asked.pet.empty() && asked.pet != pet.uuid) continue;
        auto& [told] = all.pets.emplace_back(pet);
        auto can = StrengthOf(pet);
        told.xueqi = can.HP, told.zhenqi = can.MP, told.lingli = u16(can.Dexterity);
        told.speed = u16(can.Speed), told.atk = u16(can.Attack), told.def = u16(can.Defense), told.power = can.Power;
        for (i32 skill : pet.skillList) all.skills.push_back({pet.uuid, skill});
    }
    return all;
}
}

void petList(Feature& f) {
    f.on<GetPetList>(listed);
    f.atEntry<GetPetList>();
    f.practice<GetPetList>(list);
}
