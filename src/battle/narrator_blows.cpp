// How a blow travels, where it lands, and what it does there.
#include "battle/narrator.hpp"
#include "core/audio.hpp"
#include "core/prefs.hpp"
#include "core/speech.hpp"

#include <cmath>

namespace {
using Pack = ActionPack;
using Hit = ActionTargetPack;

// In the order in which it is told
const Text dodged{"闪避了攻击", " avoided the attack"}, defended{"防御了攻击，", " defended against the attack,"},
    blocked{"格挡了攻击，", " blocked the attack,"}, wasProtected{"被保护，", " was protected,"}, crit{"被暴击，", " was hit by a critical attack,"},
    bears{"承担了<color=red>{0}</color>伤害", " took <color=red>{0}</color> damage"},
    suffers{"受到<color=red>{0}</color>伤害", " suffered <color=red>{0}</color> damage"},
    recovers{"恢复<color=#00ff00>{0}</color>血气", " recovered <color=#00ff00>{0}</color> HP"},
    absorbs{"吸收了攻击，恢复<color=#00ff00>{0}</color>血气", " absorbed the attack and recovered <color=#00ff00>{0}</color> HP"},
    drains{"吸取<color=#00ff00>{0}</color>血气", " drained <color=#00ff00>{0}</color> HP"};

constexpr float speed = 20;                             // units a second, of feet and of what flies
Place between(Place from, Place to, float part) { return {std::lerp(from.x, to.x, part), std::lerp(from.z, to.z, part)}; }
}

Place Narrator::inFrontOf(const Hit& target, int place) {
    auto* role = fight.at(target.posId);
    if (place != 2 || !role) return {};                 // the centre
    return {role->at.x, role->at.z + (isOurs(target.posId) ? 1.0f : -1.0f)};
}

Routine Narrator::run(int posId, Place to, bool isHeard) {
    auto* role = fight.at(posId);
    if (!role) co_return;
    Place from = role->at;
    double time = distance(from, to) / speed, next = 0;
    for (auto* step : {"Sound/Pace/grass1", "Sound/Pace/grass2", "Sound/Pace/grass3"}) {
        if (!isHeard) break;
        Place there = between(from, to, float(std::min(1.0, next / std::max(time, 0.01))));
        next += PlayAudio(step, {.at = there, .delay = next}).length() / 2;
    }
    co_await wait(time);
    if ((role = fight.at(posId))) role->at = to;
}

Routine Narrator::protect(int posId, int saved) {
    struct Counted {
        int& count;
        explicit Counted(int& count) : count(++count) {}
        ~Counted() { --count; }
    } counted(protecting);
    Place at = fight.at(saved)->at;
    co_await run(posId, {at.x, at.z + 0.5f}, false);
    co_await until([this] { return hasLanded; });
    co_await run(posId, FieldPos(posId), false);
}

// A blade that flies is heard on its way, and the story waits for the first that arrives; everything else strikes where it stands.
Routine Narrator::ShowSkillEffect(const Pack& action, const std::vector<Hit>& targets, int order) {
    auto& skill = skills[action.skillId];
    std::string name = stage(skill.sounds, order), sound = "Sound/Skill/" + name;
    std::vector<Place> struck;
    for (auto& target : targets)
        if (auto* role = fight.at(target.posId); role && !(target.effect & Hit::nonTarget)) struck.push_back(role->at);
    if (name.empty() || struck.empty()) co_return;
    float each = amongst(struck.size());
    if (skill.reach == 0) {
        auto* user = fight.at(action.posId);
        double first = 1e9;
        for (Place to : struck) {
            double time = user ? distance(user->at, to) / speed : 0;
            if (time < 0.01) continue;                  // none flies at oneself
            besides.start(fly(PlayAudio(sound, {.at = user->at, .level = each}), user->at, to));
            PlayAudio(sound + "_hit", {.at = to, .delay = time, .level = each});
            first = std::min(first, time);
        }
        if (first < 1e9) co_await wait(first);
        co_return;
    }
    if (skill.reach > 1 && !prefs().IsMultiTargetSound) {
        Place middle = FieldPos(isOurs(targets[0].posId) ? 8 : 14);
        struck = {{middle.x, middle.z + (isOurs(targets[0].posId) ? 2.0f : 1.0f)}};
    }
    if (!prefs().IsMultiTargetSound) struck.resize(1);
    for (Place at : struck) PlayAudio(sound, {.at = at, .level = amongst(struck.size())});
}

Routine Narrator::fly(Playing sound, Place from, Place to) {
    double began = gameTime(), time = distance(from, to) / speed;
    for (double now = 0; now < time; now = gameTime() - began) {
        sound.move(between(from, to, float(now / time)));
        co_await wait(0.02);
    }
}

// What it does

Routine Narrator::result(const Pack& action, const Hit& target) {
    int posId = target.posId;
    if (!fight.at(posId)) co_return;
    if (target.effect & Hit::isDuck) {
        sound("Sound/Battle/miss", posId);
        if (named != posId) name(posId, {"，闪避", ", dodged"});
        tell(posId, dodged);
    } else {
        if (target.effect & Hit::isCrits) {
            co_await untilHeard(1);                     // it takes its time: those struck before it are told first
            sound("Sound/Battle/DownAndJump", posId);
            if (!(target.effect & Hit::isDead)) co_await wait(1);
        }
        if (target.hpChange < 0) hurt(target);
        if (target.hpChange > 0) co_await heal(action, target);
        SetMp(posId, target.mp, target.ep);
    }
    UpdateBuffChangeList(target.buffChangeList, action.posId);
    co_await UpdateBuffEffectList(target.buffEffectList);
    UpdateSayList(target.sayList, SayPack::atBlow);
}

void Narrator::hurt(const Hit& target) {
    static const struct {
        u16 mark;
        Text words;
        const char* sound;
    } guards[] = {
        {Hit::isDefence, defended, "Sound/Battle/defence"},
        {Hit::isBlock, blocked, "Sound/Battle/block"},
        {Hit::isProtected, wasProtected, "Sound/Battle/protect"},
    };
    int posId = target.posId;
    auto* role = fight.at(posId);
    if (!role) return;                                  // gone meanwhile
    Text line;
    for (auto& guard : guards)
        if (target.effect & guard.mark) {
            line += guard.words;
            sound(guard.sound, posId);
        }
    int which = target.effect & Hit::hitType1 ? 2 : target.effect & Hit::hitType2 ? 3 : 1;
    auto& body = role->body();
    std::string cry = role->isRole() ? (body.gender ? "Bbeat" : "Gbeat") : body.hit;
    if (cry != "0" && !cry.empty()) this->cry("Beat", cry + std::to_string(which), posId);
    if (target.effect & Hit::isCrits) line += crit;
    ShowDamage(posId, target.hpChange);
    tell(posId, line + (target.effect & Hit::isProtector ? bears : suffers)(-i64(target.hpChange)));
    if (!(target.effect & Hit::isDead)) role->curHp = target.hp;        // death is told by itself
}

Routine Narrator::heal(const Pack& action, const Hit& target) {
    int posId = target.posId;
    if (target.effect & Hit::getHp) {
        sound("Sound/Buff/6", posId);
        tell(action.posId, drains(target.hpChange));
        queue(Text{"吸血{0}", "drains {0}"}(target.hpChange));
    }
    auto* role = fight.at(posId);
    if (!role) co_return;
    if (role->curHp < 1) co_return co_await revive(posId, target.hp);
    role->curHp = target.hp;
    ShowDamage(posId, target.hpChange);
    if (target.effect & Hit::getHp) co_return;          // that stands in the log
    tell(posId, (target.effect & Hit::isCrits ? crit : Text()) + (skills[action.skillId].heals() ? recovers : absorbs)(target.hpChange));
}
