// What a quest brings, and what it takes away.
#include "common/daily.hpp"
#include "common/reward.hpp"
#include "common/role_level.hpp"
#include "companions/pets.hpp"
#include "core/audio.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "practice/limits.hpp"
#include "quests/quests.hpp"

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
Table<Named> trainings{"Research", {"ID", "ResearchName"}};
Table<Growth> experienceOfADay{"PlayerLv", {"PlayerLv", "DailyExp"}};

void change(Report& report, const Text& gained, const Text& lost, i64 by, auto... what) {
    if (by) report.line(by > 0 ? gained(by, what...) : lost(-by, what...));
}

void received(const QuestReward::Reply& now) {
    Report report;
    for (auto& [uuid, item, free, limited] : now.things) {
        i64 before = home<Bag>().GetBagItemNum(item);
        home<Bag>().SetBagItemNum({{uuid, item, free, limited}});
        i64 by = home<Bag>().GetBagItemNum(item) - before;
        change(report, {"获得{0}个{1}", "Got {0} {1}"}, {"失去{0}个{1}", "Lost {0} {1}"}, by, items[item].name);
    }
    if (now.skillChange > 0) report.line(Text{"获得{0}{1}经验", "Got {0} {1} experience"}(now.skillChange, trainings[now.skill].name));
    if (now.coinsChange) home<Purse>().HomeCoin = now.coins;
    change(report, {"获得{0}仙币", "Got {0} Immortal Coins"}, {"失去{0}仙币", "Lost {0} Immortal Coins"}, now.coinsChange);
    if (now.stonesChange) home<Purse>().Xianshi = now.stones;
    change(report, {"获得{0}仙石", "Got {0} Immortal Stones"}, {"失去{0}仙石", "Lost {0} Immortal Stones"}, now.stonesChange);
    if (now.expChange) {
        home().CurExp = now.exp;
        report.line(Text{"获得{0}经验", "Got {0} experience"}(now.expChange));
    }
    if (!now.pets.empty()) {
        auto& change = now.pets[0];
        if (auto* pet = home<Pets>().FindPet(change.uuid)) {
            report.line(Text{"你的宠物{0}获得{1}经验", "Your pet {0} got {1} experience"}(pet->name(), change.change));
            if (pet->level < change.level) report.line(Text{"你的宠物{0}升到{1}级了", "Your pet {0} has reached level {1}"}(pet->name(), change.level));
            pet->exp = change.exp;
            pet->level = u16(change.level);
        }
    }
    if (now.coinsChange > 0) afterBattle([] { PlayAudio("Sound/Game/xianbi"); });
    report.tell();
    SetRoleLv(now.level);
}
}

void PayQuest(Role& role, int id, int times) {
    auto& quest = quests[id];
    QuestReward::Reply now{};
    i64 exp = quest.Exp(role.level, times), coins = quest.Coins(role.level, times);
    if (quest.kind == DoubledQuests(role)) exp *= 2;
    if (!quest.IsMainStory() && quest.kind != Quest::achievement) {       // what can be done again brings so much a day
        int& today = role.get<Limits>().today("experience");
        exp = std::clamp<i64>(experienceOfADay[role.level].exp - today, 0, exp);
        today += int(exp);
    }
    int before = role.level;
    if (auto* pet = role.get<Pets>().FindBattlePet(); pet && exp) {
        Grow(role, *pet, exp * 2 / 5);
        now.pets.push_back({pet->id, pet->uuid, pet->level, pet->exp, i32(exp * 2 / 5)});
    }
    Grow(role, exp);
    role.get<Purse>().HomeCoin += coins;
    now.exp = role.exp, now.expChange = i32(exp), now.level = role.level;
    now.coins = i32(role.get<Purse>().HomeCoin), now.coinsChange = i32(coins);
    for (auto& [item, count] : quest.things())
        if (count) {
            auto stack = role.get<Bag>().Give(item, count);
            now.things.push_back({stack.ItemUUID, item, stack.ItemNum, stack.ItemLimitNum});
        }
    role.tell<QuestReward>(now);
    TellGrowth(role, before);
}

void questRewards(Feature& f) { f.on<QuestReward>(received); }
