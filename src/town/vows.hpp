#pragma once
#include "practice/fellows.hpp"
#include "practice/role.hpp"
#include "social/vows.hpp"
#include "town/inhabitants.hpp"

#include <map>
#include <set>

// What people of the practice world vow to each other: the Matchmaker ties red threads, the Master of Rites hears whom one calls
// master or friend.
enum Vow { marriage, divorce, apprenticeship, graduation, parting };
struct Vows {                                           // what a role has asked and sworn
    std::map<int, u32> asked = {};                      // whom, by vow
    u32 master = 0;
    std::set<u32> apprentices = {}, sworn = {};
    std::set<u32> invited = {};                         // to swear with the role
    int apprenticeSince = 0, teachesSince = 0;          // the day
    bool hasTaught = false;                             // Tang Doudou, who looks for no other master
};
constexpr int masterOfRites = 2103;

std::vector<u32> Companions(const Role& role);          // others in its team, who may be asked like the practice world's own
Text NameOf(u32 id, const Role& role);
std::vector<Choice> OrLater(std::vector<Choice> choices);

// A fellow thinks about it, and agrees if he is close enough. Another player is asked.
void ConsiderVow(Role& role, u32 fellow, std::function<void(Role&)> agreed);
Role* Reached(u32 id, Role& role);                      // who isn't there can't be asked, and the role hears it
template <class Question> void AskForVow(Role& role, u32 id, Vow vow, std::function<void(Role&)> agreed) {
    role.get<Vows>().asked[vow] = id;
    if (FindFellow(id)) ConsiderVow(role, id, std::move(agreed));
    else if (auto* other = Reached(id, role)) {
        if constexpr (std::is_same_v<Question, WantTeacherBreak>) other->tell<Question>({role.id, role.name, vow == graduation, false});
        else other->tell<Question>({role.id, role.name});
    }
}
Role& WhoAsked(u32 id, Vow vow, const Role& role);      // nobody answers what he wasn't asked
void Decline(Role& other, const Role& role);            // whoever has asked hears it
