#include "games/game_won.hpp"

#include "common/daily.hpp"
#include "common/gain.hpp"
#include "game/feature.hpp"
#include "practice/limits.hpp"

namespace {
constexpr int rounds = 304, roundLasts = 2;             // their row of the schedule · minutes
constexpr int nothingMore = 0, aRound = 2035, aGame = 2037;             // payments
constexpr Place bookstore{224, 420};
}

bool CountGame(Role& role, int row, int minutes) {
    if (TimesToday(role, row) >= MostToday(row)) return false;
    Did(role, row, minutes);
    return true;
}
bool CountRound(Role& role) { return CountGame(role, rounds, roundLasts); }

void PayForGame(Role& role) {
    GiveReward(role, role.get<Limits>().today("table games")++ ? nothingMore : aGame);
}
void PayForRound(Role& role) { GiveReward(role, CountRound(role) ? aRound : nothingMore); }

void gamesWon(Feature& f) {
    f.practice<DuelWon>([](auto&, Role& role) { PayForRound(role); });
    f.practice<PandaWon>([](auto&, Role& role) { PayForGame(role); });
    f.practice<PointsWon>([](auto&, Role& role) { distance(role.at, bookstore) < 10 ? PayForGame(role) : PayForRound(role); });
}
