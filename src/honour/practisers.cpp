// The practice world's half of the evenings at the cold pool.
#include "battle/practice_battle.hpp"
#include "common/gain.hpp"
#include "common/hours.hpp"
#include "common/map_messages.hpp"
#include "common/messages.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "growth/titles.hpp"
#include "honour/cold_pool.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"
#include "practice/role.hpp"
#include "practice/sayings.hpp"
#include "social/messages.hpp"
#include "world/folk.hpp"

#include <algorithm>

namespace {
constexpr int lowest = 30, freeChallenges = 3, energyADay = 60, won = 5, pay = 30302, minutesPaid = 10;
constexpr Place pool{37, 159};
constexpr float near = 8;
constexpr int opens = 17;                               // then those come who are there of an evening
constexpr size_t mostInAGroup = 7;
constexpr u32 counter = 900'011;                        // Ji Ruchu, who counts one's breaths

struct Sitter {                                         // by the pool
    bool isIn = false;
    int minutes = 0, bought = 0;                        // in all; challenges
};
int& minutesToday(Role& role) { return role.get<Limits>().today("minutes at the pool"); }
int& challengedToday(Role& role) { return role.get<Limits>().today("challenges at the pool"); }
int& purchasesToday(Role& role) { return role.get<Limits>().today("challenges bought at the pool"); }
int& energyUsed(Role& role) { return role.get<Limits>().today("energy used at the pool"); }
u8 freeToday(Role& role) { return u8(std::max(0, freeChallenges - challengedToday(role))); }
i16 nextPurchase(Role& role) { return i16(purchasesToday(role) + 1); }

bool isOpen() { return IsOpen(Hours::coldPool); }
bool isBeside(const Role& role) { return role.map == poolMap && distance(role.at, pool) < near; }

std::vector<Practiser> others(const Role& role) {
    std::vector<Practiser> all;
    for (auto& fellow : fellows())
        if (int level = fellow.LevelBeside(role); isOpen() && fellow.IsOn() && fellow.hours.from == opens && GroupOf(level) == GroupOf(role.level) && all.size() + 1 < mostInAGroup)
            all.push_back({fellow.id, i16(level), u8(GetSchool(fellow.kind)), fellow.name.str()});
    return all;
}

GetPracticeGroup::Reply told(Role& role) {
    auto& his = role.get<Sitter>();
    GetPracticeGroup::Reply group{freeToday(role), i16(his.bought), energyADay - energyUsed(role), minutesToday(role), his.isIn, nextPurchase(role), {}};
    if (his.isIn) group.all.push_back({role.id, i16(role.level), u8(GetSchool(role.kind)), role.name});
    for (auto& one : others(role)) group.all.push_back(one);
    return group;
}

// Sitting there

void say(const Role& role, const Fellow& who, const Text& words) {
    role.tell<PoolMessage>({i32(who.id), words.str(), RightNow(), i16(who.kind), who.name.str(), 0});
}
void murmur(Role& role) {                               // somebody beside the role: it is a long silence
    auto all = others(role);
    if (!all.empty()) std::rotate(all.begin(), all.begin() + Any(int(all.size())), all.end());
    for (auto& one : all)
        if (Text words = RemarkOf(role, *FindFellow(one.id), "pool"); !words.empty()) return say(role, *FindFellow(one.id), words);
}

void minute(Role& role) {
    constexpr int between = 3;                          // minutes
    ++minutesToday(role), ++role.get<Sitter>().minutes;
    CountDeed(role, Deed::coldPool);
    if (minutesToday(role) % between == between - 1) murmur(role);
    if (energyUsed(role) >= energyADay) return;
    if (++energyUsed(role) % minutesPaid == 0) GiveReward(role, pay);
}
void stop(Role& role, const Text& why) {
    role.get<Sitter>().isIn = false;
    role.tell<GetPracticeGroup>(told(role));
    if (!why.empty()) role.tell<Notice>({why.str()});
}
Routine sit() {
    for (auto counted = platform().now();; co_await wait(1)) {
        auto now = platform().now();
        bool isNextMinute = MinutesOfPractice(std::exchange(counted, now), now) > 0;
        for (auto& visit : practice().visits) {
            auto* role = visit.role;
            if (!role || !role->get<Sitter>().isIn) continue;
            if (!isOpen()) stop(*role, {"今晚的寒潭修炼结束了。", "That was this evening's practice at the cold pool."});
            else if (!isBeside(*role)) stop(*role, {});
            else if (isNextMinute) minute(*role);
        }
    }
}

Routine welcome(u32 id) {
    co_await wait(5);
    auto* role = PlayedRole(id);
    auto& who = *FindFellow(counter);
    if (role && role->get<Sitter>().isIn && who.IsOn())
        say(*role, who, {"吸气，一，二，三。呼气。水也在听你。", "Breathe in, one, two, three. And out. The water listens, too."});
}

BeginPractice::Reply begin(const BeginPractice::Request&, Role& role) {
    auto& his = role.get<Sitter>();
    if (role.level < lowest) throw Refusal{Text{"{0}级后才能在寒潭修炼", "You can practice here from level {0} on"}(lowest)};
    if (!isOpen()) throw Refusal{Text{"寒潭修炼{0}开放", "You can practice here {0}"}(HoursOf(Hours::coldPool))};
    if (!isBeside(role)) throw Refusal{{"坐到碧水寒潭边才能修炼。白眉翁知道路", "Sit beside the cold pool to practice. Old Whitebrow knows the way"}};
    his.isIn = true;
    practice().run(welcome(role.id));
    return {freeToday(role), i16(his.bought)};
}

void challenge(const ChallengePractiser::Request& asked, Role& role) {
    auto all = others(role);
    auto other = std::ranges::find(all, u32(asked.player), &Practiser::id);
    if (other == all.end()) throw Refusal{{"对方不在修炼", "They aren't practicing"}};
    if (!isBeside(role)) throw Refusal{{"对方在碧水寒潭边，你不在", "They sit by the cold pool, and you don't"}};
    auto& bought = role.get<Sitter>().bought;
    if (!freeToday(role) && !bought) throw Refusal{{"挑战次数用完了", "You have no challenges left"}};
    freeToday(role) ? ++challengedToday(role) : --bought;
    auto move = [name = other->name](int energy) {
        return [=](Role& role) {
            energyUsed(role) = std::min(energyUsed(role) - energy, energyADay);
            role.tell<GetPracticeGroup>(told(role));
            role.tell<Notice>({(energy > 0 ? Text{"你从{0}那里得到{1}点精力。", "You take {1} energy from {0}."} : Text{"{0}从你这里拿走{1}点精力。", "{0} takes {1} energy from you."})(name, std::abs(energy)).str()});
        };
    };
    BeginPracticeBattle(role, {0, {asked.player}, 100}, move(won), move(-won));
}
}

void practisers(Feature& f) {
    f.offer(oldWhitebrow, {"去寒潭修炼", "Go and practice at the cold pool"}, [](Role& role) {
        role.tell<ChangeMapOrPos>({poolMap, sent(pool), ChangeMapOrPos::onFoot, MapType::openWorld, {}});
    }, lowest);
    f.practice<GetPracticeGroup>([](auto&, Role& role) { return told(role); });
    f.practice<BeginPractice>(begin);
    f.practice<EndPractice>([](auto&, Role& role) { role.get<Sitter>().isIn = false; });
    f.practice<ChallengePractiser>(challenge);
    f.practice<BuyChallenges>([](auto&, Role& role) {
        auto& his = role.get<Sitter>();
        Pay(role, Currency::immortalStones, PriceOfChallenges(nextPurchase(role)));
        ++purchasesToday(role), his.bought += challengesAtOnce;
        return BuyChallenges::Reply{freeToday(role), i16(his.bought), Balance(Currency::immortalStones, role), nextPurchase(role)};
    });
    f.practice<GetPracticeTime>([](auto&, Role& role) { return GetPracticeTime::Reply{role.get<Sitter>().minutes}; });
    f.practice<SendPoolMessage>([](auto& said, Role& role) {
        if (!role.get<Sitter>().isIn) throw Refusal{{"修炼中的人才可以进行语音聊天", "Only those who practice can talk here"}};
        for (auto& visit : practice().visits)
            if (visit.role && visit.role->template get<Sitter>().isIn)
                visit.template tell<PoolMessage>({i32(role.id), said.comment, RightNow(), i16(role.kind), role.name, said.type});
    });
    practice().run(sit());
}
