#include "battle/packs.hpp"

namespace {
template <class T> constexpr bool isFew = false;
template <class T> constexpr bool isFew<Rows<T, u8>> = true;

bool isAboutNobody(const auto&) { return false; }
bool isAboutNobody(const BuffEffectPack& effect) { return effect.buffId == BuffEffectPack::environment; }

// Puts records onto their places, and those within them. What names no place is dropped, unless it tells of no fighter.
template <class T> void seat(Few<T>& rows, u8 myCamp) {
    std::erase_if(rows, [&](T& row) {
        auto posId = GetPosId(row.posId, myCamp);
        row.posId = u8(posId.value_or(0));
        return !posId && !isAboutNobody(row);
    });
    auto within = [&]<class Member>(Member& member) {
        if constexpr (isFew<Member>) seat(member, myCamp);
    };
    for (auto& row : rows) std::apply([&](auto&... each) { (within(each), ...); }, members(row));
}

void knowOthers(Few<RolePack>& roles, u32 RoleId) {
    for (auto& role : roles)
        if (role.type == RolePack::ownRole && u32(role.RoleId) != RoleId) role.type = RolePack::otherRole;
}
}

std::optional<int> GetPosId(u8 campPos, u8 myCamp) {
    int camp = campPos >> 4, slot = campPos & 15;
    if (camp < 1 || camp > 2 || slot > 11) return {};
    return camp == myCamp ? slot : slot + 12;
}
u8 GetCampPos(int posId, u8 myCamp) { return u8(posId % 12 | (isOurs(posId) ? myCamp : 3 - myCamp) << 4); }

BattlePack seen(StartPack start, u32 RoleId, u32 WatchBattleRoleId) {
    BattlePack battle{std::move(start)};
    auto& roles = battle.start.roleList;
    std::erase_if(roles, [](auto& each) { return !GetPosId(each.role.posId, 1); });
    for (auto& [role, skills, coolDowns, buffs, items, pets] : roles) {
        if (role.type == RolePack::summoned) role.type = RolePack::stranger;
        if (role.type != RolePack::ownRole) continue;
        bool isMine = u32(role.RoleId) == RoleId, isWatched = battle.start.battleUuid.empty() && u32(role.RoleId) == WatchBattleRoleId;
        if (!isMine) role.type = RolePack::otherRole;
        if (isMine || isWatched) battle.myCamp = role.posId >> 4;
    }
    for (auto& [role, skills, coolDowns, buffs, items, pets] : roles) {
        role.posId = u8(*GetPosId(role.posId, battle.myCamp));
        if (role.type == RolePack::ownRole) battle.myPos = role.posId;
    }
    return battle;
}

RoundPack seen(RoundPack round, const BattlePack& battle, u32 RoleId) {
    if (round.winner) round.winner = round.winner == battle.myCamp ? 1 : 2;
    std::apply([&](auto&, auto&, auto&... lists) { (seat(lists, battle.myCamp), ...); }, members(round));
    knowOthers(round.rolesBefore, RoleId);
    knowOthers(round.rolesAfter, RoleId);
    for (auto& action : round.actionList) knowOthers(action.roleList, RoleId);
    return round;
}
