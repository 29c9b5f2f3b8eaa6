#include "games/game_won.hpp"

#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/messages.hpp"
#include "game/feature.hpp"
#include "practice/limits.hpp"

namespace {
constexpr int roundLasts = 2;                           // minutes
constexpr int nothingMore = 0, aRound = 2035, aGame = 2037;             // payments
constexpr Place bookstore{224, 420};
}

bool CountGame(Role& role, Hours::Row row, int minutes) {
    if (TimesToday(role, row) >= MostToday(row)) return false;
    Did(role, row, minutes);
    return true;
}
bool CountRound(Role& role) { return CountGame(role, Hours::drinking, roundLasts); }

void PayForGame(Role& role) {
    int before = role.get<Limits>().today("table games")++;
    if (before > 1) return;                             // one has heard that it is gone
    if (!before) GiveReward(role, aGame);
    role.tell<Notice>({(before ? Text{"今天桌上的彩头已经赢过了，这局为高兴。", "Today's prize of the tables is won already. This one was for fun."}
                               : Text{"今天桌上的头一胜，彩头归你。", "Your first win at a table today, and it pays."}).str()});
}
void PayForRound(Role& role) { GiveReward(role, CountRound(role) ? aRound : nothingMore); }

void gamesWon(Feature& f) {
    f.practice<DuelWon>([](auto&, Role& role) { PayForRound(role); });
    f.practice<PandaWon>([](auto&, Role& role) { PayForGame(role); });
    f.practice<PointsWon>([](auto&, Role& role) { distance(role.at, bookstore) < 10 ? PayForGame(role) : PayForRound(role); });
}
