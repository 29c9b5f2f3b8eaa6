#include "games/game_won.hpp"

#include "common/daily.hpp"
#include "common/reward.hpp"
#include "game/feature.hpp"
#include "practice/limits.hpp"

namespace {
constexpr int rounds = 304;                             // their row of the schedule
constexpr int minutes = 2;
constexpr int nothingMore = 0, aRound = 2035, aGame = 2037;             // payments
constexpr Place bookstore{224, 420};
}

void PayForGame(Role& role) {
    if (!role.get<Limits>().today("table games")++) GiveReward(role, aGame);
}

bool TakeRound(Role& role) {
    if (TimesToday(role, rounds) >= MostToday(rounds)) return false;
    Did(role, rounds, minutes);
    return true;
}
void PayForRound(Role& role) { GiveReward(role, TakeRound(role) ? aRound : nothingMore); }

void gamesWon(Feature& f) {
    f.practice<DuelWon>([](auto&, Role& role) { PayForRound(role); });
    f.practice<PandaWon>([](auto&, Role& role) { PayForGame(role); });
    f.practice<PointsWon>([](auto&, Role& role) { distance(role.at, bookstore) < 10 ? PayForGame(role) : PayForRound(role); });
}
