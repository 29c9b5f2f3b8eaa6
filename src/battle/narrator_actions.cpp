// What fighters do to each other, told by the narrator.
#include "battle/narrator.hpp"
#include "core/music.hpp"
#include "core/speech.hpp"

namespace {
using Pack = ActionPack;
using Hit = ActionTargetPack;

// What stands behind a fighter's place and name
const Text usesItem{"使用道具<color=yellow>{0}</color>", " used the item <color=yellow>{0}</color>"},
    usesSkill{"使用技能<color=yellow>{0}</color>", " used the skill <color=yellow>{0}</color>"},
    attacks{"攻击", " attacked"}, strikesBack{"反击", " counterattacked"}, pursues{"开始追击", " began the pursuit"},
    protects{"保护了{0}", " protects {0}"}, callsPet{"召唤宠物", " has summoned the pet"},
    flees{"<color=yellow>撤退成功</color>", " has <color=yellow>got away</color>"},
    failsToFlee{"<color=red>撤退失败</color>", " <color=red>couldn't</color> get away"};

// Why the server refused a command of one's own
const std::pair<int, Text> refusals[] = {
    {Pack::targetIsHidden, {"不能对隐身目标使用此技能", "This skill can't reach whoever is hidden."}},
    {Pack::isDazed, {"休息或眩晕状态无法使用技能", "No skills while Resting or Dazed."}},
    {Pack::isMetalSealed, {"金系封印状态无法使用金系技能", "The metal seal keeps metal skills from working."}},
    {Pack::isWoodSealed, {"木系封印状态无法使用木系技能", "The wood seal keeps wood skills from working."}},
    {Pack::isWaterSealed, {"水系封印状态无法使用水系技能", "The water seal keeps water skills from working."}},
    {Pack::isFireSealed, {"火系封印状态无法使用火系技能", "The fire seal keeps fire skills from working."}},
    {Pack::isEarthSealed, {"土系封印状态无法使用土系技能", "The earth seal keeps earth skills from working."}},
    {Pack::isSealed, {"封印状态无法使用技能", "No skills while Sealed."}},
    {Pack::isSilenced, {"沉默状态无法使用技能", "No skills while Silenced."}},
    {Pack::isResting, {"休息或眩晕状态无法使用技能", "No skills while Resting or Dazed."}},
    {Pack::noSuchItem, {"无法使用道具", "The item can't be used."}},
    {200, {"没有技能目标", "No target for the skill."}},
    {201, {"当前血气不满足技能使用要求", "Your HP isn't right for this skill."}},
    {202, {"当前血气过低，无法使用技能", "Not enough HP for this skill."}},
    {203, {"当前血气过低，无法使用技能", "Not enough HP for this skill."}},
    {Pack::lacksMp, {"当前真气过低，无法使用技能", "Not enough MP for this skill."}},
    {205, {"当前斗气过低，无法使用技能", "Not enough rage for this skill."}},
    {Pack::lacksRage, {"当前斗气过低，无法使用技能", "Not enough rage for this skill."}},
    {Pack::isNotReady, {"技能还未准备好", "This skill isn't ready yet."}},
    {208, {"只能对配偶使用", "This skill only works with your spouse."}},
    {Pack::noItemsLeft, {"本场战斗使用道具次数已达上限", "You have used as many items as a battle allows"}},
    {220, {"没有技能目标", "No target for the skill."}},
    {Pack::standsAlready, {"目标没有阵亡，不能复活目标", "They haven't fallen, so they can't be revived."}},
    {Pack::hasFallen, {"目标已经阵亡，不能对其使用道具", "They have fallen. This item can't help them."}},
    {Pack::itemNeedsFallen, {"目标没有阵亡，不能对其使用道具", "They haven't fallen. This item is for those who have."}},
    {Pack::wrongTarget, {"无法对目标使用技能或道具", "That can't be used on them."}},
    {228, {"数据错误—228", "Data error - 228"}},
    {Pack::noSuchPet, {"没有宠物或子女", "No pets or children."}},
    {Pack::isHaunted, {"目标处于追魂状态，不能被复活", "They are Haunted and can't be revived."}},
};

bool isItem(int skill) { return skills[skill].group == Skill::ofItems; }
bool isPaused(int skill) { return skill >= 11201 && skill <= 11299; }               // a tune, for which the music is silent
bool restsForAll(int skill) {                           // of its side, once one of them has used such a skill: each school has a hundred
    constexpr int firsts[] = {1'130'000, 1'330'000, 1'530'000, 1'730'000, 1'930'000};
    return std::ranges::any_of(firsts, [=](int first) { return skill >= first && skill < first + 100; });
}

// Repeats of one skill are one action with more targets.
std::vector<Pack> folded(const Few<Pack>& actions) {
    auto repeats = [](const Pack& a, const Pack& b) {
        bool isAlone = IsPlainAttack(a.skillId) || (a.skillId >= SchoolAttack(1) && a.skillId <= SchoolAttack(5) && a.skillId % 2000 == 1);
        return a.posId == b.posId && a.skillId == b.skillId && !isAlone;
    };
    auto add = [](auto& to, const auto& more) { to.insert(to.end(), more.begin(), more.end()); };
    std::vector<Pack> all;
    for (auto& action : actions) {
        if (all.empty() || !repeats(all.back(), action)) {
            all.push_back(action);
            continue;
        }
        auto& first = all.back();
        add(first.effectsBefore, action.effectsBefore);
        add(first.effectsAfter, action.effectsAfter);
        add(first.roleList, action.roleList);
        add(first.sayList, action.sayList);
        u8 stages = 0;
        for (auto& target : first.targets) stages = std::max(stages, target.order);
        for (auto target : action.targets) {
            if (skills[action.skillId].targets <= 1) target.order = u8(target.order + stages);
            first.targets.push_back(target);
        }
    }
    return all;
}

// Then it is named before the blow; of several, each with its figure.
bool isOne(const std::vector<Hit>& targets) { return targets.size() == 1 && !(targets[0].effect & Hit::getHp); }

// The targets of each stage, in order.
std::vector<std::vector<Hit>> stagesOf(const Pack& action) {
    std::map<int, std::vector<Hit>> stages;
    for (auto& target : action.targets) stages[std::max<int>(1, target.order)].push_back(target);
    std::vector<std::vector<Hit>> all;
    for (auto& [order, targets] : stages) all.push_back(std::move(targets));
    return all;
}
}

Routine Narrator::UpdateActionList(const Few<Pack>& actions) {
    for (auto& action : folded(actions)) {
        co_await untilHeard(1);                         // nobody listens to two fighters at once
        if (!fight.at(action.posId)) continue;
        if (action.forbid == Pack::done) remember(action);
        if (action.forbid == Pack::done || action.forbid == Pack::refusedSilentlyToo) fight.at(action.posId)->ShowSchool(action.skillId);
        UpdateSayList(action.sayList, SayPack::atAction);
        co_await UpdateBuffEffectList(action.effectsBefore);
        if (!fight.at(action.posId)) continue;
        switch (action.forbid) {
            case Pack::done:
            case Pack::counterattack: co_await act(action); break;
            case Pack::escaped:
            case Pack::notEscaped: co_await flee(action); break;
            case Pack::petCalled: co_await callPet(action); break;
            default: refuse(action);
        }
        if (fight.isLeft) co_return;
    }
}

// When it can be used again
void Narrator::remember(const Pack& action) {
    int type = fight.at(action.posId)->type, skill = action.skillId, round = fight.curRound;
    bool isMine = type == RolePack::ownRole, isPets = type == RolePack::ownPet || type == RolePack::ownKid;
    if (isItem(skill) && (isMine || isPets)) {
        fight.usePropTimes = std::max(0, fight.usePropTimes - 1);
        (isMine ? fight.myRoleToolSkillUse : fight.petToolSkillUse)[ToolCoolKey(skill)] = round;
    }
    bool isMates = type == RolePack::otherRole && isOurs(action.posId) && restsForAll(skill);
    for (auto& mine : fight.myRoleSkillList) {
        if (!(isMine && mine.id == skill) && !(isMates && restsForAll(mine.id))) continue;
        if (mine.left(round) < 1) mine.lastUseRound = round;
        break;
    }
}

void Narrator::announce(const Pack& action, const std::vector<Hit>& targets) {
    int posId = action.posId, first = targets[0].posId, skill = action.skillId;
    Text whom = isOne(targets) && first != posId ? Text{"", " "} + GetTtsPos(first) : Text();
    name(posId, Text{"攻", " attacks"} + whom);
    if (!whom.empty()) named = first;
    if (IsPlainAttack(skill) || !skills.has(skill)) tell(posId, action.forbid == Pack::counterattack ? strikesBack : attacks);
    else tell(posId, (isItem(skill) ? usesItem : usesSkill)(GetSkillName(skill)));
}

Routine Narrator::act(const Pack& action) {
    int posId = action.posId;
    auto stages = stagesOf(action);
    if (action.skillId >= 100 && !stages.empty()) {
        announce(action, stages[0]);
        if (!isItem(action.skillId) && !IsPlainAttack(action.skillId)) co_await wait(0.3);
    }
    SetMp(posId, action.mp, action.ep);
    if (action.skillId < 100) co_return;
    if (!stages.empty()) co_await useSkill(action, stages);
    if (auto* role = fight.at(posId)) {
        role->curHp = action.hp;
        ShowDamage(posId, action.hpChange);
        if (action.hpChange) co_await wait(1);
    }
    co_await UpdateBuffEffectList(action.effectsAfter);
    co_await UpdateRoleList(action.roleList);
    co_await wait(0.3);
}

Routine Narrator::useSkill(const Pack& action, const std::vector<std::vector<Hit>>& stages) {
    int posId = action.posId;
    auto& skill = skills[action.skillId];
    std::optional<PauseBgMusic> quiet;
    if (isPaused(action.skillId)) quiet.emplace(false);
    int gender = fight.at(posId)->body().gender;
    const std::string& cry = gender == 1 ? skill.manVoice : skill.womanVoice;
    bool cries = !cry.empty() && cry != "0";
    voice("Skill", cry, posId, skill.reverb);
    if (skill.place) co_await run(posId, inFrontOf(stages[0][0], skill.place));
    for (size_t i = 0; i < stages.size(); ++i) co_await PlayStage(action, stages[i], int(i), cries);
    quiet.reset();
    if (auto* role = fight.at(posId); skill.place && role && role->curHp > 0) co_await run(posId, FieldPos(posId));
}

Routine Narrator::PlayStage(const Pack& action, const std::vector<Hit>& targets, int number, bool cries) {
    int posId = action.posId;
    auto& skill = skills[action.skillId];
    if ((targets[0].effect & Hit::isTraceHit) && skill.place == 2) {
        queue({"追击", "pursues"});
        tell(posId, pursues);
        co_await run(posId, inFrontOf(targets[0], 2));
    }
    auto* role = fight.at(posId);
    if (!role) co_return;
    auto& body = role->body();
    std::string motion = stage(skill.actions, number);
    auto [sound, seconds] = motion == "Attack3"   ? std::pair(body.attack3, body.time3)
                            : motion == "Attack2" ? std::pair(body.attack2, body.time2)
                                                  : std::pair(body.attack1, body.time1);
    if (!cries) voice("Atk", sound, posId);

    double pause = std::atof(stage(skill.damageTimes, number).c_str()) / 10;
    hasLanded = false;
    auto saved = std::ranges::find_if(targets, [](auto& target) { return (target.effect & Hit::isProtected) != 0; });
    for (auto& target : targets) {
        if (isOne(targets) && named != target.posId) name(target.posId);
        if ((target.effect & Hit::isProtector) && saved != targets.end() && fight.at(saved->posId)) {
            tell(target.posId, protects(who(saved->posId)));
            besides.start(protect(target.posId, saved->posId));
        }
    }
    co_await wait(seconds);
    co_await ShowSkillEffect(action, targets, number);
    co_await wait(pause);
    co_await untilHeard();
    level = amongst(targets.size());
    for (auto& target : targets) co_await result(action, target);
    level = 1;
    hasLanded = true;
    co_await until([this] { return !protecting; });
}

// What ends otherwise

void Narrator::settle(const Pack& action) {
    auto* role = fight.at(action.posId);
    if (!role) return;
    ShowDamage(action.posId, action.hpChange);
    role->curHp = action.hp;
    SetMp(action.posId, action.mp, action.ep);
}

Routine Narrator::flee(const Pack& action) {
    int posId = action.posId;
    sound("Sound/Battle/run", posId);
    co_await wait(1.5);
    if (action.forbid == Pack::notEscaped) {
        sound("Sound/Battle/run2", posId);
        tell(posId, failsToFlee);
        co_await wait(2);
        co_return settle(action);
    }
    sound("Sound/Battle/run1", posId);
    Place from = FieldPos(posId);
    co_await run(posId, {from.x, from.z + (isOurs(posId) ? -10.0f : 10.0f)}, false);
    tell(posId, flees);
    if (posId == fight.pack.myPos) fight.isLeft = true;
    else DelRole(posId);
}

Routine Narrator::callPet(const Pack& action) {
    sound("Sound/Battle/callpet", action.posId);
    co_await UpdateRoleList(action.roleList);
    tell(action.posId, callsPet);
    if (!action.targets.empty()) UpdateBuffChangeList(action.targets[0].buffChangeList);
    settle(action);
}

void Narrator::refuse(const Pack& action) {
    int code = action.forbid, type = fight.at(action.posId)->type;
    if (code != Pack::refusedSilently && code != Pack::refusedSilentlyToo) sound("Sound/Battle/forbid", action.posId);
    auto why = std::ranges::find(refusals, code, &std::pair<int, Text>::first);
    if (why != std::end(refusals) && (type == RolePack::ownRole || type == RolePack::ownPet)) {
        if (code != 228) Log("<color=yellow>" + why->second.str() + "</color>", true);
        Msg(why->second);
    }
    settle(action);
}
