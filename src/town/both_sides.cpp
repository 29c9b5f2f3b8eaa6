// Whether the player's side knows what the practice world does: what was paid, won, learnt and put on. Every script asks after each line.
#include "common/strength.hpp"
#include "companions/pets.hpp"
#include "companions/stable.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "game/script.hpp"
#include "growth/meridians.hpp"
#include "growth/skills.hpp"
#include "growth/souls.hpp"
#include "growth/talents.hpp"
#include "growth/titles.hpp"
#include "growth/war_spirits.hpp"
#include "home/children.hpp"
#include "home/kids.hpp"
#include "items/bag.hpp"
#include "items/gear.hpp"
#include "net/connection.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"
#include "ui/screens.hpp"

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

json grown(const Stable& stable, const WarSpirits& spirits, const Souls& souls, const Talents& talents, const Titles& titles, const Meridians& meridians) {
    json special = json::array();
    for (auto& each : talents.special) special.push_back({each.talent, each.drawn});
    return {{"mounts", rows(stable.HorseList, "uuid", {"id", "model", "level", "StarLevel", "exp", "lingli", "xueqi", "zhenqi", "speed", "isRide", "skills"})},
        {"spirits", rows(spirits.all, "uuid", {"id", "lv", "exp", "isEquiped", "baseValue"})}, {"command", spirits.WarSpiritCapacityMAX},
        {"souls", {souls.UpLv, souls.SoulEnergy, souls.soulGridList}}, {"talents", {talents.learnt, talents.active, special}},
        {"title", titles.TitleId}, {"meridians", meridians.level}};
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
    bool isTold = home<Souls>().UpLv || home<Souls>().SoulEnergy;            // when one looks at them
    Souls souls = isTold ? role->get<Souls>() : Souls();
    Titles titles = role->get<Titles>();
    if (home<Titles>().TitleList.empty()) titles = home<Titles>();              // the same
    here["grown"] = grown(home<Stable>(), home<WarSpirits>(), home<Souls>(), home<Talents>(), home<Titles>(), home<Meridians>());
    there["grown"] = grown(role->get<Stable>(), role->get<WarSpirits>(), souls, role->get<Talents>(), titles, role->get<Meridians>());
    here["levels"] = {home().RoleLv, home().CurExp}, there["levels"] = {role->level, role->exp};
    if (!screens().find("PetEquipment")) {              // when one leaves that, the client asks
        for (auto& pet : home<Pets>().PetList) here["strength"][pet.uuid] = {pet.xueqi, pet.zhenqi, pet.lingli, pet.speed, pet.atk, pet.def, pet.power};
        for (auto& pet : role->get<Pets>().PetList) {
            Attributes can = StrengthOf(pet);
            there["strength"][pet.uuid] = {can.HP, can.MP, can.Dexterity, can.Speed, can.Attack, can.Defense, can.Power};
        }
    }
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
