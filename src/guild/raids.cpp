// Those who come to the gang's land for a fight: bandits in search of animals, and the Black Dragon.
#include "battle/practice_battle.hpp"
#include "battle/training.hpp"
#include "common/daily.hpp"
#include "common/gain.hpp"
#include "core/date.hpp"
#include "game/feature.hpp"
#include "guild/activities.hpp"
#include "guild/clan.hpp"
#include "guild/comrades.hpp"
#include "guild/rivals.hpp"
#include "practice/limits.hpp"
#include "practice/sayings.hpp"
#include "world/talks.hpp"

#include <algorithm>

namespace {
struct Bandits {
    static constexpr int id = 2963;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Gang { i16 kind; u32 left; };
    struct Reply { Rows<Gang> bandits; i32 fightsLeft; };
};
struct FightBandit {
    static constexpr int id = 2964;
    struct Request { i32 kind; static constexpr Keys keys{"MonseterId"}; };
    struct Reply {};
};
struct FightDemon {
    static constexpr int id = 2968;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply {};
};
struct Bandit { int id; Text name; };
Table<Bandit> kinds{"GuildFengMoDong.bytes"};

Routine fight(int kind) { co_await net().ask<FightBandit>({kind}); }
void meet(const Bandits::Reply& now) {
    std::vector<Response> responses;
    for (auto& kind : kinds.all()) {
        auto row = std::ranges::find(now.bandits, i16(kind.id), &Bandits::Gang::kind);
        responses.push_back({Text{"挑战{0}(剩余{1}个)", "Challenge {0} ({1} left)"}(kind.name, row == now.bandits.end() ? 0 : row->left), [id = kind.id] { return fight(id); }});
    }
    Say(Text{"听说你们这里富得流油，仙兽神兽一堆一堆，我们想借用一下，还不起的那种，哈哈！剩余挑战次数:{0}",
            "They say your place drips with fat, with immortal beasts by the heap. We'd like to borrow some. The kind of borrowing where nothing comes back, ha! {0} fight{s} left"}(now.fightsLeft),
        std::move(responses));
}

// The practice world. A strong kind comes in small numbers, and the others of the gang fight them as well.

constexpr int fightsADay = 5, contribution = 5;
const Opponents raiders[] = {{1, {23}, 90}, {2, {7, 7}, 100}, {3, {24, 24}, 110}, {4, {7, 25, 7}, 120}}, blackDragon{0, {20}, 100, aHunt};
constexpr int banditsPay = 250, dragonsPays[] = {0, 261, 262, 255};        // bandits: each kind more than the one before · the dragon: by the thirds of its HP

int left(Role& role, int kind) {
    int beaten = role.get<Limits>().today("bandits " + std::to_string(kind)), byOthers = int((platform().now().time_since_epoch() / std::chrono::minutes(20)) % 5);
    return std::max(0, 22 - 4 * kind - beaten - byOthers);
}

void raid(const FightBandit::Request& asked, Role& role) {
    if (!Runs(role, bandits)) throw Refusal{{"强盗已经走了", "The bandits have gone"}};
    if (asked.kind < 1 || asked.kind > int(std::size(raiders)) || !left(role, asked.kind)) throw Refusal{{"没有这种强盗了", "None of those are left"}};
    if (TimesToday(role, Hours::bandits) >= fightsADay) throw Refusal{{"今天的挑战次数用完了", "You have fought enough of them today"}};
    BeginPracticeBattle(role, raiders[asked.kind - 1], [kind = asked.kind](Role& winner) {
        Did(winner, Hours::bandits, 2);
        ++winner.get<Limits>().today("bandits " + std::to_string(kind));
        GiveReward(winner, banditsPay + kind);
        if (!winner.get<Clan>().gang) return;
        EarnContribution(winner, contribution);
        TellContribution(winner, contribution);
    });
}

void payForDragon(Role& role) {                         // by what it has lost, whoever has won
    Forget(role, Event::defeat);                        // nobody needs comfort for that
    int harm = role.get<Training>().harm;
    ++role.get<Limits>().thisWeek("demon star");
    Text end = harm == 100 ? Text{"黑龙从屋顶上摔了下来。", "The Black Dragon falls off the roof."}
                           : Text{"黑龙受了伤，飞走了，血气只剩百分之{0}。", "The Black Dragon flies off, wounded, with {0} percent of its HP left."}(100 - harm);
    if (int earned = 5 * contribution * harm / 100; earned && role.get<Clan>().gang) {
        EarnContribution(role, earned);
        end += Text{"帮贡{0}。", " {0} gang contribution."}(earned);
        ClanOf(role).Tell(harm == 100 ? Text{"{0}打下了黑龙", "{0} brought down the Black Dragon"}(role.name) : Text{"{0}打伤了黑龙", "{0} hurt the Black Dragon"}(role.name));
    }
    end += Text{"", " "} + WhatComradesSay(role, harm == 100 ? "won" : "lost");
    if (auto battle = BattlePeriod::Of(iceAndFire).begins; battle > RightNow() && battle < RightNow() + std::chrono::hours(4))
        end += Text{"{0}还有冰火战歌。", " The Ice-Fire Battle is still to come, at {0}."}(SaidHour(battle));
    role.tell<MeetNpc>({.words = end.str(), .state = 2});               // as the battle ends, before what it has brought
    if (int pays = dragonsPays[3 * harm / 100]) GiveReward(role, pays);
}

void face(const FightDemon::Request&, Role& role) {
    if (HasFoughtDragon(role)) throw Refusal{{"每人只有1次机会", "Everybody has one chance"}};
    if (!Runs(role, demon)) throw Refusal{{"妖星已经沉下去了", "The Demon Star has set"}};
    BringComrades(role, "dragon");
    BeginPracticeBattle(role, blackDragon, payForDragon, payForDragon);
}
}

bool HasFoughtDragon(Role& role) { return role.get<Limits>().thisWeek("demon star"); }

void gangRaids(Feature& f) {
    f.door("GangTalk8", [] { net().ask<Bandits>({}, [](auto& now) { meet(now); }); });
    f.door("GangTalk9", [] {
        Say({"墨川的阳光，都快忘了，你们终于动手了！", "I had nearly forgotten the sun over Driftmoor. So you make your move at last!"}, {{{"战斗", "Fight"}, []() -> Routine { co_await net().ask<FightDemon>(); }}});
    });
    f.practice<Bandits>([](auto&, Role& role) {
        ClanOf(role);
        Bandits::Reply reply{{}, fightsADay - TimesToday(role, Hours::bandits)};
        for (auto& kind : kinds.all()) reply.bandits.push_back({i16(kind.id), u32(left(role, kind.id))});
        return reply;
    });
    f.practice<FightBandit>(raid);
    f.practice<FightDemon>(face);
}
