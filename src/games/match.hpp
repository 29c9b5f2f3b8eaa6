#pragma once
#include "core/clock.hpp"
#include "net/wire.hpp"

#include <functional>
#include <memory>
#include <string>

struct Role;

// A game for two in the practice world, which plays for whom the role has invited and keeps the time for both. It goes on while the
// role is away: whoever comes back in time finds it again.
class Match {
public:
    static constexpr double turnLasts = 60;

    explicit Match(u32 with) : with(with) {}
    virtual ~Match() = default;

    virtual void show(const Role& role, bool isNew) const = 0;
    virtual bool isTheirs() const = 0;                  // the turn
    virtual void play(Role& role) = 0;                  // it, for them
    virtual void runOut(Role& role) = 0;                // the role has let its time pass

    const u32 with;
    double turnEnds = gameTime() + turnLasts, thinksUntil = gameTime() + 4;

protected:
    void passTurn();
};
std::shared_ptr<Match> MatchOf(const Role& role);       // none: it sits at no table
void LeaveTable(Role& role);

// Whom one can invite there: people near by, and the old man at the tables. They think about it; then the game begins, or is refused.
constexpr u32 oldPlayer = 608;
std::string NameOfPlayer(u32 player);                   // empty: he is nobody who plays
using Deal = std::function<std::shared_ptr<Match>(u32 with)>;
void Invite(const Role& role, u32 player, Deal deal, std::function<void(const Role&)> refuse);
void SitDown(Role& role, std::shared_ptr<Match> match); // in place of the game before
