// What is done in the practice world's battles, and why monsters do it.
#include "battle/arena.hpp"
#include "battle/fight.hpp"
#include "battle/rules.hpp"
#include "companions/pets.hpp"
#include "home/children.hpp"
#include "items/bag.hpp"
#include "practice/role.hpp"

#include <algorithm>

namespace {
using Hit = ActionTargetPack;
using No = ActionPack;
using Do = CommandRound;
using enum FightRole::State;

float part(int percent) { return float(100 + percent) / 100; }
bool isPlain(int skill) { return IsPlainAttack(skill) || (skill < SchoolAttack(6) && skill / 100 % 20 == 0); }         // a school's, of whatever level
bool isBad(int state) {
    int type = buffs[state].type;
    return (type >= 2 && type <= 4) || type > 8;
}
bool isCleared(int state, int clears) {
    return clears == 1 ? isBad(state) : clears == 2 ? !isBad(state) : clears == 3 && (state == silenced || state == sealed);
}

using Element = i16 Attributes::*;
constexpr Element strengths[] = {&Attributes::JinStrengthen, &Attributes::MuStrengthen, &Attributes::ShuiStrengthen, &Attributes::HuoStrengthen, &Attributes::TuStrengthen};
constexpr Element resistances[] = {&Attributes::JinResistance, &Attributes::MuResistance, &Attributes::ShuiResistance, &Attributes::HuoResistance, &Attributes::TuResistance};
int of(const Attributes& can, const Element (&all)[5], int element) { return element >= 1 && element <= 5 ? can.*all[element - 1] : 0; }
}

float BlowOf(const Attributes& user, const Attributes& target, int power, int element, bool arePlayers) {
    constexpr float base = 1.3f;
    auto more = [](int value, int forAll) { return 1 + float(value) / float(forAll); };        // a value of forAll doubles it, or halves it
    float whole = base * float(user.Dexterity * power) / 100 * more(user.Attack, 1000) / more(target.Defense, 1000);
    whole *= more(of(user, strengths, element), 500) / more(of(target, resistances, element), 500);
    return arePlayers ? whole * more(user.QiPo, 1000) / more(target.QiPo, 1000) : whole;
}

void Arena::act(Contender& user, const Intention& deed) {
    u8 place = user.role.posId;
    int what = std::atoi(deed.what.c_str());
    ActionPack action{.posId = place, .skillId = what};
    if (deed.cmd == Do::useSkill) use(user, what, deed.target, action);
    else if (deed.cmd == Do::useItem) useItem(user, what, deed.target, action);
    else if (deed.cmd == Do::callPet) {
        auto* pet = player.get<Pets>().FindPet(deed.what);
        bool isThere = pet && pet->canFight() && !std::ranges::count(called, deed.what);
        action.forbid = isThere ? No::petCalled : No::noSuchPet;
        if (isThere) action.roleList.push_back(addPet(*pet));
    } else if (auto* child = place == rolesPlace && deed.cmd == Do::defend ? waitingChild() : nullptr) {
        action.forbid = ActionPack::petCalled;
        action.roleList.push_back(addPet(*child, child->faction));
    } else if (deed.cmd == Do::flee) action.forbid = happens(70) ? ActionPack::escaped : ActionPack::notEscaped;
    else return;                                        // who guards is heard when a blow falls

    auto& role = at(place)->role;
    action.hp = role.curHp, action.mp = role.curMp, action.ep = role.curEp;
    bool isGone = action.forbid == ActionPack::escaped;
    now.actionList.push_back(std::move(action));
    if (isGone && place == rolesPlace) winner = 2;
    else if (isGone) std::erase_if(all, [=](auto& each) { return each.role.posId == place; });
}

const HomeKid* Arena::waitingChild() {
    auto* child = player.get<Children>().Following();
    bool isAlone = !at(petsPlace) || !at(petsPlace)->stands();
    if (!child || !isAlone || std::ranges::count(called, child->body.uuid)) return nullptr;
    child->body.level = u16(player.level);
    return &child->body;
}

void Arena::use(Contender& user, int id, u8 place, ActionPack& action) {
    auto& skill = skills[id];
    auto& effect = effects[id];
    if (auto* target = at(place); skill.target == Skill::otherSide && target && !target->stands() && target->camp() != user.camp())
        place = targets(user, id, place).at(0)->role.posId;         // it has fallen in this round: the next one is struck
    action.skillId = id;
    action.forbid = refusal(user, id, place);
    bool isSealed = action.forbid >= No::isMetalSealed && action.forbid <= No::isSilenced;
    bool isShort = action.forbid == No::lacksMp || action.forbid == No::lacksRage;
    bool isAble = skill.group == Skill::ofItems || (std::ranges::count(user.skills, id) && !isSealed && !isShort && action.forbid != No::isNotReady);
    if (int plain = user.skills[0]; !isAble && id != plain) {            // better than nothing; one hears why, but not round after round
        auto& role = user.role;
        if ((isSealed || isShort) && std::exchange(user.refused[id], round + 1) != round)
            now.actionList.push_back({.posId = role.posId, .skillId = id, .forbid = action.forbid, .hp = role.curHp, .ep = role.curEp, .mp = role.curMp});
        return use(user, plain, targets(user, plain, place).at(0)->role.posId, action);
    }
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
    if (!effect.weather) return;
    if (weather.size() > 1 && !weather.contains(effect.weather)) weather.erase(weather.begin());
    weather[effect.weather] = round + effect.rounds - 1;
    action.effectsAfter.push_back({user.role.posId, BuffEffectPack::environment, u8(effect.weather), environment(), 0, 0, 0, {}});
}

void Arena::useItem(Contender& user, int item, u8 place, ActionPack& action) {
    auto& bag = player.get<Bag>().BagItemList;
    auto stack = std::ranges::find(bag, item, &HomeBagInfoItem::ItemID);
    bool isThere = stack != bag.end() && items[item].use == 2;
    if (isThere && usePropTimes) use(user, items[item].skill, place, action);
    else action.forbid = isThere ? No::noItemsLeft : No::noSuchItem;
    if (action.forbid) return;
    --usePropTimes;
    --(stack->ItemLimitNum ? stack->ItemLimitNum : stack->ItemNum);
    now.usedItems.push_back({user.role.posId, stack->ItemUUID, stack->ItemNum, stack->ItemLimitNum});
    if (!stack->ItemNum && !stack->ItemLimitNum) bag.erase(stack);
}

ActionPack::Forbid Arena::refusal(Contender& user, int id, u8 place) {
    auto& skill = skills[id];
    auto* target = at(place);
    bool isItem = skill.group == Skill::ofItems;
    int mp = GetCostMp(id, user.level);
    for (auto& [state, until] : user.states) {
        auto code = No::Forbid(buffRules[state].forbids);
        bool isOfElement = code == No::isMetalSealed + skill.type - 1;
        bool forbids = code == No::isResting || (code == No::isSilenced && mp) || (code == No::isSealed && !isPlain(id)) || isOfElement;
        if (code == No::isDazed || (forbids && !isItem)) return code;
    }
    auto used = user.used.find(ToolCoolKey(id));
    if (used != user.used.end() && used->second + skills[ToolCoolKey(id)].rest >= round) return No::isNotReady;
    if (user.role.curMp < mp) return No::lacksMp;
    if (user.role.curEp < skill.ep) return No::lacksRage;
    if (!skill.target) return No::done;
    if (!target || (skill.target == Skill::otherSide) == (target->camp() == user.camp())) return No::wrongTarget;
    if (skill.target == Skill::others && target == &user) return No::wrongTarget;
    if (IsForSpouse(id) && !std::ranges::count(target->skills, id)) return No::wrongTarget;
    if (skill.target == Skill::otherSide && target->states.contains(hidden)) return No::targetIsHidden;
    if (effects[id].revives && target->states.contains(haunted)) return No::isHaunted;
    if (effects[id].revives && target->stands()) return isItem ? No::itemNeedsFallen : No::standsAlready;
    if (!effects[id].revives && !target->stands()) return isItem ? No::hasFallen : No::wrongTarget;
    return No::done;
}

// Whom it is meant for, and others of that side.
std::vector<Arena::Contender*> Arena::targets(const Contender& user, int id, u8 first) {
    auto& skill = skills[id];
    int camp = skill.target == Skill::otherSide ? 3 - user.camp() : user.camp();
    if (!skill.target && skill.targets < 2) first = user.role.posId;
    std::vector<Contender*> found;
    for (auto& each : all)
        if (each.camp() == camp && (each.stands() || effects[id].revives)) found.push_back(&each);
    std::ranges::stable_partition(found, [=](auto* each) { return each->role.posId == first; });
    found.resize(std::min(found.size(), size_t(std::max(1, skill.targets))));
    return found;
}

// What it does to each

void Arena::strike(Contender& user, int id, Contender& target, u8 stage, ActionPack& action) {
    Hit hit{.posId = target.role.posId, .order = stage};
    bool isBlow = powers[id].power && !skills[id].heals();
    if (isBlow && !target.stands()) return;             // an earlier stage was enough
    if (isBlow && !happens(95 + sum(weather, weatherRules, &WeatherRule::hits) + (user.can.Hit - target.can.Dodge) / 10)) hit.effect = Hit::isDuck;
    else if (isBlow) {
        float damage = blow(user, id, target) * float(95 + chance.Any(11)) / 100;
        if (happens(10 + (user.can.Crit - target.can.Toughness) / 10)) damage *= 1.5f, hit.effect |= Hit::isCrits;
        guard(target, damage, hit, action);
        hurt(target, damage, hit);
        if (int drained = -hit.hpChange * effects[id].drain / 100) {
            auto& role = user.role;
            role.curHp = std::min(role.maxHp, role.curHp + drained);
            action.targets.push_back({role.posId, stage, Hit::getHp | Hit::nonTarget, drained, role.curHp, role.curEp, role.curMp});
        }
        if (target.states.contains(thorny)) fade(user, thorny, hit.hpChange * buffRules[thorny].throws / 100, 0, action.effectsAfter);
    }
    if (!(hit.effect & Hit::isDuck)) heal(user, id, target, hit);
    if (!(hit.effect & Hit::isDuck) && target.stands()) changeStates(user, id, target, hit);
    hit.hp = target.role.curHp, hit.mp = target.role.curMp, hit.ep = target.role.curEp;
    action.targets.push_back(std::move(hit));
}

float Arena::blow(const Contender& user, int id, const Contender& target) const {
    int element = skills[id].type;
    int deals = sum(user.states, buffRules, &BuffRule::deals), takes = sum(target.states, buffRules, &BuffRule::takes);
    if (element == 1) takes += sum(target.states, buffRules, &BuffRule::metalTakes);
    for (auto& [id, until] : weather) deals += element == weatherRules[id].helps ? 20 : element == weatherRules[id].hinders ? -20 : 0;
    bool arePlayers = user.role.RoleId && target.role.RoleId;
    return BlowOf(user.can, target.can, powers[id].power, element, arePlayers) * part(deals) * part(takes);
}

void Arena::guard(Contender& target, float& damage, Hit& hit, ActionPack& action) {
    if (target.isGuarded) damage /= 2, hit.effect |= Hit::isDefence;
    auto* guardian = at(target.guardian);
    if (!guardian || guardian == &target || !guardian->stands()) return;
    Hit instead{.posId = guardian->role.posId, .order = hit.order, .effect = Hit::isProtector | Hit::nonTarget};
    hurt(*guardian, damage * 0.6f, instead);
    action.targets.push_back(std::move(instead));
    damage *= 0.2f, hit.effect |= Hit::isProtected;
}

void Arena::hurt(Contender& target, float damage, Hit& hit) {
    auto& role = target.role;
    hit.hpChange = -std::max(1, int(damage));
    role.curHp = std::max(0, role.curHp + hit.hpChange);
    hit.hp = role.curHp, hit.mp = role.curMp, hit.ep = role.curEp;
    if (target.stands()) return;
    hit.effect |= Hit::isDead;
    hit.buffEffectList.push_back(death(target));
    if (!target.risesAgain || !happens(50)) return;
    role.curHp = role.maxHp * 30 / 100;
    hit.buffEffectList.push_back({role.posId, 0, BuffEffectPack::revives, role.curHp, role.curHp, role.curMp, role.curEp, {}});
}

BuffEffectPack Arena::death(const Contender& dead) {
    auto& role = dead.role;
    if (role.posId == petsPlace) fallen.push_back(called.back());
    auto how = dead.camp() == 2 ? BuffEffectPack::diesAndGoes : BuffEffectPack::dies;         // one's own can be revived
    return {role.posId, 0, how, 0, 0, role.curMp, role.curEp, {}};
}

void Arena::heal(Contender& user, int id, Contender& target, Hit& hit) {
    auto& effect = effects[id];
    auto& role = target.role;
    if (!target.stands() && !effect.revives) return;
    int healed = role.maxHp * effect.hp / 100 + (skills[id].heals() ? user.can.Dexterity * powers[id].power / 100 : 0);
    if (healed > 0) healed = int(i64(healed) * (1000 + user.can.Heals + target.can.Healed) / 1000);
    int hp = healed ? std::clamp(role.curHp + healed, 1, role.maxHp) : role.curHp;
    hit.hpChange += hp - role.curHp;
    role.curHp = hp;
    role.curMp = std::clamp(role.curMp + role.maxMp * effect.mp / 100, 0, role.maxMp);
    role.curEp = std::clamp(role.curEp + effect.ep, 0, 100);
}

void Arena::changeStates(const Contender& user, int id, Contender& target, Hit& hit) {
    auto& effect = effects[id];
    int seals = (user.can.FengQiang - target.can.FengKang) / 10;
    auto leave = [&](int state) {
        hit.buffChangeList.push_back({target.role.posId, 0, i16(state)});
        target.states.erase(state);
    };
    for (auto [state, until] : std::map(target.states))
        if (isCleared(state, effect.clears)) leave(state);
    for (int state : effect.states) {
        if (!state || !happens(powers[id].chance / 10 + (isBad(state) ? seals : 0))) continue;
        auto thunder = target.states.lower_bound(firstThunder);
        if (state == firstThunder && thunder != target.states.end() && thunder->first < lastThunder) {         // it gathers
            state = thunder->first + 1;
            leave(state - 1);
        }
        if (!target.states.contains(state)) hit.buffChangeList.push_back({target.role.posId, 1, i16(state)});
        target.states[state] = round + effect.rounds - 1;
    }
}

// What states and weather give or take beside all blows
void Arena::fade(Contender& target, int state, int hp, int mp, Few<BuffEffectPack>& effects) {
    auto& role = target.role;
    if (!hp && !mp) return;
    hp = std::clamp(role.curHp + hp, 0, role.maxHp) - role.curHp;
    role.curHp += hp;
    role.curMp = std::clamp(role.curMp + mp, 0, role.maxMp);
    effects.push_back({role.posId, i16(state), BuffEffectPack::changesHp, hp, role.curHp, role.curMp, role.curEp, {}});
    if (!target.stands()) effects.push_back(death(target));
}

// The will to win: of all that can be done now, what hurts the other side or helps the own one most.

Intention Arena::decide(Contender& user) {
    Intention best{user.camp() == 2 ? Do::useSkill : Do::nothing, std::to_string(user.skills[0]), rolesPlace};       // who has nothing to do waits
    float most = 0;
    for (int id : user.skills)
        for (auto& first : all) {
            u8 place = first.role.posId;
            if (refusal(user, id, place)) continue;
            float whole = 0;
            for (auto* target : targets(user, id, place)) whole += worth(user, id, *target);
            whole *= float(80 + chance.Any(41)) / 100;              // it may err
            if (whole > most) most = whole, best = {Do::useSkill, std::to_string(id), place};
        }
    return best;
}

float Arena::worth(const Contender& user, int id, const Contender& target) const {
    auto& effect = effects[id];
    auto& role = target.role;
    float left = float(role.curHp), whole = 0;
    if (skills[id].heals())
        whole = std::min(float(role.maxHp) - left, float(user.can.Dexterity * powers[id].power / 100) + float(role.maxHp * effect.hp / 100));
    else if (powers[id].power) whole = blow(user, id, target) < left ? blow(user, id, target) : left * 1.5f;      // the last blow counts most
    for (int state : effect.states) {
        if (!state || target.states.contains(state)) continue;
        auto& rule = buffRules[state];
        int percent = (std::abs(rule.deals) + std::abs(rule.takes) + std::abs(rule.speed)) / 4 + std::abs(rule.hp) * effect.rounds;
        whole += float(role.maxHp * (percent + (rule.forbids ? 15 : 0)) / 100) * float(powers[id].chance) / 1000;
    }
    return whole;
}
