#pragma once
#include "economy/welfare.hpp"
#include "practice/limits.hpp"

struct Role;

// The practice world's half of all that is given away. What runs goes by the role's own days.
enum : int { timedSignIn = 100, luckyStar, firstWeek };         // beside the activities that have a number

struct Span {                                           // the server's days
    int since = 0, until = 0;
    std::chrono::sys_seconds end() const;
};
std::optional<Span> Running(const Role& role, int activity);
Span StillRunning(const Role& role, int activity);      // refused if it doesn't

struct Presents {                                       // what a role has had
    std::map<int, int> claimed = {};                    // by reward: on which day, as activities come again
    std::map<int, int> signedIn = {};                   // by the activity's first day: how often
    bool hasFund = false;
    int level = 0, levelBefore = 0, day = 0;            // now, and when the last day of play before this one ended

    bool Has(int reward, const Span& span) const;
    void Claim(int reward, const Text& lacks, const Span& span = {});  // refused if something does, or it was claimed
};

extern const Text accountant;                           // who sends what is too large for a pocket
void SendStones(Role& role, const Text& title, int spiritStones);

// For those who recharge
struct Recharges { DailySums stones; };                 // immortal stones that a role has bought with money: the practice world takes none
Text MoreToRecharge(int stones);                        // what lacks; empty: nothing
constexpr int StonesFor(int recharged) { return recharged * 15 / 2; }          // spirit stones as a reward
void TellOfLuck(Role& role, const Span& span, ActivityInfo::Reply& reply);

std::string CodeOfTheWeek();                            // ten digits: five times one, five times another
