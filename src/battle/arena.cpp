#include "battle/arena.hpp"

#include "battle/fight.hpp"
#include "data/tables.hpp"
#include "platform/platform.hpp"
#include "practice/role.hpp"

#include <algorithm>

namespace {
struct Power { int id, power, speed, chance; };         // chance: of its states, in tenths of a percent
Table<Power> powers{"Skill", {"ID", "AtkBase", "Velocity", "Efficiency"}};
struct Effect { int id; Run<i32> states; int rounds, hp, mp, ep, selfHp, drain, clears, weather; bool revives; };
Table<Effect> effects{"SkillEffect", {"ID", "State", "Rounds", "HP", "MP", "EP", "SelfHP", "Drain", "Clears", "Environment", "Revives"}};
struct StateRule { int id, deals, takes, metalTakes, speed, hp, mp, throws, forbids; };
Table<StateRule> stateRules{"BuffEffect", {"ID", "Deals", "Takes", "MetalTakes", "Speed", "HP", "MP", "Throws", "Forbids"}};
struct WeatherRule { int id, helps, hinders, speed, hp, hits; };
Table<WeatherRule> weatherRules{"Environment", {"ID", "Helps", "Hinders", "Speed", "HP", "Hits"}};
struct Study { int id, group, level, unlock, next; };   // next: the role's level for the next one
Table<Study> studies{"Skill", {"ID", "Group", "Level", "PlayerUnlockLv", "PlayerUseLv"}};
struct Monster { int id, element, hp, attack, defense, speed; Run<i32> skills; };
Table<Monster> beasts{"Monster", {"ID", "Type", "HP", "Attack", "Defense", "Speed", "Skills"}};
struct PetBody { int id; Text name; int icon, model; };
Table<PetBody> petBodies{"Pet.bytes"};
struct Opponents { int id; Run<i32> monsters; int strength; };
Table<Opponents> opponentRows{"Opponent", {"ID", "Monsters", "Strength"}};

constexpr int hidden = 5, haunted = 14, thorny = 15, firstThunder = 1310, lastThunder = 1314;
constexpr u8 rolesPlace = 0x18, petsPlace = 0x12;      // in the middle
constexpr i32 lent[] = {100001, 100016};                // special skills, as long as no equipment brings them

bool happens(int percent) { return platform().Any(100) < percent; }
int sum(const auto& held, auto& rules, auto column) {   // of what all states or all weather do
    int all = 0;
    for (auto& [id, until] : held) all += rules[id].*column;
    return all;
}
float part(int percent) { return float(100 + percent) / 100; }
bool isPlain(int skill) { return (skill >= 120000 && skill <= 120005) || skill / 100 % 20 == 0; }

// All that a role of this level can have learnt at its school.
std::vector<i32> learnt(int school, int level) {
    std::vector<i32> known;
    for (auto& [id, group, step, unlock, next] : studies.all()) {
        if (group != school || id > 20000 || unlock > level) continue;
        if (step == 1) known.push_back(id);
        else if (int before = studies[id - 1].next; before && before <= level && known.back() == id - 1) known.back() = id;
    }
    return known;
}
}

// Who fights

Arena::Arena(Role& player, std::string uuid, int opponents) : uuid(std::move(uuid)), player(player) {
    addRole();
    if (auto* pet = player.pets.FindBattlePet()) addPet(pet->uuid);
    addMonsters(opponents);
}

Arena::Contender Arena::body(u8 place, int level, std::array<int, 4> percent) {
    auto [hp, attack, defense, speed] = percent;
    auto of = [&](int percent, int first, int each) { return float((first + each * level) * percent) / 100; };
    i32 most = i32(of(hp, 200, 50)), mp = 100 + 20 * level;
    return {{place, most, most, mp, mp, 0, 0, "", RolePack::stranger, ""}, level, 1,
            of(attack, 15, 5), of(attack, 20, 8), of(defense, 10, 4), of(speed, 10, 2)};
}

void Arena::addRole() {
    auto& me = all.emplace_back(body(rolesPlace, player.level, {100, 100, 100, 100}));
    me.role.RoleId = i32(player.id);
    me.role.name = player.name;
    me.role.type = RolePack::ownRole;
    me.role.modelId = std::to_string(player.kind);
    me.element = GetSchool(player.kind);
    me.skills = learnt(me.element, player.level);
    me.skills.insert(me.skills.end(), std::begin(lent), std::end(lent));
}

// Takes the place of the one before.
RolePack Arena::addPet(const std::string& uuid) {
    auto* pet = player.pets.FindPet(uuid);
    std::erase_if(all, [](auto& each) { return each.role.posId == petsPlace; });
    auto& body = all.emplace_back(Arena::body(petsPlace, pet->level, {70, 60, 80, 110}));
    body.role.name = "%b" + std::to_string(pet->id) + "," + pet->givenName;
    body.role.type = RolePack::ownPet;
    body.role.modelId = std::to_string(petBodies[pet->id].model) + "_" + uuid;
    body.element = pet->petType;
    body.skills = {120000 + pet->petType};
    body.skills.insert(body.skills.end(), pet->skillList.begin(), pet->skillList.end());
    called.push_back(uuid);
    return body.role;
}

void Arena::addMonsters(int opponents) {
    int last = int(opponentRows.all().size()) - 1, harder = std::max(0, opponents - last);
    auto& row = opponentRows[std::min(opponents, last)];
    int count = int(row.monsters.size()), strength = row.strength + 5 * harder;
    for (int i = 0; i < count; ++i) {
        auto& monster = beasts[row.monsters[i]];
        u8 slot = u8(count > 3 ? i : 2 * i + 3 - count);                   // apart from each other, so that one hears who it is
        auto& body = all.emplace_back(Arena::body(u8(0x20 | slot), player.level,
            {monster.hp * strength / 100, monster.attack * strength / 100, monster.defense, monster.speed}));
        body.role.name = "%m" + std::to_string(monster.id);
        body.role.modelId = std::to_string(30 + monster.id);
        body.element = monster.element;
        body.skills = {120000 + monster.element};
        body.skills.insert(body.skills.end(), monster.skills.begin(), monster.skills.end());
    }
}

Arena::Contender* Arena::at(u8 place) {
    auto found = std::ranges::find(all, place, [](auto& each) { return each.role.posId; });
    return found == all.end() ? nullptr : &*found;
}

StartPack Arena::start() const {
    StartPack pack{uuid, StartPack::hasEnvironment, "", environment(), u8(round), {}};
    for (auto& each : all) {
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

RoundPack Arena::play(const Deed& role, const Deed& pet) {
    now = {};
    now.round = u8(round);
    for (auto& each : all) each.isGuarded = false, each.guardian = 0;
    for (auto& [place, deed] : {std::pair(rolesPlace, &role), std::pair(petsPlace, &pet)}) {
        if (deed->cmd == 3 && at(place)) at(place)->isGuarded = true;
        if (deed->cmd == 6 && at(deed->target)) at(deed->target)->guardian = place;
    }

    std::vector<std::pair<float, u8>> turns;            // the quickest first
    for (auto& each : all) turns.emplace_back(-each.speed * part(sum(each.states, stateRules, &StateRule::speed) + sum(weather, weatherRules, &WeatherRule::speed)) * float(90 + platform().Any(21)), each.role.posId);
    std::ranges::sort(turns);
    for (auto& [speed, place] : turns) {
        auto* user = at(place);
        if (!user || !user->stands() || winner) continue;
        act(*user, place == rolesPlace ? role : place == petsPlace ? pet : decide(*user));
        judge();
    }
    if (!winner) endRound();
    judge();
    now.winner = u8(winner);
    ++round;
    return now;
}

void Arena::judge() {
    auto fights = [](auto& each) { return each.camp() == 2 && each.stands(); };
    if (winner) return;
    if (!at(rolesPlace)->stands()) winner = 2;
    else if (std::ranges::none_of(all, fights)) winner = 1;
}

void Arena::act(Contender& user, const Deed& deed) {
    int id = std::atoi(deed.what.c_str());
    ActionPack action{.posId = user.role.posId, .skillId = id};
    if (deed.cmd == 1) use(user, id, deed.target, action);
    else if (deed.cmd == 2) useItem(user, id, deed.target, action);
    else if (deed.cmd == 4) {
        bool isThere = player.pets.FindPet(deed.what) && !std::ranges::count(called, deed.what);
        action.forbid = isThere ? ActionPack::petCalled : 229;
        if (isThere) action.roleList.push_back(addPet(deed.what));
    } else if (deed.cmd == 5) {
        action.forbid = happens(70) ? ActionPack::escaped : ActionPack::notEscaped;
        if (action.forbid == ActionPack::escaped && user.role.posId == rolesPlace) winner = 2;
    } else return;                                      // who guards is heard when he is struck
    auto& me = at(action.posId)->role;
    action.hp = me.curHp, action.mp = me.curMp, action.ep = me.curEp;
    now.actionList.push_back(std::move(action));
    if (now.actionList.back().forbid == ActionPack::escaped) std::erase_if(all, [&](auto& each) { return each.role.posId == now.actionList.back().posId && each.role.posId != rolesPlace; });
}

int Arena::refusal(Contender& user, int id, u8 place) {
    auto& skill = skills[id];
    auto* target = at(place);
    bool isItem = skill.group == 12;
    int mp = GetCostMp(id, user.level);
    for (auto& [state, until] : user.states) {
        int code = stateRules[state].forbids;
        if (code == 33 || (!isItem && (code == 41 || (code == 40 && mp) || (code == 39 && !isPlain(id)) || code == 33 + skill.type))) return code;
    }
    auto used = user.used.find(ToolCoolKey(id));
    if (used != user.used.end() && used->second + skills[ToolCoolKey(id)].rest >= round) return 207;
    if (user.role.curMp < mp) return 204;
    if (user.role.curEp < skill.ep) return 206;
    if (!skill.target) return 0;
    if (!target || (skill.target == 2) == (target->camp() == user.camp())) return 227;
    if (skill.target == 2 && target->states.contains(hidden)) return 32;
    if (effects[id].revives && target->states.contains(haunted)) return 231;
    if (effects[id].revives && target->stands()) return isItem ? 226 : 224;
    if (!effects[id].revives && !target->stands()) return isItem ? 225 : 227;
    return 0;
}

// The one it is meant for, and others of that side.
std::vector<Arena::Contender*> Arena::targets(const Contender& user, int id, u8 first) {
    auto& skill = skills[id];
    int camp = skill.target == 2 ? 3 - user.camp() : user.camp();
    if (!skill.target && skill.targets < 2) first = user.role.posId;
    std::vector<Contender*> found;
    for (auto& each : all)
        if (each.camp() == camp && (each.stands() || effects[id].revives)) found.push_back(&each);
    std::ranges::stable_partition(found, [&](auto* each) { return each->role.posId == first; });
    found.resize(std::min(found.size(), size_t(std::max(1, skill.targets))));
    return found;
}

void Arena::use(Contender& user, int id, u8 place, ActionPack& action) {
    auto& skill = skills[id];
    auto& effect = effects[id];
    action.skillId = id;
    action.forbid = u8(refusal(user, id, place));
    bool isTooSoon = action.forbid == 207 || (user.role.posId == petsPlace && (action.forbid == 204 || action.forbid == 206));
    if (isTooSoon && skill.target == 2 && id != user.skills[0]) return use(user, user.skills[0], place, action);        // rather than nothing
    if (action.forbid) return;
    user.used[ToolCoolKey(id)] = round;
    user.role.curMp -= GetCostMp(id, user.level);
    user.role.curEp -= skill.ep;
    auto struck = targets(user, id, place);
    for (u8 stage = 1; stage <= split(skill.actions, ";").size(); ++stage)
        for (auto* target : struck) strike(user, id, *target, stage, action);
    if (effect.selfHp) {
        action.hpChange = user.role.maxHp * effect.selfHp / 100;
        user.role.curHp = std::clamp(user.role.curHp + action.hpChange, 1, user.role.maxHp);
    }
    if (effect.weather) {
        if (weather.size() > 1 && !weather.contains(effect.weather)) weather.erase(weather.begin());
        weather[effect.weather] = round + effect.rounds - 1;
        action.effectsAfter.push_back({user.role.posId, BuffEffectPack::environment, u8(effect.weather), environment(), 0, 0, 0, {}});
    }
}

void Arena::useItem(Contender& user, int item, u8 place, ActionPack& action) {
    auto stack = std::ranges::find(player.bag.BagItemList, item, &HomeBagInfoItem::ItemID);
    bool isThere = stack != player.bag.BagItemList.end() && items[item].use == 2;
    if (!isThere || !usePropTimes) {
        action.forbid = isThere ? 209 : 42;
        return;
    }
    use(user, items[item].skill, place, action);
    if (action.forbid) return;
    --usePropTimes;
    --(stack->ItemLimitNum ? stack->ItemLimitNum : stack->ItemNum);
    now.usedItems.push_back({user.role.posId, stack->ItemUUID, stack->ItemNum, stack->ItemLimitNum});
    if (!stack->ItemNum && !stack->ItemLimitNum) player.bag.BagItemList.erase(stack);
}

// What it does to each

void Arena::strike(Contender& user, int id, Contender& target, u8 stage, ActionPack& action) {
    ActionTargetPack hit{.posId = target.role.posId, .order = stage};
    bool isBlow = powers[id].power && skills[id].kind < 2;
    if (isBlow && !target.stands()) return;             // an earlier stage was enough
    if (isBlow && !happens(95 + sum(weather, weatherRules, &WeatherRule::hits))) hit.effect = ActionTargetPack::isDuck;
    else if (isBlow) {
        float damage = blow(user, id, target) * float(95 + platform().Any(11)) / 100;
        if (happens(10)) damage *= 1.5f, hit.effect |= ActionTargetPack::isCrits;
        if (target.isGuarded) damage /= 2, hit.effect |= ActionTargetPack::isDefence;
        if (auto* guardian = at(target.guardian); guardian && guardian != &target && guardian->stands()) {
            ActionTargetPack instead{.posId = guardian->role.posId, .order = stage, .effect = ActionTargetPack::isProtecter | ActionTargetPack::nonTarget};
            hurt(*guardian, damage * 0.6f, instead);
            action.targets.push_back(instead);
            damage *= 0.2f, hit.effect |= ActionTargetPack::isProtected;
        }
        hurt(target, damage, hit);
        if (int drained = -hit.hpChange * effects[id].drain / 100) {
            user.role.curHp = std::min(user.role.maxHp, user.role.curHp + drained);
            action.targets.push_back({.posId = user.role.posId, .order = stage, .effect = ActionTargetPack::getHp | ActionTargetPack::nonTarget, .hpChange = drained, .hp = user.role.curHp, .ep = user.role.curEp, .mp = user.role.curMp});
        }
        if (target.states.contains(thorny)) fade(user, thorny, hit.hpChange * stateRules[thorny].throws / 100, 0, action.effectsAfter);
    }
    if (!(hit.effect & ActionTargetPack::isDuck)) help(user, id, target, hit);
    hit.hp = target.role.curHp, hit.mp = target.role.curMp, hit.ep = target.role.curEp;
    action.targets.push_back(std::move(hit));
}

float Arena::blow(const Contender& user, int id, const Contender& target) const {
    int element = skills[id].type, deals = sum(user.states, stateRules, &StateRule::deals), takes = sum(target.states, stateRules, &StateRule::takes);
    if (element == 1) takes += sum(target.states, stateRules, &StateRule::metalTakes);
    for (auto& [id, until] : weather) deals += element == weatherRules[id].helps ? 20 : element == weatherRules[id].hinders ? -20 : 0;
    float whole = (user.attack + user.mana) * float(powers[id].power) / 100;
    return std::max(whole - target.defense, whole / 10) * part(deals) * part(takes);
}

void Arena::hurt(Contender& target, float damage, ActionTargetPack& hit) {
    auto& role = target.role;
    hit.hpChange = -std::max(1, int(damage));
    role.curHp = std::max(0, role.curHp + hit.hpChange);
    hit.hp = role.curHp, hit.mp = role.curMp, hit.ep = role.curEp;
    if (target.stands()) return;
    hit.effect |= ActionTargetPack::isDead;
    hit.buffEffectList.push_back(death(target));
}

BuffEffectPack Arena::death(const Contender& fallen) {  // monsters vanish, others can be revived
    auto& role = fallen.role;
    return {role.posId, 0, u8(fallen.camp() == 2 ? BuffEffectPack::diesAndGoes : BuffEffectPack::dies), 0, 0, role.curMp, role.curEp, {}};
}

// Healing and states
void Arena::help(Contender& user, int id, Contender& target, ActionTargetPack& hit) {
    auto& effect = effects[id];
    auto& role = target.role;
    int healed = (skills[id].kind > 1 ? int(user.mana * float(powers[id].power) / 100) : 0) + role.maxHp * effect.hp / 100;
    if (healed && (target.stands() || effect.revives)) {
        hit.hpChange += std::clamp(role.curHp + healed, 1, role.maxHp) - role.curHp;
        role.curHp = std::clamp(role.curHp + healed, 1, role.maxHp);
    }
    if (!target.stands()) return;
    role.curMp = std::clamp(role.curMp + role.maxMp * effect.mp / 100, 0, role.maxMp);
    role.curEp = std::clamp(role.curEp + effect.ep, 0, 100);
    auto change = [&](int state, bool isGet) {
        hit.buffChangeList.push_back({role.posId, isGet, i16(state)});
        if (!isGet) target.states.erase(state);
    };
    auto isCleared = [&](int state) {
        int type = buffs[state].type;
        bool isBad = (type >= 2 && type <= 4) || type > 8;
        return effect.clears == 1 ? isBad : effect.clears == 2 ? !isBad : effect.clears == 3 && (state == 10 || state == 13);
    };
    for (auto [state, until] : std::map(target.states))
        if (isCleared(state)) change(state, false);
    for (int state : effect.states) {
        if (!state || !happens(powers[id].chance / 10)) continue;
        if (state == firstThunder)                      // gathers
            for (int grown = firstThunder; grown < lastThunder; ++grown)
                if (target.states.contains(grown)) {
                    change(grown, false);
                    state = grown + 1;
                    break;
                }
        if (!target.states.contains(state)) change(state, true);
        target.states[state] = round + effect.rounds - (target.camp() == user.camp() ? 0 : 1);
    }
}

// What states and weather take or give beside all blows
void Arena::fade(Contender& target, int state, int hp, int mp, Few<BuffEffectPack>& effects) {
    auto& role = target.role;
    if (!hp && !mp) return;
    hp = std::clamp(role.curHp + hp, 0, role.maxHp) - role.curHp;
    role.curHp += hp;
    role.curMp = std::clamp(role.curMp + mp, 0, role.maxMp);
    effects.push_back({role.posId, i16(state), BuffEffectPack::changesHp, hp, role.curHp, role.curMp, role.curEp, {}});
    if (!target.stands()) effects.push_back(death(target));
}

void Arena::endRound() {
    for (auto& each : all) {
        auto percent = [&](int of, int value) { return value * of / 100; };
        for (auto [state, until] : std::map(each.states)) {
            auto& rule = stateRules[state];
            if (each.stands()) fade(each, state, percent(rule.hp, each.role.maxHp), percent(rule.mp, each.role.maxMp), now.effectsAfter);
            if (until > round) continue;
            if (each.stands()) now.changesAfter.push_back({each.role.posId, 0, i16(state)});
            each.states.erase(state);
        }
        if (each.stands()) fade(each, 0, percent(sum(weather, weatherRules, &WeatherRule::hp), each.role.maxHp), 0, now.effectsAfter);
    }
    auto& me = at(rolesPlace)->role;
    me.curEp = std::min(100, me.curEp + 15);
    now.effectsAfter.push_back({me.posId, 0, 0, 0, me.curHp, me.curMp, me.curEp, {}});
    if (std::erase_if(weather, [&](auto& each) { return each.second <= round; }))
        now.effectsAfter.push_back({rolesPlace, BuffEffectPack::environment, 0, environment(), 0, 0, 0, {}});
}

i32 Arena::environment() const {
    u32 all = 0;
    for (int byte = 0; auto& [id, until] : weather) {
        all |= u32(until | id << 8) << byte;
        byte += 16;
    }
    return i32(all);
}

// The will to win: of all that can be done now, what hurts the other side or helps the own one most.

Deed Arena::decide(Contender& user) {
    Deed best{1, std::to_string(user.skills[0]), rolesPlace};
    float most = 0;
    for (int id : user.skills)
        for (auto& first : all) {
            if (refusal(user, id, first.role.posId)) continue;
            float all = 0;
            for (auto* target : targets(user, id, first.role.posId)) all += worth(user, id, *target);
            all *= float(80 + platform().Any(41)) / 100;            // it may err
            if (all > most) most = all, best = {1, std::to_string(id), first.role.posId};
        }
    return best;
}

float Arena::worth(const Contender& user, int id, const Contender& target) const {
    auto& effect = effects[id];
    float missing = float(target.role.maxHp - target.role.curHp), left = float(target.role.curHp), worth = 0;
    if (skills[id].kind > 1) worth += std::min(missing, user.mana * float(powers[id].power) / 100 + float(target.role.maxHp * effect.hp / 100));
    else if (powers[id].power) worth += blow(user, id, target) < left ? blow(user, id, target) : left * 1.5f;          // the last blow counts most
    for (int state : effect.states) {
        if (!state || target.states.contains(state)) continue;
        auto& rule = stateRules[state];
        int percent = (std::abs(rule.deals) + std::abs(rule.takes) + std::abs(rule.speed)) / 4 + std::abs(rule.hp) * effect.rounds + (rule.forbids ? 15 : 0);
        worth += float(target.role.maxHp * percent / 100) * float(powers[id].chance) / 1000;
    }
    return worth;
}
