#pragma once
#include "common/letters.hpp"
#include "core/text.hpp"
#include "guild/gang.hpp"

#include <array>
#include <chrono>
#include <map>
#include <set>

class Shelf;
struct Fellow;
struct Role;

// A role's gang in the practice world: one that the fellows are in, or its own. What goes on there meanwhile is made up for
// whenever somebody asks.
struct Clan {
    static constexpr int none = 0, founded = 100;       // the others' numbers are those of the list in gangs.cpp
    struct Member {
        u32 id = 0;
        Job job = Job::member;
        int contribution = 0, week = 0, total = 0, cups = 0;
        std::chrono::sys_seconds joined = {}, pack = {};        // pack: when it was given the last one
        std::chrono::sys_seconds gone = {};             // since when it hasn't come any more
    };
    struct Applicant { u32 id = 0; std::chrono::sys_seconds since = {}; };
    struct Opening {                                    // of an activity
        std::chrono::sys_seconds opens = {};            // the last or the next time; none: nobody has set it
        bool isAutomatic = false;
    };
    struct Event { std::chrono::sys_seconds time = {}; Text what = {}; };
    struct Sold { int count = 0, day = 0; };            // up to which day the others have bought

    int gang = none;
    Member self = {};                                   // the role
    Text name = {}, notice = {};
    int level = 1, unpaid = 0;                          // unpaid: how often it couldn't keep up its buildings
    bool isFrozen = false;                              // since the last time
    bool isKnown = false;                               // the role has been on its land
    i64 funds = 0;
    int packs = 0;
    std::array<int, 8> buildings = {};                  // their levels, by kind
    std::vector<Member> members = {};                   // the others
    std::vector<Applicant> applicants = {};
    std::vector<Event> events = {};                     // the latest first
    std::map<int, Opening> activities = {};
    std::map<int, Sold> sold = {};                      // by its store since the last Sunday, by item
    bool isSilent = false;                              // only posts may speak in its chat
    std::set<u32> silenced = {}, refused = {};          // refused: who doesn't ask again
    int day = 0, week = 0;                              // up to which it has lived
    std::chrono::sys_seconds next = {};                 // when somebody else applies

    Member* Find(u32 role);                             // the role itself too
    bool Has(u32 fellow) const;
    bool MayTalk(u32 fellow) const;                     // in its chat
    void Tell(const Text& what, std::chrono::sys_seconds when = {});         // to be found among its events; when: else now
    int Count() const { return int(members.size()) + 1; }
    void Pay(i64 price);                                // from its funds; refused where there is too little
    void keepRecords(const Shelf&);                     // once it has been read, it is in a gang that there is
};

Clan& ClanOf(Role& role);                               // as it is now; refused where the role has none
inline const Text notAllowed{"你的职务不能这样做", "Your post doesn't allow that"};
void JoinClan(Role& role, int gang, const Text& name = {});
void LeaveClan(Role& role);
void EarnContribution(Role& role, int contribution);
void TellContribution(const Role& role, int gained);    // where no answer does

Fellow Clansman(u32 id);                                // who somebody is
GangMember AsMember(const Role& role, const Clan::Member& member);      // as it is told
Letter ResourcePack(const Clan& clan);
void SayInClan(Role& role, const Text& words, u32 speaker = 0);         // one of those who are there, in the gang's chat
int KitchenGoods(Role& role);                           // how many kinds its gang's kitchen has
int& SoldToGang(Role& role, int item, int stock);       // of what its store had on Sunday: all members buy there
bool RedeemGangCode(Role& role, const std::string& code);      // false if it isn't one of its gang's
