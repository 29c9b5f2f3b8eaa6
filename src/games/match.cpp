#include "games/match.hpp"

#include "battle/training.hpp"
#include "core/chance.hpp"
#include "practice/fellows.hpp"
#include "practice/practice.hpp"
#include "practice/stay.hpp"

namespace {
struct Seat { std::shared_ptr<Match> match; };

Routine sit(u32 id, std::shared_ptr<Match> match) {
    for (int visit = 0;; co_await wait(0.5)) {
        auto* role = FindRole(id);
        if (!role || MatchOf(*role) != match) co_return;
        if (int now = role->visit ? role->visit->number : visit; now != visit) match->show(*role, !std::exchange(visit, now));
        if (match->isTheirs() && gameTime() > match->thinksUntil) match->play(*role);
        else if (!match->isTheirs() && gameTime() > match->turnEnds) match->runOut(*role);
    }
}

Routine consider(u32 id, u32 player, Deal deal, std::function<void(const Role&)> refuse) {
    co_await wait(player == oldPlayer ? 1 : 3 + Any(15));
    co_await until([id, end = gameTime() + Match::turnLasts] {              // nobody plays in a battle, or while his line is lost
        auto* role = PlayedRole(id);
        return role ? !role->get<Training>().arena : gameTime() >= end;
    });
    auto* role = PlayedRole(id);
    if (!role) co_return;
    NameOfPlayer(player).empty() ? refuse(*role) : SitDown(*role, deal(player));
}
}

void Match::passTurn() {
    turnEnds = gameTime() + turnLasts;
    thinksUntil = gameTime() + 2 + Any(4);
}

std::shared_ptr<Match> MatchOf(const Role& role) { return role.get<Seat>().match; }
void LeaveTable(Role& role) { role.get<Seat>().match.reset(); }

std::string NameOfPlayer(u32 player) {
    if (player == oldPlayer) return Text{"棋翁", "Old Chess Player"}.str();
    auto* fellow = FindFellow(player);
    return fellow ? fellow->name.str() : "";
}

void Invite(const Role& role, u32 player, Deal deal, std::function<void(const Role&)> refuse) {
    practice().run(consider(role.id, player, std::move(deal), std::move(refuse)).asLongAs(ItStays(role)));
}
void SitDown(Role& role, std::shared_ptr<Match> match) {
    ComeCloser(role, match->with, Closer::game);
    role.get<Seat>().match = match;
    practice().run(sit(role.id, match));
}
