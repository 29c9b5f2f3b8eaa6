// What the server tells of children.
#include "home/kids.hpp"

#include "game/feature.hpp"
#include "growth/skills.hpp"
#include "items/bag.hpp"
#include "player.hpp"

#include <algorithm>

HomeKid* KnownKid(const std::string& uuid) {
    auto& known = home<Kids>().known;
    auto kid = known.find(uuid);
    return kid == known.end() ? nullptr : kid->second.get();
}

namespace {
void told(const KidOrder::Reply& now) {
    if (!now.kid.id || now.kid.uuid.empty()) return;
    auto& known = home<Kids>().known[now.kid.uuid];
    if (!known) known = std::make_shared<HomeKid>();
    *known = now.kid;
    for (auto& skill : now.skills) known->skillList.push_back(skill.id);
    int arts = int(std::ranges::count_if(now.skills, [](auto& skill) { return skill.id == survival || skill.id == revival; }));
    known->knowsSecond = int(now.skills.size()) >= 2 + arts;             // it has learnt its faction's second skill
    for (auto& piece : now.equipment) Wears(now.kid.uuid, piece);

    auto& fighting = home<Pets>().fightingKid;
    if (known->isBattle) fighting = known;
    else if (fighting && fighting->uuid == known->uuid) fighting = nullptr;
}
}

void kids(Feature& f) {
    f.on<KidOrder>(told);
    f.on<SetSpeedDown>([](auto& now) {
        if (auto* kid = KnownKid(now.uuid)) kid->speedDown = now.isSlower;
    });
    f.on<ChangeGender>([](auto&) { AskForBag(); });
    f.on<ParentsParted>([](auto&) {
        home<Pets>().fightingKid = nullptr;
        home().ShareHome = 0;
        auto* shown = screens().find("Kid");
        auto kid = home<Kids>().known.find(shown ? shown->argument : "");
        if (kid != home<Kids>().known.end() && kid->second->belongName != home().RoleName) shown->leave();
    });
    f.atEntry([] { net().ask<KidOrder>({KidOrder::checkFollowing, 0, ""}, Wait::untilThere); });
}
