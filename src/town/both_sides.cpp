// Whether the player's side knows what the practice world does: what was paid, won, learnt and put on. Every script asks after each line.
#include "companions/pets.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "game/script.hpp"
#include "growth/skills.hpp"
#include "home/children.hpp"
#include "home/kids.hpp"
#include "items/bag.hpp"
#include "items/gear.hpp"
#include "net/connection.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"

#include <nlohmann/json.hpp>

using nlohmann::json;

namespace {
struct Stranded { bool is = false; };                   // a guest whose line was lost: only whoever has an account is brought back

template <class T> json all(const T& record) {
    json kept;
    keep(Shelf(false, &kept), record);
    return kept;
}

// The rows of a list with what both sides keep of them, whatever their order.
json rows(const auto& list, const char* name, const std::vector<const char*>& members) {
    json named = json::object();
    for (auto& row : all(list))
        for (auto* member : members) named[row[name].is_string() ? row[name].template get<std::string>() : row[name].dump()][member] = row[member];
    return named;
}

json known(Purse purse, const Bag& bag, const Pets& pets, const Skills& skills, const Gear& gear, const std::vector<HomeKid>& children) {
    purse.BangZhanScore = purse.BangGong = purse.AdventureMedal = 0;          // their shops ask for them
    json told = {{"purse", all(purse)}, {"bag", rows(bag.BagItemList, "ItemUUID", {"ItemID", "ItemNum", "ItemLimitNum"})},
        {"pets", rows(pets.PetList, "uuid", {"id", "level", "exp", "life", "givenName", "isBattle", "star", "molin", "lingliGift", "lingliGiftMax",
            "xueqiGift", "xueqiGiftMax", "speedGift", "speedGiftMax", "InnerAlchemy", "InnerAlchemySkillId", "skillList"})},
        {"children", rows(children, "uuid", {"id", "faction", "daysLeft", "givenName", "isBattle", "star", "molin", "lingliGift", "xueqiGift", "speedGift",
            "magicMeals", "hpMeals", "speedMeals"})},
        {"forces", rows(skills.InnerList, "id", {"id"})}, {"skills", rows(skills.SectList, "id", {"id"})},
        {"trainings", rows(skills.PracticeList, "id", {"practiceExp", "isOnState"})}, {"crafts", skills.AuxiliaryList}};
    for (auto& [who, pieces] : gear.worn)
        if (who == ownGear || who.starts_with("partner")) told["gear"][who] = rows(pieces, "id", {"values", "refineLv", "talent", "sengoku"});
    for (auto& pet : pets.PetList) told["gear"][pet.uuid] = rows(pet.equipList.empty() ? gear.of(pet.uuid) : pet.equipList, "id", {"refineLv"});
    return told;
}

std::string difference() {
    auto* role = game().player && home().CurMapId ? PlayedRole(home().RoleId) : nullptr;
    if (!role || home<Stranded>().is || !net().isCaughtUp()) return "";         // what is on its way it can't know yet
    std::vector<HomeKid> children, raised;              // those that the server has told of
    for (auto& [uuid, kid] : home<Kids>().known) {
        children.push_back(*kid);
        if (auto* child = role->get<Children>().Find(uuid)) raised.push_back(child->body);
    }
    Gear worn = role->get<Gear>();                      // a partner's is told when one looks at it
    std::erase_if(worn.worn, [](auto& all) { return all.first.starts_with("partner") && !home<Gear>().worn.contains(all.first); });
    json here = known(home<Purse>(), home<Bag>(), home<Pets>(), home<Skills>(), home<Gear>(), children);
    json there = known(role->get<Purse>(), role->get<Bag>(), role->get<Pets>(), role->get<Skills>(), worn, raised);
    if (here == there) return "";
    std::string words;
    json known = here.flatten(), right = there.flatten(), all = known;
    for (all.update(right); auto& [name, value] : all.items())
        if (known.value(name, json()) != right.value(name, json()))
            words += "\n" + name + " is " + right.value(name, json()).dump() + ", the player's side has " + known.value(name, json()).dump();
    return words;
}
}

void bothSides(Feature& f) {
    Script::difference = difference;
    f.lost([](auto) {
        if (game().player) home<Stranded>().is = home().Account.empty();
        return false;
    });
}
