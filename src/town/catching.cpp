// Animals of the wilds that are in trouble. Whoever drives off what torments one has a friend; three a day.
#include "battle/practice_battle.hpp"
#include "companions/pets.hpp"
#include "core/chance.hpp"
#include "game/feature.hpp"
#include "practice/limits.hpp"
#include "world/folk.hpp"

namespace {
struct Trouble {
    int npc;                                            // who knows of it
    Text words;
    std::vector<int> kinds;                             // one of them is there
    Opponents tormentors;
};
const Trouble troubles[] = {
    {snowHunter, {"去救一只白鹤", "Save a crane"}, {4}, {0, {5}}},
    {herbGirl, {"去救林子里的小兽", "Save a young animal"}, {2, 6}, {0, {2, 3}}},
    {miner, {"去救一只火狐", "Save a fox"}, {1}, {0, {3}}},
    {ferryman, {"去救一只老龟", "Save a turtle"}, {3}, {0, {4}}},
};
constexpr int aDay = 3;

void save(Role& role, const Trouble& trouble) {
    NeedRoomForPet(role);
    if (role.get<Limits>().today("animals") >= aDay) throw Refusal{{"今天林子里很安静", "All is quiet out there today"}};
    BeginPracticeBattle(role, trouble.tormentors, [&trouble](Role& winner) {
        ++winner.get<Limits>().today("animals");
        GivePet(winner, trouble.kinds[size_t(Any(int(trouble.kinds.size())))]);
    });
}
}

void catching(Feature& f) {
    for (auto& trouble : troubles) f.offer(trouble.npc, trouble.words, [&trouble](Role& role) { save(role, trouble); });
}
