// The heads of the five schools teach their own, and take in whoever comes from another one.
#include "common/messages.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "world/folk.hpp"
#include "world/talks.hpp"

namespace {
void teach(Role& role, int school) {
    if (GetSchool(role.kind) == school) role.tell<MeetNpc>({.npc = i16(headsOfSchools[school - 1]), .words = "#Skill"});
    else role.tell<ChangeSchool>({ChangeSchool::price, -1, u8(school)});
}
}

void masters(Feature& f) {
    for (int school = 1; school <= 5; ++school)
        f.offer(headsOfSchools[school - 1], {"求教", "Ask to be taught"}, [school](Role& role) { teach(role, school); });
}
