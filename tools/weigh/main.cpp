// How the fights of the practice world go, by its own rules: a role with a pet meets each kind of monster sixty times.
#include "battle/arena.hpp"
#include "battle/rules.hpp"
#include "companions/partners.hpp"
#include "companions/stable.hpp"
#include "data/tables.hpp"
#include "game/environment.hpp"
#include "growth/skills.hpp"
#include "items/bag.hpp"
#include "items/gear.hpp"
#include "platform/transcript.hpp"
#include "practice/newcomer.hpp"
#include "world/parties.hpp"

#include <cstdio>
#include <iostream>

namespace {
constexpr const char* help = R"(weigh [bare] [schools] [NAME…] [LEVEL…]

How fights go, by what they are for and whom one meets. A cell says how many of a hundred are won by plain strikes, by the strongest
skill alone and by hand, then the seconds that plain strikes take and the HP that they leave, in percent. The role has what an hour a
day brings by its level; bare, it has only the level. A team has two fellows. With schools there is a line for each of the five.
Names choose what it is for: weigh schools champion leader 10 60 150.
)";
constexpr int tries = 60, longest = 60, salve = 11001;
constexpr u8 rolesPlace = 0x18;

enum Way { plain, oneSkill, byHand, ways };

// What is done is chosen from what a player is told.
struct View {
    StartPack pack;
    const StartRolePack& me;
    std::vector<const RolePack*> foes = {};

    const int level;

    View(const Arena& arena, int level) : pack(arena.start()), me(*std::ranges::find(pack.roleList, rolesPlace, [](auto& each) { return each.role.posId; })), level(level) {
        for (auto& each : pack.roleList)
            if (each.role.posId >> 4 == 2 && each.role.curHp > 0) foes.push_back(&each.role);
        std::ranges::sort(foes, {}, &RolePack::curHp);
    }
    int strongest() const {                             // of the skills that can be used now
        auto harm = [this](int id) { return powers[id].power * std::min(std::max(1, skills[id].targets), int(foes.size())); };
        int best = me.skills[0].id;
        for (size_t i = 0; i < me.skills.size(); ++i) {
            int id = me.skills[i].id;
            bool isBlow = skills[id].kind < 2 && skills[id].target == 2 && me.role.curMp >= GetCostMp(id, level) && me.role.curEp >= skills[id].ep;
            if (isBlow && !me.coolDowns[i].rounds && harm(id) > harm(best)) best = id;
        }
        return best;
    }
};

Intention choose(Way way, const View& view) {
    u8 target = view.foes.at(0)->posId;
    bool isHurt = view.me.role.curHp < view.me.role.maxHp * 2 / 5;
    if (way == byHand && isHurt && view.pack.round % 2) return {2, std::to_string(salve), rolesPlace};
    return {1, std::to_string(way == plain ? view.me.skills[0].id : view.strongest()), target};
}

struct Outcome { int wins = 0, seconds = 0, left = 0, harm = 0; };
Outcome fight(Role& role, const Opponents& opponents, Way way) {
    Outcome sum;
    for (int i = 0; i < tries; ++i) {
        role.get<Bag>().Give(salve, 9);
        Arena arena(role, "weigh" + std::to_string(i), opponents);
        double heard = 1;                               // each deed takes so long to tell
        for (int round = 0; !arena.winner && round < longest; ++round) {
            View now(arena, role.level);
            heard += 2.9 * double(arena.play(choose(way, now), {1, "120000", now.foes.at(0)->posId}).actionList.size());
        }
        View end(arena, role.level);
        sum.wins += arena.winner == 1, sum.seconds += int(heard), sum.harm += arena.harm();
        sum.left += int(i64(100) * std::max(0, end.me.role.curHp) / end.me.role.maxHp);
    }
    return {sum.wins * 100 / tries, sum.seconds / tries, sum.left / tries, sum.harm / tries};
}

// What an hour a day has come to at his level: forged, refined, inlaid, learnt, ridden and hired, as tools/sixty_days has it.
void live(Role& role) {
    constexpr int attackStone = 10004, apart = 20, kinds = 5, forces = 148;         // there is no better gear, and no higher force
    for (auto& piece : role.get<Gear>().worn[ownGear]) {
        piece.id += std::min(kinds, role.level / apart);
        piece.values = equipKinds[piece.id].values();
        piece.refineLv = 2;
        piece.sengoku = {{attackStone, u8(role.level / apart)}};
    }
    auto& learnt = role.get<Skills>();
    for (auto& force : learnt.InnerList) force.id += std::min(forces, role.level - 2);
    for (auto& training : learnt.PracticeList) training.id += role.level / 6;
    if (role.level >= 24) role.get<Hired>() = {{{1, ""}}, {1}};
    GiveMount(role, 1);
    auto& mount = role.get<Stable>().HorseList.back();
    mount.level = u16(role.level / 3), mount.isRide = true;
}

struct Row { std::string name; int fight; Run<i32> monsters; int strength = 100; bool isTeam = false; };
std::vector<Row> rows() {
    std::vector<Row> all;
    for (int id = 1; id <= 12; ++id) all.push_back({"errand", anErrand, {id}});
    for (auto& row : std::vector<Row>{{"errand", anErrand, {1, 2}}, {"errand", anErrand, {4, 7}}, {"errand", anErrand, {7, 7, 7}},
             {"adventure", anAdventure, {7, 7}}, {"adventure", anAdventure, {9, 1}}, {"adventure", anAdventure, {4, 12}, 90}, {"adventure", anAdventure, {9, 8}},
             {"adventure", anAdventure, {8, 9, 10}}, {"adventure, team", anAdventure, {8, 9, 10}, 100, true}, {"adventure, team", anAdventure, {6, 7, 7}, 100, true},
             {"leader", aLeader, {14}, 90}, {"leader", aLeader, {8, 3}}, {"black dragon", aHunt, {20}}, {"black dragon, team", aHunt, {20}, 100, true},
             {"duel", anErrand, {900'014}}, {"duel", anErrand, {900'004}}, {"champion", anAdventure, {18}}, {"champions", anAdventure, {18, 18}}, {"mirror 1", anErrand, {10, 11}, 65}, {"mirror 50", anErrand, {10, 11}, 310}, {"drill master 3", anErrand, {10, 9, 8}, 210}, {"drill master 10", anErrand, {10, 9, 8}, 245},
             {"world boss", aBeast, {15}}, {"world boss", aBeast, {16}}, {"world boss, team", aBeast, {17}, 100, true}, {"world boss, team", aBeast, {13}, 100, true}})
        all.push_back(row);
    return all;
}

void cell(const Row& row, int school, int level, bool isBare) {
    auto& role = NextGuest();
    auto longAgo = std::chrono::floor<std::chrono::seconds>(platform().now() - std::chrono::days(200));       // levels open with the days
    Become(role, "level " + std::to_string(level) + ", kind " + std::to_string(2 * school - 1) + ", fellowship.since " + std::to_string(longAgo.time_since_epoch().count()));
    if (row.isTeam) role.get<Company>().mates = {900'011, 900'012};
    if (!isBare) live(role);
    Opponents opponents{0, row.monsters, row.strength, row.fight};
    Outcome all[ways];
    for (int way = 0; way < ways; ++way) all[way] = fight(role, opponents, Way(way));
    std::printf("%5d%4d%4d%5d%4d", all[plain].wins, all[oneSkill].wins, all[byHand].wins, all[plain].seconds, all[plain].left);
    if (opponents.fight == aBeast) std::printf(" harm %d %d", all[plain].harm, all[byHand].harm);
    std::fflush(stdout);
}
}

int main(int count, char** words) {
    std::vector<int> levels;
    std::vector<std::string> names;
    for (std::string word : std::span(words + 1, size_t(count - 1))) std::isdigit(word[0]) ? levels.push_back(std::stoi(word)) : names.push_back(word);
    bool isBare = std::erase(names, "bare"), isBySchool = std::erase(names, "schools");
    auto isKnown = [all = rows()](auto& name) { return std::ranges::count(all, name, &Row::name); };
    if (!std::ranges::all_of(names, isKnown)) return std::cerr << help, 2;
    if (levels.empty()) levels = {10, 20, 40, 60, 85};
    std::ostream nowhere(nullptr);
    Transcript silent(nowhere);
    GameEnvironment game({.home = std::filesystem::temp_directory_path() / "driftmoor-weigh", .language = GamePrefs::System::english});
    gameData().open();
    std::printf("%-46s", "");
    for (int level : levels) std::printf("        level %-9d", level);
    for (auto& row : rows()) {
        if (!names.empty() && !std::ranges::count(names, row.name)) continue;
        auto name = row.name;
        for (const char* between = ": "; int id : row.monsters) name += between + monsters[id].name.en, between = ", ";
        for (int school = 1; school <= (isBySchool ? 5 : 1); ++school) {
            std::printf("\n%-46.46s", school == 1 ? name.c_str() : ("    " + GetSchoolNameBySchoolId(school).en).c_str());
            for (int level : levels) cell(row, school, level, isBare);
        }
    }
    std::printf("\n");
}
