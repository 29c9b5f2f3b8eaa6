#include "battle/arena.hpp"

#include "battle/rules.hpp"
#include "companions/partners.hpp"
#include "companions/pets.hpp"
#include "data/tables.hpp"
#include "growth/skills.hpp"
#include "items/gear.hpp"
#include "practice/fellows.hpp"
#include "practice/role.hpp"
#include "social/bonds.hpp"
#include "world/parties.hpp"
#include "world/states.hpp"

#include <algorithm>

namespace {
struct Monster { int id, element, hp, attack, defense, speed; Run<i32> skills; };
Table<Monster> monsterBodies{"Monster", {"ID", "Type", "HP", "Attack", "Defense", "Speed", "Skills"}};
struct PetBody { int id; Text name; int icon, model; };
Table<PetBody> petBodies{"Pet.bytes"};

constexpr int artOfSurvival = 1002002;
}

// Who fights

Arena::Arena(Role& player, std::string uuid, const Opponents& opponents) : uuid(std::move(uuid)), player(player), chance(this->uuid), growth(growthOf(player)) {
    std::ranges::copy(SpecialSkills(player), std::back_inserter(addPerson(rolesPlace, player).skills));
    if (auto* pet = player.get<Pets>().FindBattlePet(); pet && pet->canFight()) addPet(*pet);
    bool isDuel = std::ranges::any_of(opponents.monsters, [](i32 id) { return FindFellow(u32(id)); });
    if (!isDuel) addAllies();
    addMonsters(opponents);
}

// Whoever has forged, learnt and ridden for months would find nobody any more who gives him a fight: so others have grown as well.
Arena::Growth Arena::growthOf(const Role& player) {
    Role newcomer{.level = player.level, .kind = player.kind};
    Attributes now = StrengthOf(player), plain = StrengthOf(newcomer);
    auto blow = [](auto& user, auto& target) { return BlowOf(user, target, 100, 0, false); };
    return {blow(now, plain) / blow(plain, plain), blow(plain, plain) / blow(plain, now) * float(now.HP) / float(plain.HP)};
}
void Arena::grow(Attributes& can, float share) const {
    auto by = [share](float growth) { return std::max(1.f, 1 + share * (growth - 1)); };
    can.HP = can.HPLimit = i32(float(can.HP) * by(growth.strikes));
    can.Dexterity = i32(float(can.Dexterity) * by(growth.bears));
}

Arena::Contender Arena::body(u8 place, int level, const Attributes& can) {
    return {{place, can.HP, can.HP, can.MP, can.MP, 0, 0, "", RolePack::stranger, ""}, level, 1, can};
}

Arena::Contender& Arena::addPerson(u8 place, Role& who) {
    auto& added = all.emplace_back(body(place, who.level, StrengthOf(who)));
    added.role.RoleId = i32(who.id);
    added.role.name = who.name;
    added.role.type = place == rolesPlace ? RolePack::ownRole : RolePack::otherRole;
    added.role.modelId = std::to_string(who.kind);
    added.element = GetSchool(who.kind);
    added.skills = SkillsInBattle(who);
    return added;
}

// It takes the place of the one before.
RolePack Arena::addPet(const HomePet& pet, int faction) {
    std::erase_if(all, [](auto& each) { return each.role.posId == petsPlace; });
    Strength can{StrengthOf(pet)};
    AddTraining(player, pet.speedDown, can);
    auto& added = all.emplace_back(body(petsPlace, pet.level, can.whole()));
    added.role.name = "%b" + std::to_string(pet.id) + "," + pet.givenName;
    added.role.type = faction ? RolePack::ownKid : RolePack::ownPet;
    added.role.modelId = std::to_string(petBodies[pet.id].model) + "_" + pet.uuid;
    added.element = faction ? faction : pet.petType;    // a child has a school in place of an element
    added.skills = {faction ? SchoolAttack(faction) : PlainAttack(pet.petType)};
    std::ranges::copy_if(pet.skillList, std::back_inserter(added.skills), [](int skill) { return skills.has(skill); });
    std::ranges::copy(GearSkills(pet.equipList), std::back_inserter(added.skills));
    if (pet.isActiveAlchemy && pet.InnerAlchemy) added.skills.push_back(pet.InnerAlchemySkillId);
    added.risesAgain = std::ranges::count(pet.skillList, artOfSurvival) > 0;
    called.push_back(pet.uuid);
    return added.role;
}

// As strong as the player is at his level.
void Arena::addFellow(u8 place, const Fellow& who) {
    Role him = AsRole(who, player);
    auto& added = addPerson(place, him);
    grow(added.can, 1);
    added.role.curHp = added.role.maxHp = added.can.HP;
}

// Who is in the role's team, and the captain's partners as far as there is room.
void Arena::addAllies() {
    constexpr size_t most = 4;
    u8 place = rolesPlace;                              // to the left and right of the role
    auto next = [&] { return place = place > rolesPlace ? u8(2 * rolesPlace - place) : u8(2 * rolesPlace - place + 1); };
    auto& mates = player.get<Company>().mates;
    for (u32 id : mates)
        if (auto* who = FindFellow(id)) addFellow(next(), *who);
    unite(player.get<Bonds>().SpouseRoleId);
    for (auto& ally : AlliesBeside(player) | std::views::take(most - std::min(most, mates.size()))) {
        next();
        auto& added = all.emplace_back(body(place, player.level, ally.can));
        added.role.name = "%g" + std::to_string(ally.id) + "," + ally.name;
        added.role.modelId = ally.model;
        added.element = ally.school;
        added.skills = ally.skills;
    }
}

void Arena::unite(u32 spouse) {
    auto place = spouse ? standsAt(spouse) : std::nullopt;
    if (!place) return;
    for (u8 one : {rolesPlace, *place})
        for (int skill = firstOfCouples; skill <= lastOfCouples; ++skill) at(one)->skills.push_back(skill);
}

void Arena::addMonsters(const Opponents& opponents) {
    struct Budget { int hp, attack; };                  // of all together, in percent of a role of its level
    constexpr Budget budgets[] = {{100, 45}, {230, 150}, {240, 130}, {1100, 100}, {280, 80}};
    constexpr struct { int hp, attack; } forMate{60, 45}, forPartner{20, 20};          // percent more for each who is on the role's side
    constexpr int usualAttack = 70;                     // in percent as well: who strikes for several has more mana, or he would strike harder than they do
    constexpr float grown = 0.7f;                       // so much of what the player has gained beside his level
    auto& budget = budgets[opponents.fight];
    int mates = int(player.get<Company>().mates.size()), count = int(opponents.monsters.size()), hp = 0, attack = 0;
    int partners = int(std::ranges::count_if(all, [](auto& each) { return each.role.name.starts_with("%g"); }));
    int moreHp = 100 + forMate.hp * mates + forPartner.hp * partners, moreAttack = 100 + forMate.attack * mates + forPartner.attack * partners;
    for (int id : opponents.monsters) hp += monsterBodies[id].hp, attack += monsterBodies[id].attack;
    for (int i = 0; i < count; ++i) {
        int slot = count > 3 ? i : 2 * i + 3 - count;   // apart from each other, so that one hears who it is
        if (auto* rival = FindFellow(u32(opponents.monsters[i]))) {
            addFellow(u8(0x20 | slot), *rival);
            continue;
        }
        auto& monster = monsterBodies[opponents.monsters[i]];
        int itsHp = budget.hp * monster.hp / hp * moreHp / 100, itsAttack = budget.attack * monster.attack / attack * moreAttack / 100;
        Strength can;
        can.grow(player.level, itsHp * opponents.strength / 100, usualAttack, monster.defense, monster.speed);
        can.Dexterity = can.Dexterity * itsAttack * opponents.strength / usualAttack / 100;
        auto whole = can.whole();
        grow(whole, grown);
        auto& added = all.emplace_back(body(u8(0x20 | slot), player.level, whole));
        added.role.name = "%m" + std::to_string(monster.id);
        added.role.modelId = std::to_string(30 + monster.id);
        added.element = monster.element;
        added.skills = {PlainAttack(monster.element)};
        added.skills.insert(added.skills.end(), monster.skills.begin(), monster.skills.end());
    }
}

Arena::Contender* Arena::at(u8 place) {
    auto found = std::ranges::find(all, place, [](auto& each) { return each.role.posId; });
    return found == all.end() ? nullptr : &*found;
}

StartPack Arena::start() const {
    StartPack pack{uuid, StartPack::hasEnvironment, "", environment(), u8(round), {}};
    for (auto& each : all) {
        if (each.camp() == 2 && each.role.RoleId) pack.flag |= StartPack::isPvp;
        if (each.camp() == 2 && !each.stands()) continue;       // it went as it died
        auto& told = pack.roleList.emplace_back(StartRolePack{.role = each.role});
        for (auto& [state, until] : each.states) told.buffList.push_back({i16(state)});
        if (each.role.posId != rolesPlace) continue;
        for (int skill : each.skills) {
            auto used = each.used.find(skill);
            int left = used == each.used.end() ? 0 : used->second + skills[skill].rest - round + 1;
            told.skills.push_back({skill});
            told.coolDowns.push_back({.rounds = i16(std::max(0, left))});
        }
        told.usePropTimes = u8(usePropTimes);
        told.summonedPets.assign(called.begin(), called.end());
    }
    return pack;
}

// A round

RoundPack Arena::play(const Intention& role, const Intention& pet) {
    now = {.round = u8(round)};
    for (auto& each : all) each.isGuarded = false, each.guardian = 0;
    for (auto [place, deed] : {std::pair(rolesPlace, &role), std::pair(petsPlace, &pet)}) {
        if (deed->cmd == CommandRound::defend && at(place)) at(place)->isGuarded = true;
        if (deed->cmd == CommandRound::protect && at(deed->target)) at(deed->target)->guardian = place;
    }

    std::vector<std::pair<float, u8>> turns;
    for (auto& each : all) turns.emplace_back(quickness(each), each.role.posId);
    std::ranges::sort(turns, std::greater{});
    for (auto& [quickness, place] : turns) {
        auto* user = at(place);
        if (winner || !user || !user->stands()) continue;
        act(*user, place == rolesPlace ? role : place == petsPlace ? pet : decide(*user));
        judge();
    }
    if (!winner) endRound();
    judge();
    now.winner = u8(winner);
    ++round;
    return now;
}

std::optional<u8> Arena::standsAt(u32 player) const {
    auto found = std::ranges::find_if(all, [&](auto& each) { return each.role.RoleId == i32(player) && each.stands(); });
    return found == all.end() ? std::nullopt : std::optional(found->role.posId);
}

int Arena::harm() const {
    i64 most = 0, left = 0;
    for (auto& each : all)
        if (each.camp() == 2) most += each.role.maxHp, left += std::max(0, each.role.curHp);
    return most ? int(100 * (most - left) / most) : 100;
}

float Arena::quickness(const Contender& each) {
    int percent = 100 + sum(each.states, buffRules, &BuffRule::speed) + sum(weather, weatherRules, &WeatherRule::speed);
    return float(each.can.Speed) * float(percent * (90 + chance.Any(21)));
}

void Arena::judge() {
    if (winner) return;
    if (!at(rolesPlace)->stands()) winner = 2;
    else if (std::ranges::none_of(all, [](auto& each) { return each.camp() == 2 && each.stands(); })) winner = 1;
}

void Arena::endRound() {
    constexpr int giant = 5;                            // times the player's HP: of what somebody has beyond that, nothing is taken
    auto part = [most = giant * at(rolesPlace)->role.maxHp](const Contender& each, int percent) { return std::min(each.role.maxHp, most) * percent / 100; };
    for (auto& each : all) {
        for (auto [state, until] : std::map(each.states)) {
            auto& rule = buffRules[state];
            if (each.stands()) fade(each, state, part(each, rule.hp), each.role.maxMp * rule.mp / 100, now.effectsAfter);
            if (until > round) continue;
            if (each.stands()) now.changesAfter.push_back({each.role.posId, 0, i16(state)});
            each.states.erase(state);
        }
        if (each.stands()) fade(each, 0, part(each, sum(weather, weatherRules, &WeatherRule::hp)), 0, now.effectsAfter);
    }
    auto& me = at(rolesPlace)->role;
    me.curEp = std::min(100, me.curEp + 15);
    now.effectsAfter.push_back({rolesPlace, 0, 0, 0, me.curHp, me.curMp, me.curEp, {}});
    if (std::erase_if(weather, [this](auto& each) { return each.second <= round; }))
        now.effectsAfter.push_back({rolesPlace, BuffEffectPack::environment, 0, environment(), 0, 0, 0, {}});
}

i32 Arena::environment() const {
    u32 all = 0;
    for (int shift = 0; auto& [id, until] : weather) {
        all |= u32(until | id << 8) << shift;
        shift += 16;
    }
    return i32(all);
}
