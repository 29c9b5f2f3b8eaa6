#pragma once
#include "net/wire.hpp"

#include <algorithm>
#include <memory>

struct TeamInfo {                               // a member
    u32 id = 0;
    std::string name = {};
    int level = 0, modeId = 0;                  // modeId: which of the ten roles
    enum Presence { offline, hosted, online };
    int isOnline = offline;
    int mapType = 0, mapID = 0;
    bool isCaptain = false, isFollow = false;   // isFollow: walks with the captain
};

// The player's team. Without one the list is empty.
struct Team {
    std::vector<TeamInfo> TeamMemberList = {};  // the captain first, then who is online
    std::vector<TeamInfo> applyList = {};       // who would like to join, as its captain knows
    int lists = 0;                              // of it that the server has sent so far
    std::string TeamId = {};
    bool isSendTeamChat = false;                // changes are told; not what a first list says
    bool NeedFollowTeam = false;                // since the role has entered the world
    bool isOnItsWay = false;                    // to the captain, on another map
    std::weak_ptr<void> question = {};          // whether to go there, as long as it is open

    const TeamInfo* find(u32 role) const {
        auto member = std::ranges::find(TeamMemberList, role, &TeamInfo::id);
        return member == TeamMemberList.end() ? nullptr : &*member;
    }
    bool has(u32 role) const { return find(role); }
    u32 TeamCaptainId() const { return TeamMemberList.empty() ? 0 : TeamMemberList[0].id; }
};
bool IsCaptain();

bool IsFollowTeam();                            // the role walks with its captain, and nowhere by itself
bool isLed();                                   // the same; then it says so
void GetTeamInvite(u32 player);                 // asks somebody into the team, or to be taken into his
void AutoFollowTeam(bool forceJump);            // joins the captain, from another map too; asks first, unless it is forced
void GetTeamList();
