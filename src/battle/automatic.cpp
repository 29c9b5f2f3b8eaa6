// The role and its pet act by themselves: as they did last, or as a skill plan says.
#include "battle/battles.hpp"
#include "battle/commands.hpp"
#include "core/chance.hpp"
#include "core/conductor.hpp"
#include "player.hpp"

#include <algorithm>

namespace {
constexpr const char *makeSnowballs = "100301", *throwSnowball = "100302";         // skills
}

void Commands::OnAuto() {
    auto& isOn = home<Battles>().AutoSkill;
    isOn = !isOn;
    conductor().say({.text = (isOn ? Text{"自动模式", "Automatic mode"} : Text{"手动模式", "Manual mode"}).str(), .kind = Saying::told, .matters = [] { return game().isInBattle; }});
    if (isOn && isAsked()) OnDoAuto();
}

void Commands::manual() {                               // who chooses for his role by hand goes on by hand
    if (turn == role && home<Battles>().AutoSkill) OnAuto();
}

void Commands::OnDoAuto() {
    auto *me = fight.myRole(), *myPet = fight.myPet();
    if (IsSnowballFight()) {
        Order order{useSkill, makeSnowballs, fight.pack.myPos.value_or(0)};
        if (me && me->curMp > 0) order = {useSkill, throwSnowball, anyOf(fight.enemyTargetList, orders[role].dest)};
        return send(order, {});
    }
    if (turn != pet) orders[role] = automatic(role, plannedSkill(), fight.myRoleSkillList);           // else it has its command
    int skill = home<Battles>().PetAutoSkillId;
    if (fight.curPet) orders[pet] = automatic(pet, skill > 0 && myPet && myPet->HasBuff(FightRole::leashed) ? 0 : skill, fight.petSkillList);
    SendCmd();
}

int Commands::plannedSkill() {
    auto& battles = home<Battles>();
    int active = battles.RoleAutoListIndex - 1;
    bool isPlanned = active >= 0 && active < int(battles.RoleAutoSkillIdList.size()) && home().CurMapId != MapId::unplanned;
    if (!isPlanned || battles.RoleAutoSkillIdList[active].empty()) return battles.RoleAutoSkillId;
    auto& plan = battles.RoleAutoSkillIdList[active];
    if (PlanSkillNum >= int(plan.size())) PlanSkillNum = 0;
    return plan[PlanSkillNum++];
}

Commands::Order Commands::automatic(Whose whose, int skill, const std::vector<UsableSkill>& known) {
    Order order = orders[whose];
    order.cmd = skill == -1 ? defend : useSkill;
    if (skill == -1) return order;
    if (!std::ranges::count(known, skill, &UsableSkill::id)) skill = plainAttack(whose);
    order.param = std::to_string(skill);
    int target = skills[skill].target;
    if (target == Skill::ownSide || target == Skill::otherSide) order.dest = anyOf(target == Skill::ownSide ? fight.selfTargetList : fight.enemyTargetList, order.dest);
    else order.dest = whose == pet ? fight.petPos() : fight.pack.myPos.value_or(0);
    return order;
}

int Commands::anyOf(const std::vector<int>& places, int otherwise) {
    std::vector<int> standing;
    std::ranges::copy_if(places, std::back_inserter(standing), [this](int posId) { return fight.at(posId)->curHp > 0; });
    return standing.empty() ? otherwise : standing[Any(int(standing.size()))];
}

int Commands::plainAttack(Whose whose) const {
    if (whose == role) return SchoolAttack(GetSchool(home().myRole));
    if (!fight.curPet) return PlainAttack(0);
    auto& kid = home<Pets>().fightingKid;
    return kid && kid->uuid == fight.curPet->uuid ? SchoolAttack(kid->faction) : PlainAttack(fight.curPet->petType);
}

void Commands::SwitchSkillPlan() {
    auto& battles = home<Battles>();
    int& plan = battles.RoleAutoListIndex;
    plan = plan < int(battles.RoleAutoSkillIdList.size()) ? plan + 1 : 0;
    Msg(plan ? Text{"技能方案切换至方案{0}", "Skill plan {0}"}(plan) : Text{"技能方案已关闭", "No skill plan now."});
}
