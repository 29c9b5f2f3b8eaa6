// The way into the practice world's dungeons: who lets one in, and who comes along. Fellows do at once, others are asked.
#include "battle/training.hpp"
#include "common/messages.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "practice/fellows.hpp"
#include "quests/dungeon.hpp"
#include "town/caves.hpp"
#include "town/story.hpp"
#include "world/folk.hpp"
#include "world/parties.hpp"

#include <algorithm>

namespace {
constexpr i16 secondsToAnswer = 30;

std::string uuid(int dungeon) { return "practice" + std::to_string(dungeon); }

int comrades(const Role& role) {
    auto* party = Parties::instance().of(role.id);
    return party ? int(party->members.size()) : 1;
}

const Cave& openTo(const Role& role, int dungeon) {
    if (!caves.has(dungeon)) throw Refusal{{"门还关着", "The gate is still shut"}};
    auto& cave = caves[dungeon];
    if (role.level < cave.level) throw Refusal{Text{"{0}级才能进去", "You can go in from level {0} on"}(cave.level)};
    if (comrades(role) < cave.team) throw Refusal{Text{"这里要{0}个人一起去。打开队伍，就能找人同行", "It takes {0} to go in. Under Team you find company"}(cave.team)};
    return cave;
}

ChooseDungeon::Reply choose(const ChooseDungeon::Request& asked, Role& role) {
    auto& cave = openTo(role, asked.dungeon);
    ChooseDungeon::Reply call{uuid(asked.dungeon), i16(asked.dungeon), secondsToAnswer, 0};
    auto* party = Parties::instance().of(role.id);
    if (party && cave.team > 1) {
        if (party->captain() != role.id) throw Refusal{{"要进去，得由队长带路", "Only the captain can lead the team in"}};
        for (u32 id : party->members)
            if (auto* other = FindRole(id); other && other != &role) other->tell<ChooseDungeon>(call);
        return call;
    }
    role.get<Delve>() = {asked.dungeon, 0};
    call.mode = 1;
    return call;
}

AgreeToDungeon::Reply agree(const AgreeToDungeon::Request& asked, Role& role) {
    auto* party = Parties::instance().of(role.id);
    if (asked.answer != AgreeToDungeon::agrees) {
        for (u32 id : party ? party->members : std::vector<u32>())
            if (auto* other = FindRole(id); other && other != &role) other->tell<AgreeToDungeon>({Text{"{0}不去", "{0} doesn't come"}(role.name).str()});
        return {};
    }
    openTo(role, asked.dungeon);
    role.get<Delve>() = {asked.dungeon, 0};
    if (party && party->followers.erase(role.id)) role.tell<OwnTeam>(TeamOf(role));           // inside, everybody walks for himself
    role.tell<DungeonStarts>({});
    return {};
}

// A captain who has a dungeon in mind calls whoever has joined him.
Routine call() {
    constexpr double gathers = 30, speaks = 6;
    struct Start { std::string team; double at; bool isSaid; };
    std::map<u32, Start> starts;
    for (;; co_await wait(2))
        for (auto& visit : practice().visits) {
            auto* role = visit.role;
            auto* party = role ? Parties::instance().of(role->id) : nullptr;
            if (!party || !party->target || !FindFellow(party->captain())) continue;
            auto cave = std::ranges::find(caves.all(), party->target, &Cave::target);         // what the team was found for
            if (cave == caves.all().end()) continue;
            if (role->map > MapId::lastOfTheWorld || role->get<Training>().arena) continue;
            auto& [team, at, isSaid] = starts[role->id];
            bool triesAgain = std::isinf(at) && party->followers.contains(role->id) && !PassedToday(*role, cave->dungeon);
            if (std::exchange(team, party->id) != party->id || triesAgain) at = gameTime() + gathers, isSaid = false;
            if (gameTime() < at) continue;
            if (!std::exchange(isSaid, true)) {
                role->tell<Notice>({Text{"{0}说：人齐了，走吧。", "{0} says: That's all of us. Let's go."}(FindFellow(party->captain())->name).str()});
                at = gameTime() + speaks;
                continue;
            }
            at = std::numeric_limits<double>::infinity();
            role->tell<ChooseDungeon>({uuid(cave->dungeon), i16(cave->dungeon), secondsToAnswer, 0});
        }
}
}

void EnterDungeonOf(Role& role, int dungeon) {          // as the story wants it, with or without others
    role.get<Delve>() = {dungeon, 0};
    role.tell<ChooseDungeon>({uuid(dungeon), i16(dungeon), secondsToAnswer, 1});
}

void dungeonCalls(Feature& f) {
    f.practice<ChooseDungeon>(choose);
    f.practice<AgreeToDungeon>(agree);
    struct { int npc, level, dungeon; Text words; } const ways[] = {
        {terraceGuard, 10, 1, {"上凝光台", "Go up to the terrace"}}, {lostScholar, 40, 4, {"进八门仙阵", "Enter the Eight Gates"}},
    };
    for (auto& way : ways) f.offer(way.npc, way.words, [dungeon = way.dungeon](Role& role) { role.tell<ChooseDungeon>(choose({dungeon}, role)); }, way.level);
    practice().run(call());
}
