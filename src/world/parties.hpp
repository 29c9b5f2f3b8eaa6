#pragma once
#include "practice/fellows.hpp"
#include "practice/role.hpp"
#include "world/team_messages.hpp"

#include <list>

// The fellows who walk and fight at a role's side.
struct Company {
    std::vector<u32> mates = {};
    std::string talk = {};                              // their moment in the table Saying while it goes on; none: they fight in silence
};

// A team of the practice world: its players, and whoever else plays there. It lasts as long as the program.
struct Party {
    static constexpr size_t most = 5;
    std::string id = {};
    std::vector<u32> members = {};                      // the captain first
    std::set<u32> followers = {};                       // who walks with him
    std::vector<u32> applicants = {};
    u32 wouldLead = 0;                                  // who has asked to be its captain
    int target = 0;                                     // what it looks for members for
    bool isStanding = false;                            // a fellow's own, which others come to and leave

    u32 captain() const { return members.at(0); }
    bool has(u32 who) const { return std::ranges::find(members, who) != members.end(); }
};

struct Parties : Live<Parties> {
    std::list<Party> all = {};

    Party* of(u32 who);                                 // none
    Party* find(const std::string& id);
    Party& found(u32 captain);
    void join(Party& party, u32 who);
    void leave(u32 who);                                // a team without players is over

private:
    int last = 0;
};

OwnTeam::Reply TeamOf(Role& role);                      // as it is told, and its mates are known from then on
void TellMembers(const Party& party, u32 but = 0);
void Join(Party& party, Role& role);                   // refused if it is full
void Lead(Party& party, u32 member);                    // from now on
int LowestLevel(const Party& party);                    // of those who may go where it wants to
bool IsFree(const Fellow& who);                         // there, and in no team
bool WalksAbout(u32 fellow);                            // in the town, so that he can lead others
Text WaitsAt(u32 fellow);                               // whoever walks about stops for a while, and says where; empty: nobody meets him
