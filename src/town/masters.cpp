// The heads of the five schools teach their own, and take in whoever comes from another one.
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "world/talks.hpp"

namespace {
constexpr int heads[] = {104, 204, 304, 404, 502}, price = 100;        // price: in immortal stones

void teach(Role& role, int school) {
    if (GetSchool(role.kind) == school) role.tell<MeetNpc>({.npc = i16(heads[school - 1]), .words = "#Skill"});
    else role.tell<ChangeSchool>({price, -1, u8(school)});
}
}

void masters(Feature& f) {
    for (int school = 1; school <= 5; ++school)
        f.offer(heads[school - 1], {"求教", "Ask to be taught"}, [school](Role& role) { teach(role, school); });
}
