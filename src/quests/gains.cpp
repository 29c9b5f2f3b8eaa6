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
    else if (change > 0) got(Text{"{0}个{1}", "{0} {1}"}(change, items[item].name));
    else if (change < 0) line(Text{"失去{0}个{1}", "Lost {0} {1}"}(-change, items[item].name));
}

void Gains::money(Currency currency, i64 change, i64 now) {
    SetBalance(currency, now);
    if (change > 0) got(Money(currency, change));
    if (change < 0) line(Text{"失去{0}", "Lost {0}"}(Money(currency, -change)));
}

void Gains::training(i32 id, i32 exp, i32 gained) {
    if (gained > 0) got(Text{"{0}{1}经验", "{0} {1} experience"}(gained, trainings[id].name));
    StoreTraining(id, exp);
}

void Gains::experience(i64 gained, i32 now) {
    home().CurExp = now;
    if (gained) got(Text{"{0}经验", "{0} experience"}(gained));
}

void Gains::pet(const std::string& uuid, int level, i32 exp, i32 gained) {
    auto* pet = home<Pets>().FindPet(uuid);
    if (!pet) return void(net().ask<GetPetList>({}, Wait::quiet));          // it has come meanwhile
    Text grown = pet->level < level ? Text{"升到{0}级了", "reached level {0}"}(level) : Text();
    if (gained) line(Text{"{0}获得{1}经验", "{0} got {1} experience"}(pet->name(), gained) + (grown.empty() ? grown : Text{"，", " and "} + grown));
    else if (!grown.empty()) line(pet->name() + Text{"", " "} + grown);
    pet->exp = exp;
    pet->level = u16(level);
}

void Gains::tell() const {
    Report report;
    if (!all.empty()) report.line(Text{"获得{0}", "Got {0}"}(all));
    for (auto& words : lines) report.line(words);
    report.tell();
}
