// What a quest brings, and what it takes away.
#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/role_level.hpp"
#include "companions/pets.hpp"
#include "core/audio.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "growth/titles.hpp"
#include "items/bag.hpp"
#include "quests/gains.hpp"
#include "quests/quests.hpp"
#include "world/states.hpp"

namespace {
struct QuestReward {                                    // after each change stands what there is now
    static constexpr int id = 2400;
    struct Things { std::string uuid; i32 item, free, limited; };
    struct Pet { i32 kind; std::string uuid; i32 level, exp, change; };
    struct Reply {
        i32 exp, expChange, level, coins, coinsChange, skill, skillExp;
        u8 skillType;
        i32 skillChange, stones;
        i16 stonesChange;
        Rows<Things, u8> things;
        Rows<Pet, u8> pets;
    };
};

void received(const QuestReward::Reply& now) {
    Gains gains;
    for (auto& [uuid, item, free, limited] : now.things) gains.thing(uuid, item, free, limited);
    if (now.skillChange > 0) gains.training(now.skill, now.skillExp, now.skillChange);
    if (now.coinsChange) gains.money(Currency::coins, now.coinsChange, now.coins);
    if (now.stonesChange) gains.money(Currency::immortalStones, now.stonesChange, now.stones);
    if (now.expChange) gains.experience(now.expChange, now.exp);
    if (!now.pets.empty()) gains.pet(now.pets[0].uuid, now.pets[0].level, now.pets[0].exp, now.pets[0].change);
    if (now.coinsChange > 0) afterBattle([] { PlayAudio("Sound/Game/xianbi"); });
    SetRoleLv(now.level);
    gains.tell();
}

bool CanBeDoneAgain(const Quest& quest) { return quest.kind != Quest::mainStory && quest.kind != Quest::achievement && quest.kind != Quest::dungeon; }
}

void PayQuest(Role& role, int id, int times) {
    auto& quest = quests[id];
    QuestReward::Reply now{};
    i64 exp = quest.Exp(role.level, times), coins = quest.Coins(role.level, times);
    if (quest.kind == DoubledQuests(role) || role.get<States>().left(States::doubled) || (quest.kind == Quest::bounty && SpendsEnergy(role))) exp *= 2;
    if (quest.kind == Quest::lesson && HasTitle(role, Titles::chiefDisciple)) exp = exp * 13 / 10, coins = coins * 13 / 10;
    if (CanBeDoneAgain(quest)) exp = EarnsToday(role, exp);
    if (auto* pet = role.get<Pets>().FindBattlePet(); pet && exp) {
        Grow(role, *pet, exp * 2 / 5);
        now.pets.push_back({pet->id, pet->uuid, pet->level, pet->exp, i32(exp * 2 / 5)});
    }
    Gain(role, Currency::experience, exp);
    now.exp = role.exp, now.expChange = i32(exp), now.level = role.level;
    now.coins = Gain(role, Currency::coins, coins), now.coinsChange = i32(coins);
    for (auto& [item, count] : quest.things())
        if (count) {
            auto stack = role.get<Bag>().Give(item, count);
            now.things.push_back({stack.ItemUUID, item, stack.ItemNum, stack.ItemLimitNum});
        }
    role.tell<QuestReward>(now);
    if (CanBeDoneAgain(quest)) TellIfThatWasAll(role, exp);
}

void questRewards(Feature& f) { f.on<QuestReward>(received); }
