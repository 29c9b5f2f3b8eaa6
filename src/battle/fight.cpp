#include "battle/fight.hpp"

#include "battle/rules.hpp"
#include "data/tables.hpp"
#include "player.hpp"

#include <algorithm>

int UsableSkill::left(int round) const { return lastUseRound + skills[id].rest - round + 1; }

Fight::Fight(BattlePack begun, Replay isReplay) : pack(std::move(begun)), isReplay(isReplay), curRound(pack.start.round) {
    auto& all = pack.start.roleList;
    auto mine = std::ranges::find(all, RolePack::ownRole, [](auto& each) { return each.role.type; });
    if (mine == all.end()) return;
    myPlace = mine->role.posId;
    if (!isCommanded()) return;
    for (size_t i = 0; i < mine->skills.size(); ++i) {
        int id = mine->skills[i].id;
        if (id >= firstOfCouples && id <= lastOfCouples && !isInTeam()) continue;         // they take two
        UsableSkill skill{id, home().RoleLv, mine->coolDowns[i].rounds + curRound - skills[id].rest - 1};
        (skills[id].group == Skill::special ? myRoleEquipSkillList : myRoleSkillList).push_back(skill);
    }
    std::ranges::sort(myRoleSkillList, {}, &UsableSkill::id);
    std::ranges::sort(myRoleEquipSkillList, {}, &UsableSkill::id);
    usePropTimes = mine->usePropTimes;
    calledPetList = mine->summonedPets;
}

FightRole* Fight::at(int posId) { return posId >= 0 && posId < int(roles.size()) && roles[posId] ? &*roles[posId] : nullptr; }

bool Fight::isInTeam() const {
    return std::ranges::any_of(pack.start.roleList, [](auto& each) { return each.role.type == RolePack::otherRole && isOurs(each.role.posId); });
}
bool Fight::othersPlay() const {
    return std::ranges::any_of(pack.start.roleList, [](auto& each) { return each.role.type == RolePack::otherRole; });
}

Text Fight::describe(int posId, bool isEnemy) {
    auto *role = at(posId), *owner = posId % 12 < 5 ? at(posId + 6) : nullptr;
    if (!role) return {};
    bool isPet = role->type == RolePack::ownPet || role->type == RolePack::ownKid || role->type == RolePack::otherPet;
    Text belongs = isPet && owner ? Text{"，归属{0}", ", belongs to {0}"}(owner->roleName) : Text();
    return Text{"{0}，{1}{2}{3}，{4}{5}", "{0}, {1}{2}{3}, {4}{5}"}(
        GetTtsPos(posId), role->School(), role->roleName, belongs, role->CurHpPercent(isEnemy), role->ReadAllBuff());
}

int ToolCoolKey(int skill) { return skill >= 110362 && skill <= 110371 ? 110361 : skill; }
