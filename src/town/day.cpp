// What the practice world's schedule counts and pays, and who is only there at certain hours.
#include "battle/practice_battle.hpp"
#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/hours.hpp"
#include "common/messages.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "core/settings.hpp"
#include "game/feature.hpp"
#include "growth/souls.hpp"
#include "guild/field.hpp"
#include "honour/duel_season.hpp"
#include "honour/world_boss.hpp"
#include "practice/limits.hpp"
#include "quests/schedule.hpp"
#include "town/day.hpp"
#include "world/answers.hpp"
#include "world/folk.hpp"

#include <algorithm>

namespace {
constexpr int gems[] = {10002, 10003, 10004, 10005, 10007};
constexpr int trainingChest = 13209, firstReward = 30000, firstClaim = 201, withEnergy = 50, victory = 256;

bool isPast(int minute) {                               // of each hour, for a third of it
    auto now = std::chrono::duration_cast<std::chrono::minutes>(ServerNow().time_since_epoch()).count() % 60;
    return settings().on("always_open") || (now >= minute && now < minute + 20);
}

struct Event {
    Hours::Row row;
    int npc;                                            // who knows of it
    Text call;                                          // heard by whoever passes
    Text deed;
    Opponents opponents;
    Text won;
    bool (*isOpen)();
    int leader = -1;                                    // which of the places where one is left
    void (*act)(Role& role) = nullptr;                  // in place of the battle
};
const Event events[] = {
    {Hours::snowLeaders, snowHunter, {"雪地猎户喊你：雪底下有东西翻身，来帮把手！", "“Something turns over under the snow,” calls the Snow Hunter. “Lend me a hand!”"},
        {"迎战雪原首领", "Fight the Snowfield's leader"}, {0, {11, 5}, 100, aLeader}, {"雪地裂开又合上了。", "The snow cracked, and closed again."}, [] { return isPast(0); }, 0},
    {Hours::ridgeLeaders, herbGirl, {"采药姑娘叫你：山上的鸟全飞了，它来了！", "“All the birds are up,” calls the Herb Girl. “It is coming!”"},
        {"迎战山岭首领", "Fight the ridge's leader"}, {0, {8, 3}, 100, aLeader}, {"山上的鸟又叫起来了。", "The birds are singing again."}, [] { return isPast(30); }, 1},
    {Hours::ridgeLeaders, miner, {"矿工敲着石头叫你：底下那股热气上来了！", "The miner knocks on the rock for you: the heat is coming up!"},
        {"迎战烈焰谷首领", "Fight the valley's leader"}, {0, {10, 2, 2}, 100, aLeader}, {"地底下喘得慢了些。", "The heat below breathes more slowly."}, [] { return isPast(30); }, 2},
    {Hours::snowLeaders, ferryman, {"摆渡人拿桨敲水叫你：水底下有东西。", "The Ferryman slaps the water with his oar: something is down there."},
        {"迎战月岛首领", "Fight the island's leader"}, {0, {12, 4}, 100, aLeader}, {"水面平了，只剩桨声。", "The water is flat. Only my oar is left."}, [] { return isPast(0); }, 3},
    {Hours::voidLord, voidEnvoy, {"虚空使者叫住你：门后面有回声了，不是你的。", "“There is an echo behind the gate,” says the Void Envoy as you pass. “It isn't yours.”"},
        {"挑战虚空之主", "Challenge the Void Lord"}, {0, {14}, 90, aLeader}, {"虚空里有了回声，那是你的。", "There is an echo in the Void now. It's yours."}, [] { return IsOpen(Hours::voidLord); }, 4},
    {Hours::factions, drillMaster, {"演武教头喊你：五派都到齐了，就等你上台！", "“All five schools are here,” shouts the Drill Master, “and wait for you!”"},
        {"五门论剑", "Duel of the Factions"}, {0, {18}, 100, anAdventure}, {"这一剑，五个门派都听见了。", "All five schools heard that blow."}, [] { return IsOpen(Hours::factions); }},
    {Hours::righteousDuel, drillMaster, {"演武教头喊你：正气决的台子开了，热着呢！", "“The ring is open for the Righteous Duel,” shouts the Drill Master, “and warm!”"},
        {"上台比试正气决", "Fight in the Righteous Duel"}, {}, {}, IsDuelOpen, -1, MountStage},
    {Hours::pairs, drillMaster, {"演武教头喊你：双人论剑，带上搭档来！", "“Duel of Pairs,” shouts the Drill Master. “Bring your partner!”"},
        {"双人论剑", "Duel of Pairs"}, {0, {18, 18}, 100, anAdventure}, {"两个人的脚步，像一个人。", "Two pairs of feet, and they sounded like one."}, [] { return IsOpen(Hours::pairs); }},
};

bool isDuel(const Event& event) { return event.leader < 0; }
int left(Role& role, const Event& event) {
    int times = Today::Unpacked(event.row, TimesToday(role, event.row)).times;
    return event.isOpen() && role.level >= activities[event.row].level ? std::max(0, MostToday(event.row) - times) : 0;
}

void won(Role& role, const Event& event) {
    int reward = firstReward + event.row + (!isDuel(event) && SpendsEnergy(role) ? withEnergy : 0);
    GiveReward(role, reward, Any(3) ? 0 : gems[size_t(Any(int(std::size(gems))))]);
    if (isDuel(event)) TimesToday(role, event.row) += victory;
    role.tell<MeetNpc>({.npc = i16(event.npc), .words = event.won.str(), .state = 2});
}

DayList::Reply day(const DayList::Request&, Role& role) {
    DayList::Reply all{};
    for (auto& activity : activities.all()) {
        auto row = Hours::Row(activity.id);
        int times = row == Hours::wilds ? EnergyLeft(role) : TimesToday(role, row);
        if (row == Hours::worldBoss && IsBossAwake()) times |= BossOfToday() << 8;
        if (row == Hours::soulCrystals) times |= SoulCrystalsLeft(role) << 1;
        if (times) all.counts.push_back({u16(row), u16(times)});
    }
    all.active = u8(std::min(ActivityToday(role), 255));
    all.rewards = u8(role.get<Limits>().today("activity rewards") | (HasSignedIn(role) ? Today::signedIn : 0));
    for (auto& event : events)
        if (!isDuel(event)) all.leaders[size_t(event.leader)] = u8(left(role, event));
    return all;
}

void pay(Role& role, int reward) {
    int& claimed = role.get<Limits>().today("activity rewards");
    if (ActivityToday(role) < 30 * (reward + 1) || claimed >> reward & 1) throw Refusal{{"现在不能领取", "This can't be claimed now"}};
    claimed |= 1 << reward;
    GiveReward(role, firstReward + firstClaim + reward, reward ? 0 : gems[size_t(Any(int(std::size(gems))))]);
    if (reward == 1) GainVitality(role, 100);
}
}

// Whoever knows of something that goes on now calls whom he hears passing, once an hour.
namespace {
Routine callOut() {
    constexpr float earshot = 45;                       // it is over before one stands beside them
    std::map<std::pair<u32, const Event*>, i64> called; // by role: in which hour
    for (;; co_await wait(0.5))
        for (auto& visit : practice().visits)
            for (auto& event : events) {
                auto* role = visit.role;
                if (!role || role->map != standing[event.npc].map || distance(role->at, standing[event.npc].at()) > earshot || !left(*role, event)) continue;
                i64 now = std::chrono::floor<std::chrono::hours>(ServerNow().time_since_epoch()).count();
                if (std::exchange(called[{role->id, &event}], now) != now) role->tell<Notice>({event.call.str()});
            }
}
}

namespace {
Text notNow(Role& role, const Event& event) {           // why one can't begin; empty: one can
    if (Text why = OpensFor(role, event.row); !why.empty()) return why;
    if (!event.isOpen()) return HoursOf(event.row);     // within minutes, or once an hour
    return left(role, event) ? Text() : Text{"今天的都做完了", "that was all for today"};
}
void begin(Role& role, const Event& event) {
    if (Text why = notNow(role, event); !why.empty()) throw Refusal{Later(event.deed, why)};
    if (event.act) return event.act(role);
    Did(role, event.row, 4);
    BeginPracticeBattle(role, event.opponents, [&event](Role& winner) { won(winner, event); });
}
}

Text OpensFor(const Role& role, int row) {
    int from = activities[row].level;
    return role.level < from ? Text{"{0}级起", "from level {0} on"}(from) : OpensNext(Hours::Row(row));
}

void OfferEvents(Role& role, int npc, NpcTalk& said, bool areOn) {
    for (auto& event : events) {
        Text why = notNow(role, event);
        if (event.npc != npc || why.empty() != areOn) continue;
        bool hasRules = event.row == Hours::righteousDuel;
        if (areOn || !hasRules)                         // first what is soon over
            said.options.insert(areOn ? said.options.begin() : said.options.end(), CanAnswer(role, npc, Later(event.deed, why), [&event](Role& role) { begin(role, event); }));
        if (hasRules)
            said.options.push_back(CanAnswer(role, npc, Later({"正气决的规则和名次", "The Righteous Duel: rules and places"}, why), [](Role& role) { role.tell<MeetNpc>({.npc = drillMaster, .words = "#Biwu"}); }));
    }
}

void practiceDay(Feature& f) {
    f.practice<DayList>(day);
    practice().run(callOut());
    practice().used.push_back([](Role& role, int item, int count) {
        if (item == trainingChest) TimesToday(role, Hours::trainingChests) += count << 8;
    });
    for (int reward = 0; reward < 4; ++reward) practice().claims[firstClaim + reward] = [reward](Role& role) { pay(role, reward); };
}
