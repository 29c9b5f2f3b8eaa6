#include "common/reward.hpp"

#include "common/role_level.hpp"
#include "common/unasked.hpp"
#include "companions/pets.hpp"
#include "companions/stable.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "growth/skills.hpp"
#include "items/bag.hpp"
#include "items/gear.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "world/states.hpp"

Report& Report::line(const Text& text) {
    words += words.empty() ? text : Text("\n") + text;
    return *this;
}
Report& Report::gain(const Text& text, i64 count) { return count ? line(text(count)) : *this; }
void Report::tell() const {
    AddSystemChat(words);
    auto say = [](Text words) -> Routine {
        auto isThere = whoPlays();
        co_await until([=] { return !isThere() || !IsSomebodyTalking(); });
        if (isThere()) Msg(words);
    };
    afterBattle([say, words = words] { game().routines.start(say(words)); });
}

namespace {
struct Amount {                                         // as it stands, or for each level of the role
    int value, isByLevel;
    i64 at(int level) const { return i64(value) * (isByLevel ? level : 1); }
};
int ExpTimes(const States& states) { return states.left(States::doubled) ? 2 : 1; }
struct Payment {
    int id, exp, expType, petExp, petExpType, training, trainingType, coins, coinsType, pet, mount;
    int item1, count1, item2, count2, item3, count3;
    struct Things { int item, count; };
    std::array<Things, 3> things() const { return {{{item1, count1}, {item2, count2}, {item3, count3}}}; }
};
Table<Payment> payments{"CurrencyReward",
    {"RewardID", "PlayerExp", "PlayerExpType", "PetExp", "PetExpType", "ResearchExp", "ResearchExpType", "Money", "MoneyType", "PetID",
        "MountID", "RewardItemIDOne", "ItemOneNumber", "RewardItemIDTwo", "ItemTwoNumber", "RewardItemIDThree", "ItemThreeNumber"}};

// What the role has now. The row of the table tells what was paid, the flags which of its things were.
constexpr i16 unnamed = -1;                             // a payment of which others tell
struct CurrencyReward {
    static constexpr int id = 1233;
    struct Reply {
        i16 payment;                                    // 0: nothing more today
        i32 exp, level;
        std::string pet;
        i32 petExp, petLevel, training, trainingExp, trainingLevel, coins;
        bool isBagFull;
        std::array<bool, 3> things;
        bool isSurprised;
        i32 surprise;
        Rows<HomeBagInfoItem> stacks;
        void wire(auto& io) {
            io(payment, exp, level, pet, petExp, petLevel, training, trainingExp, trainingLevel, coins, isBagFull);
            io(things[0], things[1], things[2], isSurprised, surprise, stacks);
        }
    };
};

Report paid(const CurrencyReward::Reply& now, int level) {
    auto& row = payments[now.payment];
    Report report;
    report.gain({"角色经验{0}", "{0} experience"}, WithInsight(Amount{row.exp, row.expType}.at(level) * ExpTimes(home<States>()), home<Gear>().worn[ownGear]));
    report.gain({"宠物经验{0}", "{0} experience for your pet"}, Amount{row.petExp, row.petExpType}.at(level));
    report.gain({"修炼经验{0}", "{0} training experience"}, Amount{row.training, row.trainingType}.at(level));
    report.gain({"仙币{0}", "{0} Immortal Coins"}, Amount{row.coins, row.coinsType}.at(level));
    if (row.pet) report.line(Text{"宠物{0}", "Pet {0}"}(pets[row.pet].name));
    if (row.mount) report.line(Text{"坐骑{0}", "Mount {0}"}(mountModels[row.mount].name));
    auto things = row.things();
    for (size_t i = 0; i < things.size(); ++i)
        if (now.things[i]) report.line(Text{"{0} {1}个", "{1} {0}"}(items[things[i].item].name, things[i].count));
    if (now.isSurprised) report.line(Text{"随机道具{0} {1}个", "A surprise, {1} {0}"}(items[now.surprise].name, 1));
    if (now.isBagFull)
        report.line({"因为背包限制，剩余道具转为邮件发送。", "Your bag is full, the rest comes by mail."});
    return report;
}

void OnGetCurrencyReward(const CurrencyReward::Reply& now) {
    if (!now.payment)
        return Report().line({"超过获得奖励的次数，没有奖励", "The reward limit has been reached, so there are no rewards"}).tell();
    if (now.payment != unnamed) paid(now, home().RoleLv).tell();
    home().CurExp = now.exp;
    SetRoleLv(now.level);
    if (auto* pet = home<Pets>().FindPet(now.pet)) {
        pet->exp = now.petExp;
        pet->level = u16(now.petLevel);
    }
    StoreTraining(now.training, now.trainingExp);
    home<Purse>().HomeCoin = now.coins;
    home<Bag>().SetBagItemNum(now.stacks);
}
}

void Grow(Role& role, i64 by) {
    i64 all = role.exp + by;
    for (int next; (next = roleGrowth[role.level].exp) && all >= next && roleGrowth.has(role.level + 1); ++role.level) all -= next;
    role.exp = i32(all);
}

void TellGrowth(Role& role, int before) {
    if (role.level == before) return;
    TellRoleInfo(role);
    for (auto& step : practice().grown) step(role);
}

void GiveReward(Role& role, int reward, int surprise) {
    auto& row = payments[reward];
    int level = role.level;
    CurrencyReward::Reply now{};
    now.payment = i16(reward), now.isSurprised = surprise != 0, now.surprise = surprise;
    Grow(role, WithInsight(Amount{row.exp, row.expType}.at(level) * ExpTimes(role.get<States>()), role.get<Gear>().worn[ownGear]));
    if (auto* pet = role.get<Pets>().FindBattlePet()) {
        Grow(role, *pet, Amount{row.petExp, row.petExpType}.at(level));
        now.pet = pet->uuid, now.petExp = pet->exp, now.petLevel = pet->level;
    }
    if (i64 exp = Amount{row.training, row.trainingType}.at(level)) {
        auto trained = TrainMain(role, exp);
        now.training = trained.id, now.trainingExp = trained.exp, now.trainingLevel = trained.level;
    }
    role.get<Purse>().HomeCoin += Amount{row.coins, row.coinsType}.at(level);
    now.exp = role.exp, now.level = role.level, now.coins = i32(role.get<Purse>().HomeCoin);

    auto things = row.things();
    for (size_t i = 0; i < things.size(); ++i)
        if ((now.things[i] = things[i].item)) now.stacks.push_back(role.get<Bag>().Give(things[i].item, things[i].count));
    if (row.pet && !HasRoomForPet(role)) now.stacks.push_back(role.get<Bag>().Give(petEgg, 1));        // it stays in its shell
    else if (row.pet) GivePet(role, row.pet);
    if (row.mount) GiveMount(role, row.mount);
    if (surprise) now.stacks.push_back(role.get<Bag>().Give(surprise, 1));
    role.tell<CurrencyReward>(now);
    TellGrowth(role, level);
}

void TellGains(const Role& role, const std::vector<HomeBagInfoItem>& stacks) {
    CurrencyReward::Reply now{};
    now.payment = unnamed, now.exp = role.exp, now.level = role.level, now.coins = i32(role.get<Purse>().HomeCoin);
    auto& pets = role.get<Pets>().PetList;
    if (auto pet = std::ranges::find(pets, true, &HomePet::isBattle); pet != pets.end()) now.pet = pet->uuid, now.petExp = pet->exp, now.petLevel = pet->level;
    now.stacks.assign(stacks.begin(), stacks.end());
    role.tell<CurrencyReward>(now);
}

bool HasReward(int reward) { return payments.has(reward); }

void rewards(Feature& f) { f.on<CurrencyReward>(OnGetCurrencyReward); }
