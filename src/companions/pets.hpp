#pragma once
#include "core/text.hpp"
#include "items/gear.hpp"
#include "net/wire.hpp"

#include <functional>
#include <map>
#include <memory>

// A pet, both the player's and the practice world's.
struct HomePet {
    std::string uuid;
    i32 id = 0;                                         // its kind
    u16 level = 1;
    i32 exp = 0;
    u16 lingli = 0;
    i32 xueqi = 0;
    u16 speed = 0, atk = 0, def = 0, life = 0;          // life: below 1 it can't fight
    u16 lingliGift = 0, lingliGiftMax = 0, xueqiGift = 0, xueqiGiftMax = 0, speedGift = 0, speedGiftMax = 0;
    bool isBattle = false;                              // the one that fights and follows
    i16 petType = 0;
    i32 zhenqi = 0;
    std::string givenName = {};
    u8 isPracticing = 0, isActiveAlchemy = 0;
    i32 InnerAlchemy = 0, InnerAlchemySkillId = 0, InnerAlchemySkillIdNew = 0, molin = 0;
    u8 star = 0;
    bool speedDown = false;
    u16 huantong = 0;
    i32 power = 0;
    std::vector<i32> skillList = {};
    std::vector<EquipmentInfo> equipList = {};          // in the practice world; the player's is home<Gear>()

    Text name() const;                                  // without one of its own, that of its kind
    bool isImmortal() const;
    bool canFight() const { return life > 0 || isImmortal(); }
};
// A child, which is raised and fights like a pet once it has come of age. Both the player's and the practice world's.
struct HomeKid : HomePet {
    std::string belongName = {};
    i32 faction = 0;                                    // 0: it hasn't come of age yet
    u16 daysLeft = 0;                                   // until it does: how often it will still learn or play
    u16 magicMeals = 0, hpMeals = 0, speedMeals = 0;    // that it has had for each aptitude
    bool knowsSecond = false;                           // the faction's second skill

    static constexpr auto own = extends<HomePet>(&HomeKid::belongName, &HomeKid::faction, &HomeKid::daysLeft, &HomeKid::magicMeals, &HomeKid::hpMeals,
        &HomeKid::speedMeals, &HomeKid::knowsSecond);
};

struct Role;

struct Pets {
    std::vector<HomePet> PetList;                       // in the order in which they came
    int OwnPetMaxNum = 0;
    bool areKnown = false;                              // the server has told of them
    std::shared_ptr<HomeKid> fightingKid = {};
    int born = 1;                                       // by which the practice world tells them apart
    std::map<std::string, int> pills = {};              // what those that were set free have left: the experience in each

    HomePet* FindPet(const std::string& uuid);
    HomePet* FindBattlePet();
    std::vector<HomePet> PetToArray() const;            // the highest level first, then the strongest

    static Pets first(const Role& owner);               // what the practice world gives a new role
};

void AskForPets(const std::string& only = {});          // when one has come, or is stronger by now

void Calls(const HomePet& pet);                         // one hears its voice

// The practice world's half

HomePet& GivePet(Role& role, int kind);                 // refused where there is no room
bool HasRoomForPet(const Role& role, int count = 1);
void NeedRoomForPet(const Role& role, int count = 1);   // refused as well
constexpr int petEgg = 12235;                           // a young one hatches from it
void Grow(const Role& owner, HomePet& pet, i64 exp);    // up to a few levels beyond its owner
void PetFought(Role& role, const std::string& uuid, bool hasFallen);
HomePet& CompanionOf(Role& role, const std::string& uuid);      // a pet or a child, whichever is meant; refused if neither
