#include "world/parties.hpp"

#include "data/tables.hpp"
#include "practice/fellows.hpp"
#include "practice/practice.hpp"

#include <algorithm>

Party* Parties::of(u32 who) {
    auto party = std::ranges::find_if(all, [who](auto& party) { return party.has(who); });
    return party == all.end() ? nullptr : &*party;
}
Party* Parties::find(const std::string& id) {
    auto party = std::ranges::find(all, id, &Party::id);
    return party == all.end() ? nullptr : &*party;
}
Party& Parties::found(u32 captain) { return all.emplace_back(Party{.id = "T" + std::to_string(++last), .members = {captain}}); }
void Parties::join(Party& party, u32 who) {
    for (auto& each : all) std::erase(each.applicants, who);
    party.members.push_back(who);
}
void Parties::leave(u32 who) {
    auto* party = of(who);
    if (!party) return;
    bool hasLed = party->captain() == who;
    std::erase(party->members, who);
    party->followers.erase(who);
    if (party->isStanding) return;
    auto next = std::ranges::find_if(party->members, [](u32 id) { return !FindFellow(id); });          // a player leads it
    if (next == party->members.end()) return static_cast<void>(all.remove_if([&](auto& each) { return &each == party; }));
    if (!hasLed) return;
    std::rotate(party->members.begin(), next, next + 1);
    party->followers.erase(party->captain());
}

OwnTeam::Reply TeamOf(Role& role) {
    auto& mates = (role.get<Company>() = {}).mates;
    auto* party = Parties::instance().of(role.id);
    if (!party) return {};
    OwnTeam::Reply team{.team = party->id};
    auto* captain = FindRole(party->captain());
    bool isWithThem = party->captain() == role.id || party->followers.contains(role.id);
    for (u32 id : party->members) {
        auto who = WhoIs(id, role);
        if (!who) continue;
        auto *other = FindRole(id), *there = other ? other : captain;           // a fellow is where he leads them
        int map = there ? there->map : MapId::town;
        bool isInDungeon = map == MapId::dungeon;
        u8 presence = who->away == 0 ? 2 : who->away < 60 ? 1 : 0, mapType = map == MapId::aHome ? MapType::aHome : isInDungeon ? 2 : MapType::openWorld;
        team.members.push_back({id, i16(who->level), who->name, u8(presence | (id == party->captain() ? 16 : 0)), u8(who->kind), mapType,
                                isInDungeon ? int(there->visits) : map});
        if (party->followers.contains(id)) team.followers.push_back({id});
        if (isWithThem && !other && presence && (id == party->captain() || party->followers.contains(id))) mates.push_back(id);
    }
    if (party->captain() == role.id)
        for (u32 id : party->applicants)
            if (auto who = WhoIs(id, role)) team.applicants.push_back({id, who->name, i16(who->level), u8(who->away ? 0 : 2), u8(who->kind)});
    return team;
}

void TellMembers(const Party& party, u32 but) {
    for (u32 id : party.members)
        if (auto* role = FindRole(id); role && id != but) role->tell<OwnTeam>(TeamOf(*role));
}

void Lead(Party& party, u32 id) {
    if (FindFellow(party.captain())) party.followers.insert(party.captain());
    auto member = std::ranges::find(party.members, id);
    std::rotate(party.members.begin(), member, member + 1);
    party.followers.erase(id);
    TellMembers(party);
}

void Join(Party& party, Role& role) {
    if (party.members.size() >= Party::most) throw Refusal{{"队伍人数已满", "The team is full"}};
    Parties::instance().join(party, role.id);
    TellMembers(party);
}

bool IsFree(const Fellow& who) { return who.IsOn() && !Parties::instance().of(who.id); }
