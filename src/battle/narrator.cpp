#include "battle/narrator.hpp"

#include "battle/battles.hpp"
#include "companions/pets.hpp"
#include "core/captions.hpp"
#include "core/chance.hpp"
#include "core/prefs.hpp"
#include "core/speech.hpp"
#include "core/spoken.hpp"
#include "player.hpp"
#include "social/chat.hpp"

namespace {
// What stands behind a fighter's place and name
const Text appeared{"出场了", " has appeared"}, left{"离开了", " has left"}, killed{"阵亡了", " was killed"},
    revived{"复活了，恢复<color=#00ff00>{0}</color>血气", " has been revived, with <color=#00ff00>{0}</color> HP restored"},
    lostHp{"减少<color=red>{0}</color>血气", " lost <color=red>{0}</color> HP"},
    gainedHp{"恢复<color=#00ff00>{0}</color>血气", " recovered <color=#00ff00>{0}</color> HP"},
    gainedMp{"真气增加了", "'s MP increased"},
    gotState{"获得状态{0}{1}</color>", " is {0}{1}</color>"},
    lostState{"失去状态<color=yellow>{0}</color>", " is no longer <color=yellow>{0}</color>"};

// Lines of their own
const Text heading{"<color=#55ffff>第{0}回合：</color>", "<color=#55ffff>Round {0}:</color>"},
    weatherChanged{"战斗环境变化，当前为：<color=yellow>{0}</color>", "The environment is <color=yellow>{0}</color> now"},
    gotSkill{"获得技能<color=yellow>{0}</color>", "Skill gained: <color=yellow>{0}</color>"},
    lostSkill{"失去技能<color=yellow>{0}</color>", "Skill lost: <color=yellow>{0}</color>"};

const char* sideColour(int posId) { return isOurs(posId) ? "<color=#00ff00>" : "<color=red>"; }
const char* stateColour(int buff) {
    static constexpr const char *good = "<color=#00ff00>", *bad = "<color=red>", *neither = "<color=yellow>";
    static constexpr const char* colours[] = {neither, good, bad, bad, bad, good, good, good, neither, bad, bad};
    int type = buffs[buff].type;
    return type >= 0 && type < int(std::size(colours)) ? colours[type] : neither;
}
}

Routine Narrator::begin() {
    if (fight.pack.myPos)                               // a battle can go on the moment its player enters the world
        co_await until([end = gameTime() + 2] { return home<Pets>().areKnown || gameTime() >= end; });
    fight.weather.SetEnvironment(fight.pack.start.environment);
    for (auto& [role, skills, coolDowns, states, items, pets] : fight.pack.start.roleList) {
        co_await UpdateRoleList({role});
        for (auto& state : states) UpdateBuffChangeList({{role.posId, 1, state.id}});
    }
}

Routine Narrator::play(const RoundPack& round) {
    mayWait = fight.isCommanded() && fight.othersPlay() ? 10 : std::numeric_limits<double>::infinity();
    Log(heading(round.round));
    if (fight.isCommanded()) last = conductor().say({.text = Text{"第{0}回合", "Round {0}"}(round.round).str(), .kind = Saying::told, .matters = within(3)});
    co_await untilHeard(1);
    co_await UpdateRoleList(round.rolesBefore);
    UpdateSayList(round.sayList, SayPack::beforehand);
    UpdateBuffChangeList(round.changesBefore);
    co_await UpdateBuffEffectList(round.effectsBefore);
    co_await UpdateActionList(round.actionList);
    if (fight.isLeft) co_return;
    co_await UpdateBuffEffectList(round.effectsAfter);
    co_await UpdateRoleList(round.rolesAfter);
    UpdateSayList(round.sayList, SayPack::afterwards);
    UpdateBuffChangeList(round.changesAfter);
    UpdateSkillChangeList(round.skillChanges);
}

// Words

void Narrator::Log(const Text& line, bool isSeen) {
    fight.log += "\n" + line.str();
    platform().log(WithoutColours(line.str()));
    if (!isSeen) Captions::instance().show(line.str());
}

Text Narrator::who(int posId) const {
    return GetTtsPos(posId) + Text{"", " "} + sideColour(posId) + fight.at(posId)->roleName + "</color>";
}
void Narrator::tell(int posId, const Text& what) {
    if (fight.at(posId)) Log(who(posId) + what);
}

// In short

void Narrator::tick() {
    besides.tick();
    if (gameTime() >= criesUntil) sayAll();
}

void Narrator::sayAll() {
    if (unsaid.empty()) return;
    Text all;                                           // seven struck by one blow are one sentence: each alone would be old before its turn
    for (auto& text : std::exchange(unsaid, {})) all += (all.empty() ? Text() : Text{"，", ", "}) + text;
    say(all);
}

// Who reads something else meanwhile finds it in the log: the battle doesn't stand still.
void Narrator::say(const Text& text) {
    last = conductor().say({.text = text.str(), .kind = Saying::brought, .channel = Channel::chat, .answersNobody = true, .matters = within(3)});
}

void Narrator::queue(const Text& text) {
    if (prefs().IsBattleDamage) unsaid.push_back(text);
}

void Narrator::name(int posId, const Text& more) {
    named = posId;
    queue(GetTtsPos(posId) + more);
}

void Narrator::change(int posId, const Text& figure) {
    if (last && last->state == Word::lost) last.reset(), named = -1;           // nobody has heard whose place that was
    if (last && last->state == Word::waits && unsaid.empty()) named = -1;      // or perhaps never will
    if (named == posId) queue(figure);
    else name(posId, Text{"，", ", "} + figure);
}

void Narrator::ShowDamage(int posId, int num) {
    if (num) change(posId, num < 0 ? Text(std::to_string(-i64(num))) : Text{"加{0}", "plus {0}"}(num));
}

Routine Narrator::untilHeard(double butFor) {
    if (!prefs().IsBattleDamage) co_return;
    double begun = gameTime();
    co_await until([=, this] { return gameTime() >= begun + mayWait || (unsaid.empty() && (!last || gameTime() + butFor >= last->end())); });
    mayWait -= gameTime() - begun;
}

void Narrator::UpdateSayList(const Few<SayPack>& says, u8 when) {
    for (auto& [posId, time, words] : says) {
        auto* role = fight.at(posId);
        if ((time & when) != when || (when == SayPack::beforehand && (time & SayPack::afterwards) == SayPack::afterwards)) continue;
        if (time & SayPack::notice) {
            if (posId != fight.pack.myPos) continue;
            Msg(words);
            Log(words, true);
            AddSystemChat(words);
        } else if (role) {
            Text line = phrases[Phrase::inBattle].text(sideColour(posId), role->roleName, words, GetTtsPos(posId));
            Msg(line, false);
            bool isSaid = role->type == RolePack::otherRole || role->type == RolePack::ownRole;         // after all that happens: nobody holds up a round by talking
            if (isSaid) sayAll(), conductor().say({.text = ForTheVoice(line.str()), .kind = Saying::hint, .channel = Channel::chat, .isSeen = true, .isUrgent = true, .matters = within(10)});
            Log(line, true);
            if (fight.isReplay == Replay::none) KeepChat(ChatChannel::team, {.senderName = role->roleName.str(), .msg = words});
        }
    }
}

// Sounds at a fighter

void Narrator::sound(const std::string& name, int posId) {
    if (auto* role = fight.at(posId)) PlayAudio(name, {.at = role->at, .level = level});
}
double Narrator::voice(const std::string& kind, const std::string& name, int posId, bool reverb) {
    auto* role = fight.at(posId);
    if (!role || name.empty() || name == "0") return 0;
    return PlayAudio("Voice/" + kind + "/" + name, {.voice = true, .at = role->at, .reverb = reverb, .level = level}).length();
}
void Narrator::cry(const std::string& kind, const std::string& name, int posId) {
    criesUntil = std::max(criesUntil, gameTime() + voice(kind, name, posId));
}

// Who stands there, and how

Routine Narrator::UpdateRoleList(const Few<RolePack>& roles) {
    for (auto pack : roles) {
        auto* before = fight.at(pack.posId);
        if (pack.modelId == "0") {
            DelRole(pack.posId);
            continue;
        }
        if (before && before->isStill(FightRole(pack))) {
            before->Update(pack);
            continue;
        }
        bool isPet = pack.type == RolePack::ownPet || pack.type == RolePack::ownKid;
        if (isPet && pack.posId != fight.petPos()) pack.type = RolePack::otherPet;
        if (pack.type == RolePack::summoned) {
            co_await wait(1.8);
            PlayAudio("Sound/Skill/2003_call", {.at = FieldPos(pack.posId)});
        }
        CreateRole(pack);
        if (isPet && pack.posId == fight.petPos()) welcomePet(*fight.at(pack.posId));
    }
}

void Narrator::CreateRole(const RolePack& pack) {
    DelRole(pack.posId);
    fight.roles[pack.posId].emplace(pack);
    (isOurs(pack.posId) ? fight.selfTargetList : fight.enemyTargetList).push_back(pack.posId);
    tell(pack.posId, appeared);
}

void Narrator::DelRole(int posId) {
    if (!fight.at(posId)) return;
    tell(posId, left);
    std::erase(isOurs(posId) ? fight.selfTargetList : fight.enemyTargetList, posId);
    fight.roles[posId].reset();
    if (posId == fight.petPos()) fight.curPet.reset();
}

void Narrator::welcomePet(const FightRole& role) {
    bool isKid = role.type == RolePack::ownKid;
    if (!isKid) fight.calledPetList.push_back(role.uuid);
    auto* known = isKid ? (home<Pets>().fightingKid ? &*home<Pets>().fightingKid : nullptr) : home<Pets>().FindPet(role.uuid);
    if (!known) return;
    fight.curPet = *known;
    fight.petSkillList.clear();
    fight.petToolSkillUse.clear();
    auto skillList = known->skillList;
    std::ranges::copy(GearSkills(home<Gear>().worn[known->uuid]), std::back_inserter(skillList));
    for (int id : skillList)
        if (int group = skills[id].group; group == Skill::ofPets || (isKid && id <= 1'000'000 && group >= 1 && group <= 5))
            fight.petSkillList.push_back({id, isKid ? home().RoleLv : known->level});
    auto& automatic = home<Battles>().PetAutoSkillId;
    if (fight.petSkillList.empty()) automatic = 0;
    else if (!automatic) automatic = fight.petSkillList[0].id;
}

Routine Narrator::die(int posId) {
    auto* role = fight.at(posId);
    if (!role) co_return;
    co_await untilHeard();
    if (!(role = fight.at(posId))) co_return;
    auto& body = role->body();
    cry("Dead", role->isRole() ? (body.gender ? "Bdead" : "Gdead") + std::to_string(1 + Any(2)) : body.dead, posId);
    tell(posId, killed);
    role->curHp = 0;
    co_await wait(1);
}

Routine Narrator::revive(int posId, i32 hp) {
    if (auto* role = fight.at(posId); role && role->curHp > 0) co_await die(posId);
    if (auto* role = fight.at(posId)) {
        ShowDamage(posId, hp);
        tell(posId, revived(hp));
        role->curHp = hp;
    }
}

void Narrator::SetMp(int posId, i32 mp, i32 ep) {
    auto* role = fight.at(posId);
    if (!role) return;
    i32 before = std::exchange(role->curMp, mp);
    role->curEp = ep;
    if (mp <= before) return;
    if (before > 0) change(posId, Text{"加{0}真气", "plus {0} MP"}(mp - before));
    if (std::exchange(role->mpInited, true)) tell(posId, gainedMp);
}

// States

void Narrator::UpdateBuffChangeList(const Few<BuffChangePack>& changes, int source) {
    for (auto& [posId, isGet, id] : changes) {
        auto* role = fight.at(posId);
        Text name = GetBuffName(id, true);
        if (!role || name.empty()) continue;
        if (isGet == 1) {
            role->buffList.push_back(id);
            if (auto& added = buffs[id].sound; !added.empty() && added != "0") sound("Sound/Buff/" + added, posId);
            tell(posId, gotState(stateColour(id), name));
            if (IsThunder(id) && std::exchange(lastPlayThunderRound, fight.curRound) != fight.curRound) PlayAudio("Sound/Battle/thunder");
        } else {
            if (auto lost = std::ranges::find(role->buffList, id); lost != role->buffList.end()) role->buffList.erase(lost);
            if (source >= 0 && source != posId) sound("Sound/Battle/delbuff", posId);
            tell(posId, lostState(name));
        }
    }
}

Routine Narrator::UpdateBuffEffectList(const Few<BuffEffectPack>& effects) {
    for (auto& effect : effects) {
        int posId = effect.posId;
        i64 change = effect.effectValue;
        bool isRevival = effect.effectType == BuffEffectPack::revives || effect.effectType == BuffEffectPack::revivesToo;
        if (effect.buffId == BuffEffectPack::environment) changeWeather(effect);
        if (effect.buffId == BuffEffectPack::environment || !fight.at(posId)) continue;
        if (isRevival) {
            co_await revive(posId, effect.effectValue);
            UpdateBuffChangeList(effect.buffChangeList);
        } else if (effect.effectType == BuffEffectPack::changesHp && change) {
            named = -1;                                 // a state hurts whom nobody has struck
            ShowDamage(posId, effect.effectValue);
            tell(posId, change < 0 ? lostHp(-change) : gainedHp(change));
            if (change > 0 || effect.hp > 0) fight.at(posId)->curHp = effect.hp;       // death is told by itself
        } else if (effect.effectType == BuffEffectPack::dies || effect.effectType == BuffEffectPack::diesAndGoes) {
            co_await die(posId);
            if (effect.effectType == BuffEffectPack::diesAndGoes) DelRole(posId);
        }
        SetMp(posId, effect.mp, effect.ep);
        if (!isRevival) UpdateBuffChangeList(effect.buffChangeList);
    }
}

void Narrator::changeWeather(const BuffEffectPack& effect) {
    if (auto* role = fight.at(effect.posId); role && effect.effectType) {
        voice("Environment", std::to_string(role->body().gender) + "_" + std::to_string(effect.effectType), effect.posId);
        PlayAudio("Sound/Battle/environment");
    }
    fight.weather.SetEnvironment(effect.effectValue);
    Log(weatherChanged(fight.weather.GetEnvironmentName()));
}

void Narrator::UpdateSkillChangeList(const Few<SkillChangePack>& changes) {
    auto& mine = fight.myRoleSkillList;
    for (auto& [posId, isGet, id] : changes) {
        if (posId != fight.pack.myPos) continue;
        auto known = std::ranges::find(mine, id, &UsableSkill::id);
        if (isGet == 1) mine.push_back({id, home().RoleLv});
        else if (known != mine.end()) mine.erase(known);
        Log((isGet == 1 ? gotSkill : lostSkill)(GetSkillName(id)));
    }
}
