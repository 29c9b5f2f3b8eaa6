// The world boss: its rules, who has done most against it, and in the practice world where it sleeps and wakes.
#include "honour/world_boss.hpp"

#include "battle/practice_battle.hpp"
#include "battle/training.hpp"
#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/hours.hpp"
#include "common/messages.hpp"
#include "common/strength.hpp"
#include "core/date.hpp"
#include "core/settings.hpp"
#include "game/feature.hpp"
#include "growth/titles.hpp"
#include "player.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"
#include "practice/role.hpp"
#include "practice/sayings.hpp"
#include "social/messages.hpp"
#include "world/answers.hpp"
#include "world/talks.hpp"

#include <algorithm>

namespace {
struct BossRanking {
    static constexpr int id = 3110;
    struct Row { std::string name; double contribution; };         // the player's own name begins with "$"
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { Rows<Row> rows; double own; };
};

struct Fighter { std::string name; double contribution; int place; };
constexpr int unplaced = 51;                            // behind the fifty best, where the player's own row stands in any case
struct BossFight {
    std::vector<Fighter> fighters = {};
    double own = 0;
    int place = 0;                                      // 0: not on the list
};

void know(const BossRanking::Reply& told) {
    auto& fight = home<BossFight>();
    fight = {.own = told.own};
    for (auto& [name, contribution] : told.rows) fight.fighters.push_back({name, contribution, 0});
    std::ranges::stable_sort(fight.fighters, std::greater(), &Fighter::contribution);
    for (int place = 0; auto& fighter : fight.fighters) {
        fighter.place = ++place;
        if (!fighter.name.starts_with("$")) continue;
        fighter.name.erase(0, 1);
        if (!fight.place && place != unplaced) fight.place = place;
    }
}

void ranking(ScreenElement& elements) {
    elements.List({"贡献排行榜", "Contribution Leaderboard"}, []() -> auto& { return home<BossFight>().fighters; }, &Fighter::place,
        [](auto& one) { return Text{"排名第{0}、队伍成员{1}、贡献{2}", "{0}, {1}, {2} contribution"}(one.place, one.name, one.contribution); }, [](auto&) {});
    elements.Plain([] {
        int place = home<BossFight>().place;
        return Text{"当前排名：{0}", "Your place: {0}"}(place ? Text(std::to_string(place)) : Text{"未上榜", "Unranked"});
    });
    elements.Plain([] { return Text{"我的贡献：{0}", "Your contribution: {0}"}(home<BossFight>().own); });
}
RoutineFor<std::unique_ptr<ElementsLayer>> rankingScreen() {
    co_await net().ask<BossRanking>();
    co_return std::make_unique<ElementsLayer>(ranking);
}

void rules(ScreenElement& elements) {
    static const Text lines[] = {
        {"世界首领{0}醒着。", "The world boss is awake {0}."},
        {"它今天睡在哪张地图，日程里写着。40级起可以挑战，每天3次。", "The schedule tells on which map it sleeps today. From level 40 on you can challenge it, three times a day."},
        {"打不赢也算数：伤它越多，贡献越高。它太大了，毒和火伤它不深。",
            "You needn't win: the more you hurt it, the higher your contribution. It is so big that poison and fire hurt it less than others."},
        {"贡献按天排名。第一名得到称号“屠龙勇士”，戴一周。", "Contributions are ranked each day. The first one wears the title Dragon Slayer for a week."},
    };
    for (auto& line : lines) elements.Plain(line(HoursOf(Hours::worldBoss)));
    elements.Button({"贡献排行榜", "Contribution Leaderboard"}, [] { open("WorldBossRank"); });
}

// The practice world

struct Beast { int npc; Text name; Opponents opponents; };
const Beast beasts[] = {
    {702, {"罚恶", "Punisher"}, {0, {15}, 100, aBeast}},
    {802, {"音律", "Melody"}, {0, {16}, 100, aBeast}},
    {902, {"青眼", "Greeneye"}, {0, {17}, 100, aBeast}},
    {1002, {"白龙", "White Dragon"}, {0, {13}, 100, aBeast}},
};
constexpr int storyteller = 2101, lowestLevel = 40, slayer = 4;           // the latter a title
constexpr struct { int harm, pays; } parts[] = {{50, 30111}, {20, 30412}, {1, 30411}};          // harm: in percent, from which on
int& hurt(Role& role) { return role.get<Limits>().today("world boss"); }

BossRanking::Reply fighters(Role& role) {
    BossRanking::Reply told{{}, double(hurt(role))};
    if (hurt(role)) told.rows.push_back({"$" + role.name, double(hurt(role))});
    for (auto& fellow : fellows())
        if (int level = fellow.LevelBeside(role); level >= lowestLevel)
            told.rows.push_back({fellow.name.str(), double(level * (150 + int((fellow.id * 31 + u32(ServerDay()) * 17) % 400)))});
    return told;
}
void challenge(Role& role, const Beast& beast);
void tellHarm(Role& role, const Beast& beast, int harm) {           // and whoever likes tries again
    NpcTalk said{.npc = i16(beast.npc), .state = 2};
    said.words = (harm < 100 ? Text{"{0}少了百分之{1}的血气，趴下来喘气。", "{0} has lost {1} percent of its HP, and lies down to catch its breath."}
                             : Text{"{0}翻了个身，睡着了。", "{0} rolls over and is asleep."})(beast.name, harm).str();
    if (int left = MostToday(Hours::worldBoss) - TimesToday(role, Hours::worldBoss); left > 0 && IsBossAwake())
        said.options = {CanAnswer(role, beast.npc, Text{"再来一次，今天还剩{0}次", "Once more, {0} left today"}(left), [&beast](Role& role) { challenge(role, beast); })};
    role.tell<MeetNpc>(said);
}
void fought(Role& role, const Beast& beast) {           // paid by what it has lost, whoever has won
    Forget(role, Event::defeat);                        // nobody needs comfort for that
    int harm = role.get<Training>().harm;
    tellHarm(role, beast, harm);
    hurt(role) += StrengthOf(role).Power * harm / 10;
    if (auto part = std::ranges::find_if(parts, [harm](auto& part) { return harm >= part.harm; }); part != std::end(parts)) GiveReward(role, part->pays);
    auto all = fighters(role).rows;
    if (std::ranges::max(all, {}, &BossRanking::Row::contribution).name.starts_with("$")) GiveTitle(role, slayer, 7);
}
void challenge(Role& role, const Beast& beast) {
    if (beast.npc != beasts[BossOfToday() - 1].npc || !IsBossAwake())
        throw Refusal{Text{"{0}睡得很沉。日程里写着今天醒的是哪一个", "{0} is fast asleep. The day's list says which one wakes today"}(beast.name)};
    if (TimesToday(role, Hours::worldBoss) >= MostToday(Hours::worldBoss)) throw Refusal{{"今天的三次已经用完了", "You have had your three tries for today"}};
    Did(role, Hours::worldBoss, 4);
    auto end = [&beast](Role& role) { fought(role, beast); };
    BeginPracticeBattle(role, beast.opponents, end, end);
}

// For its hour it stands on its map. Who is there when it wakes hears of it.
Routine live() {
    auto hasJustWoken = [] { return IsOpen(Hours::worldBoss) && (settings().on("always_open") || !IsOpen(Hours::worldBoss, -1)); };
    std::map<int, int> known;                           // by visit: whose beast has come, 0 none
    for (;; co_await wait(3)) {
        int awake = IsBossAwake() ? beasts[BossOfToday() - 1].npc : 0;
        for (auto& visit : practice().visits) {
            if (!visit.role) continue;
            auto [it, isNew] = known.try_emplace(visit.number, awake);
            if (std::exchange(it->second, awake) == awake && !isNew) continue;
            ChangeNpc::Reply change;                    // one may have fallen asleep while the line was lost
            for (auto& beast : beasts) change.npcs.push_back({i16(beast.npc), beast.npc == awake});
            visit.tell<ChangeNpc>(change);
            if (!awake || isNew || !hasJustWoken() || visit.role->level < lowestLevel) continue;
            visit.tell<BroadcastSound>({});
            visit.tell<Notice>({Text{"世界首领·{0}醒了。", "{0}, the world boss, is awake."}(beasts[BossOfToday() - 1].name).str()});
        }
    }
}
}

bool IsBossAwake() { return IsOpen(Hours::worldBoss); }
bool IsWorldBoss(int npc) { return std::ranges::count(beasts, npc, &Beast::npc); }
int BossOfToday() { return ServerDay() % int(std::size(beasts)) + 1; }

void worldBoss(Feature& f) {
    f.screen("WorldBossExplain", rules);
    f.screen("WorldBossRank", rankingScreen);
    f.on<BossRanking>(know);
    practice().run(live());
    f.practice<BossRanking>([](auto&, Role& role) { return fighters(role); });
    f.offer(storyteller, {"打听世界首领", "Ask about the world boss"}, "WorldBossExplain", lowestLevel);
    for (auto& beast : beasts) f.offer(beast.npc, {"挑战世界首领", "Challenge the world boss"}, [&beast](Role& role) { challenge(role, beast); }, 1, Hours::worldBoss);       // they look for nobody
}
