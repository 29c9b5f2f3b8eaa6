#include "quests/gains.hpp"

#include "companions/pet_messages.hpp"
#include "data/tables.hpp"
#include "growth/skills.hpp"
#include "items/bag.hpp"
#include "player.hpp"

namespace {
Table<Named> trainings{"Research", {"ID", "ResearchName"}};
}

void Gains::thing(const std::string& uuid, i32 item, i32 free, i32 limited, const Text& story) {
    i64 before = home<Bag>().GetBagItemNum(item);
    home<Bag>().SetBagItemNum({{uuid, item, free, limited}});
    i64 change = home<Bag>().GetBagItemNum(item) - before;
    if (!story.empty()) line(story);
    else if (change > 0) report.thing(item, change);
    else if (change < 0) line(Text{"失去{0}个{1}", "Lost {0} {1}{s}"}(-change, items[item].name));
}

void Gains::money(Currency currency, i64 change, i64 now) {
    SetBalance(currency, now);
    if (change > 0) report.money(currency, change);
    if (change < 0) line(Text{"失去{0}", "Lost {0}"}(Money(currency, -change)));
}

void Gains::training(i32 id, i32 exp, i32 gained) {
    if (gained > 0) report.gain(Text{"获得{0}{1}经验", "Got {0} {1} experience"}(Text("{0}"), trainings[id].name), gained);
    auto isKnown = [id] { return std::ranges::count(home<Skills>().PracticeList, id, &HomeSkill::id) > 0; };          // each level has an id of its own
    bool was = isKnown();
    StoreTraining(id, exp);
    if (!was && isKnown()) report.level(Text{"你的{0}提升至{1}级", "Your {0} has reached level {1}"}(trainings[id].name, Text("{0}")), LevelOfTraining(id));
}

void Gains::experience(i64 gained, i32 now) {
    home().CurExp = now;
    report.money(Currency::experience, gained);
}

void Gains::pet(const std::string& uuid, int level, i32 exp, i32 gained) {
    auto* pet = home<Pets>().FindPet(uuid);
    if (!pet) return AskForPets();                          // it has come meanwhile
    if (gained > 0) report.gain(Text{"你的宠物{0}获得{1}经验", "Your pet {0} got {1} experience"}(pet->name(), Text("{0}")), gained);
    report.grows(*pet, level, exp);
}
