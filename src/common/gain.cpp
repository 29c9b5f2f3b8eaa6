#include "common/gain.hpp"

#include "common/payment.hpp"
#include "common/role_level.hpp"
#include "companions/pets.hpp"
#include "companions/stable.hpp"
#include "data/tables.hpp"
#include "growth/skills.hpp"
#include "items/gear.hpp"
#include "practice/fellows.hpp"
#include "practice/practice.hpp"

namespace {
Routine celebrate(u32 id, int before) {                 // once the player has been told what has led to it
    co_await nextTick();
    auto* role = FindRole(id);
    if (!role || role->level == before) co_return;
    TellRoleInfo(*role);
    for (auto& step : practice().grown) step(*role);
}

void grow(Role& role, i64 exp) {
    int before = role.level, highest = HighestLevel(role);             // what is won beyond it waits for the next levels to open
    exp += role.exp;
    for (int next; role.level < highest && exp >= (next = roleGrowth[role.level].exp); ++role.level) exp -= next;
    role.exp = i32(std::min(exp, Purse::most));
    if (role.level != before) practice().run(celebrate(role.id, before));
}
}

i32 Gain(Role& role, Currency currency, i64 amount) {
    if (amount < 0) throw std::logic_error("nobody gains less than nothing");
    if (currency == Currency::experience) grow(role, amount);
    else {
        i64& has = role.get<Purse>()[currency];
        has = std::min(has + amount, Purse::most);
    }
    return Balance(currency, role);
}

i64 WithBonuses(const Role& role, i64 exp) { return WithInsight(exp * ExpTimes(role.get<States>()), role.get<Gear>().of(ownGear)); }

void GiveReward(Role& role, int reward, int surprise) {
    auto& row = payments[reward];
    int level = role.level;
    CurrencyReward::Reply now{};
    now.payment = i16(reward), now.isSurprised = surprise != 0, now.surprise = surprise;
    Gain(role, Currency::experience, WithBonuses(role, Amount{row.exp, row.expType}.at(level)));
    if (auto* pet = role.get<Pets>().FindBattlePet()) {
        Grow(role, *pet, Amount{row.petExp, row.petExpType}.at(level));
        now.pet = pet->uuid, now.petExp = pet->exp, now.petLevel = pet->level;
    }
    if (i64 exp = Amount{row.training, row.trainingType}.at(level)) {
        auto trained = TrainMain(role, exp);
        now.training = trained.id, now.trainingExp = trained.exp, now.trainingLevel = trained.level;
    }
    now.coins = Gain(role, Currency::coins, Amount{row.coins, row.coinsType}.at(level));
    now.exp = role.exp, now.level = role.level;

    auto things = row.things();
    for (size_t i = 0; i < things.size(); ++i)
        if ((now.things[i] = things[i].item)) now.stacks.push_back(role.get<Bag>().Give(things[i].item, things[i].count));
    if (row.pet && !HasRoomForPet(role)) now.stacks.push_back(role.get<Bag>().Give(petEgg, 1));        // it stays in its shell
    else if (row.pet) GivePet(role, row.pet);
    if (row.mount) GiveMount(role, row.mount);
    if (surprise) now.stacks.push_back(role.get<Bag>().Give(surprise, 1));
    role.tell<CurrencyReward>(now);
}

void TellGains(const Role& role, const std::vector<HomeBagInfoItem>& stacks) {
    CurrencyReward::Reply now{};
    now.payment = CurrencyReward::unnamed, now.exp = role.exp, now.level = role.level, now.coins = Balance(Currency::coins, role);
    auto& pets = role.get<Pets>().PetList;
    if (auto pet = std::ranges::find(pets, true, &HomePet::isBattle); pet != pets.end()) now.pet = pet->uuid, now.petExp = pet->exp, now.petLevel = pet->level;
    auto& trainings = role.get<Skills>().PracticeList;
    if (auto main = std::ranges::find(trainings, true, &HomeSkill::isOnState); main != trainings.end()) now.training = main->id, now.trainingExp = main->practiceExp;
    now.stacks.assign(stacks.begin(), stacks.end());
    role.tell<CurrencyReward>(now);
}

bool HasReward(int reward) { return payments.has(reward); }
