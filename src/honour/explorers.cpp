// The practice world's half of the ghost realm: who may enter, what waits there, and what comes of it.
#include "honour/explorers.hpp"

#include "battle/practice_battle.hpp"
#include "battle/training.hpp"
#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/ghost_realm.hpp"
#include "common/hours.hpp"
#include "common/messages.hpp"
#include "common/moving.hpp"
#include "common/role_level.hpp"
#include "common/strength.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "growth/titles.hpp"
#include "guild/rivals.hpp"
#include "practice/fellows.hpp"
#include "practice/role.hpp"
#include "quests/dungeon.hpp"
#include "social/duels.hpp"
#include "world/answers.hpp"
#include "world/npcs.hpp"
#include "world/world_map.hpp"

namespace {
using std::chrono::seconds, std::chrono::sys_seconds;

constexpr int lowest = 50;
constexpr int wayBack = 5001, firstChest = 5100, firstGhost = 5200;         // whom one meets there; behind each of the latter the number of its mark
constexpr int snowfield = 7;                            // whose gang holds it finds more
constexpr int places = 18, chestsAtOnce = 6, ghosts = 4;
constexpr seconds ghostsRest{60}, challengersRest{90}, losersRest{150};
enum Event { opened = 1, thingFound, ghostGone, ghostWon, robbed, wasRobbed };           // of the table ExploreEvent

struct Expedition {                                     // a role's, and what it has of all before
    int score = 0, total = 0, title = 0;
    int chestsOpened = 0, taken = 0;                    // taken: points of others
    bool isPaid = false, isInside = false;
    std::set<int> chests = {};                          // where they stand
    std::map<int, sys_seconds> ghostsBack = {};         // when those come back that were fought
    sys_seconds mayChallenge = {};
    std::map<u32, sys_seconds> spared = {};             // whom it has beaten
};
const Share<Role> titled{[](const Role& role, Strength& sum) {
    int rank = std::max(0, role.get<Expedition>().title - firstExplorerTitle + 1);
    sum.percent.HP += rank, sum.percent.Attack += rank;
}};

bool isOpen() { return IsOpen(Hours::ghostRealm); }

GetExplorer::Reply told(const Role& role) {
    auto& his = role.get<Expedition>();
    return {isOpen(), Balance(Currency::medals, role), his.score, his.total, i16(his.title)};
}

// Whom one meets

MapNpc standing(const Role& role, int id, int kind, const std::string& mark) {
    Place at = markOf(role.map, mark).value_or(Place{});
    return {u16(id), u16(kind), i16(at.x), i16(at.z)};
}
MapNpc chest(const Role& role, int place) { return standing(role, firstChest + place, chestKind, "chest" + std::to_string(place)); }
MapNpc ghost(const Role& role, int number) { return standing(role, firstGhost + number, ghostKind, "ghost" + std::to_string(number)); }

// In and out

void checkEntry(Role& role) {
    if (role.level < lowest) throw Refusal{Text{"{0}级后才能进入鬼境", "The ghost realm is open from level {0} on"}(lowest)};
    if (TimesToday(role, Hours::ghostRealm) >= MostToday(Hours::ghostRealm)) throw Refusal{{"你今天已经去过鬼境了", "You have been to the ghost realm today"}};
}
void pay(Role& role) {
    if (!role.get<Expedition>().isPaid) Pay(role, Currency::coins, 1000 * role.level);
    role.get<Expedition>().isPaid = true;
}
void enter(Role& role) {
    auto& his = role.get<Expedition>();
    his = {.total = his.total, .title = his.title, .isInside = true};
    while (his.chests.size() < chestsAtOnce) his.chests.insert(1 + Any(places));
    Did(role, Hours::ghostRealm, 30);
    int map = std::min(GhostRealm::first + (role.level - lowest) / 20, GhostRealm::last);
    MoveTo(role, map, markOf(map, "arrival").value_or(Place{}), Moves::isSent);
    role.tell<Notice>({Text{"宝箱会响，游魂会哭。它们不出自己的院子，你比它们快。", "Chests knock, and ghosts wail. They never leave their yard, and you are faster."}.str()});
}
void sendOut(Role& role) { MoveTo(role, MapId::town, {300, 350}, Moves::isSent); }
void end(Role& role) {                                  // what a visit brings grows with its points, in four steps
    constexpr int firstPay = 30081, steps = 4, pointsOfAll = 600;
    auto& his = role.get<Expedition>();
    his.isInside = false;
    his.total += his.score;
    int medals = std::min(his.score / 10, 100);
    Gain(role, Currency::medals, medals);
    if (GhostRealm::holds(role.map)) sendOut(role);
    role.tell<Notice>({Text{"鬼境探险结束，冒险积分{0}，获得冒险勋章{1}枚。", "Your adventure in the ghost realm is over: {0} point{s}, and {1} adventure medal{s} for them."}(his.score, medals).str()});
    if (his.score) GiveReward(role, firstPay + std::min(his.score * steps / pointsOfAll, steps - 1));
}

using Fetched = std::map<u32, double>;                  // who has signed up, and when the Void Envoy comes for them
void fetch(Role& role, Fetched& fetched) {
    auto [at, isNew] = fetched.try_emplace(role.id, gameTime() + 10);
    if (isNew) role.tell<Notice>({Text{"鬼境的门开了，虚空使者十秒后来接你。", "The ghost realm opens. The Void Envoy fetches you in ten seconds."}.str()});
    bool isFree = role.map <= MapId::lastOfTheWorld && !role.get<Training>().arena;           // not in a battle, a dungeon or a home
    if (isFree && gameTime() >= at->second) enter(role);
}

void watch(Role& role, Fetched& fetched) {
    auto& his = role.get<Expedition>();
    if (his.isInside && isOpen() && GhostRealm::holds(role.map)) {
        std::erase_if(his.ghostsBack, [&](auto& back) {
            if (back.second > RightNow()) return false;
            role.tell<AddProNpc>({{ghost(role, back.first)}});
            return true;
        });
    } else if (his.isInside) end(role);
    else if (GhostRealm::holds(role.map)) sendOut(role);           // it was closed while the game was left there
    else if (his.isPaid && isOpen() && role.map) fetch(role, fetched);
}
Routine watchAll() {
    for (Fetched fetched;; co_await wait(1)) {
        std::erase_if(fetched, [](auto& one) { return !isOpen() || !PlayedRole(one.first); });         // who comes back hears it again
        for (auto& visit : practice().visits)
            if (visit.role) watch(*visit.role, fetched);
    }
}

// Points

void earn(Role& role, int event, int points, std::vector<DungeonPay::Things> things = {}) {
    auto& his = role.get<Expedition>();
    if (!his.isInside) return;                          // it was shut during the battle
    his.score += points;
    PayInDungeon(role, {.things = std::move(things), .found = DungeonPay::Find{event, points, thingFound, {his.score, his.total}}});
}

void openChest(Role& role, int place) {
    constexpr int finds[] = {11001, 11005, 12302, 10101, 12201, 13201};
    auto& his = role.get<Expedition>();
    if (!his.chests.erase(place)) return;
    role.tell<RemoveProNpc>({u16(firstChest + place)});
    int next = place;
    while (next == place || his.chests.contains(next)) next = 1 + Any(places);
    his.chests.insert(next);
    role.tell<AddProNpc>({{chest(role, next)}});
    int count = ++his.chestsOpened, points = count <= 10 ? 25 + Any(11) : count <= 20 ? 10 + Any(6) : 2;
    if (HoldsTerritory(role, snowfield)) points += points / 10;
    std::vector<DungeonPay::Things> things;
    if (count <= 10 && !Any(3)) things = {{finds[Any(int(std::size(finds)))], 1}};
    earn(role, opened | std::min(count, 100) << 8, points, std::move(things));
}

void meetGhost(Role& role, int number) {
    const Opponents shades{0, {19, 9}, 150};
    auto& his = role.get<Expedition>();
    if (number < 1 || number > ghosts || role.get<Training>().arena || !his.ghostsBack.try_emplace(number, RightNow() + ghostsRest).second) return;
    role.tell<RemoveProNpc>({u16(firstGhost + number)});
    BeginPracticeBattle(role, shades, [](Role& role) { earn(role, ghostGone, 4 + Any(5)); }, [](Role& role) { earn(role, ghostWon, 0); });
}

void challenge(const GhostChallenge::Request& asked, Role& role) {
    static constexpr int fifth = 5, least = 100, mostTaken = 1500;
    auto& his = role.get<Expedition>();
    auto* other = FindFellow(u32(asked.player));
    if (!his.isInside || !other) throw Refusal{{"只能在鬼境里挑战其他探险者", "You can only challenge other explorers, in the ghost realm"}};
    auto left = [](sys_seconds until) { return int((until - RightNow()).count()); };
    if (int rest = left(his.mayChallenge); rest > 0) throw Refusal{Text{"{0}秒后才能再挑战", "You can challenge somebody again in {0} second{s}"}(rest)};
    if (int rest = left(his.spared[other->id]); rest > 0)
        throw Refusal{Text{"{0}刚输过一场，{1}秒内不能挑战", "{0} has just lost, and can be challenged in {1} second{s}"}(other->name, rest)};
    int has = 200 + int((other->id * 37 + u32(ServerDay()) * 11) % 500);
    BeginPracticeBattle(role, {0, {asked.player}, 100},
        [id = other->id, has](Role& role) {
            auto& his = role.get<Expedition>();
            his.mayChallenge = RightNow() + challengersRest, his.spared[id] = RightNow() + losersRest;
            int points = std::min(std::max(has / fifth, least), mostTaken - his.taken);
            his.taken += points;
            earn(role, robbed, points);
        },
        [](Role& role) {
            auto& his = role.get<Expedition>();
            his.mayChallenge = RightNow() + challengersRest;
            earn(role, wasRobbed, -std::min(std::max(his.score / fifth, least), his.score));
        });
}

ClaimExplorerTitle::Reply claim(const ClaimExplorerTitle::Request&, Role& role) {
    auto& his = role.get<Expedition>();
    auto& [all, worn] = role.get<Titles>();
    int next = std::max(his.title + 1, firstExplorerTitle);
    if (next > lastExplorerTitle) throw Refusal{{"已领取最高级冒险称号", "You have the highest adventure title"}};
    if (int missing = explorerTitles[next].points - his.total; missing > 0) throw Refusal{Text{"总冒险积分还差{0}", "You lack {0} adventure point{s}"}(missing)};
    int before = std::exchange(his.title, next);
    std::erase_if(all, [=](auto& title) { return title.id == before; });
    if (before && worn == before) worn = next;
    AddTitle(role, next);
    TellRoleInfo(role);
    return {next};
}
}

Run<MapNpc, u8> GhostRealm::People(const Role& role) {
    auto& his = role.get<Expedition>();
    if (!his.isInside || !holds(role.map)) return {};
    Run<MapNpc, u8> all{standing(role, wayBack, wayBack, "exit")};
    for (int place : his.chests) all.push_back(chest(role, place));
    for (int number = 1; number <= ghosts; ++number)
        if (!his.ghostsBack.contains(number)) all.push_back(ghost(role, number));
    return all;
}

std::optional<NpcTalk> MeetInRealm(Role& role, const MeetNpc::Request& met) {
    if (!GhostRealm::holds(role.map)) return {};
    NpcTalk said{.npc = met.npc, .kind = NpcTalk::silence};
    if (!role.get<Expedition>().isInside) return said;
    if (met.state == Meets::comes) meetGhost(role, met.npc - firstGhost);
    if (met.state != Meets::talks) return said;
    if (met.npc != wayBack) return openChest(role, met.npc - firstChest), said;
    Text question{"从这里出去，今天就不能再进来了。你有{0}冒险积分。", "If you leave, you can't come back today. You have {0} adventure point{s}."};
    return NpcTalk{.npc = met.npc, .words = question(role.get<Expedition>().score).str(), .state = 2,
        .options = {CanAnswer(role, wayBack, {"离开鬼境", "Leave the ghost realm"}, [](Role& role) { if (role.get<Expedition>().isInside) end(role); }), {Text{"再走走", "Stay a while"}.str(), u16(-1)}}};
}

void explorers(Feature& f) {
    f.offer(voidEnvoy, {"鬼境探险", "Ghost Realm Adventure"}, "Ghost", lowest, Hours::ghostRealm);
    f.practice<GetExplorer>([](auto&, Role& role) { return told(role); });
    f.practice<SignUpForRealm>([](auto&, Role& role) {
        checkEntry(role);
        if (role.get<Expedition>().isPaid) throw Refusal{{"你已经报过名了", "You have signed up already"}};
        pay(role);
        return SignUpForRealm::Reply{Balance(Currency::coins, role)};
    });
    f.practice<EnterRealm>([](auto&, Role& role) {
        checkEntry(role);
        if (!isOpen()) throw Refusal{Text{"鬼境还没开门，{0}开放", "The ghost realm is shut. It is open {0}"}(HoursOf(Hours::ghostRealm))};
        if (role.map > MapId::lastOfTheWorld) throw Refusal{{"请先回到主城", "Go back to the main city first"}};
        pay(role);
        TellGains(role);                                // the answer doesn't
        enter(role);
        return EnterRealm::Reply{};
    });
    f.practice<GhostChallenge>(challenge);
    f.practice<ClaimExplorerTitle>(claim);
    practice().run(watchAll());
}
