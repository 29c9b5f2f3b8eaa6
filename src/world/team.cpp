// The player's team: what changes in it is told, and its captain leads the role.
#include "world/team.hpp"

#include "common/people.hpp"
#include "common/travel.hpp"
#include "common/unasked.hpp"
#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "ui/dialogs.hpp"
#include "world/fly.hpp"
#include "world/team_messages.hpp"
#include "world/world.hpp"

#include <algorithm>

namespace {
// What changes is told like a message in the team's chat.

void notice(const Text& text) { AddChat(ChatChannel::team, {.msg = text.str()}); }

// Gives whether the role is to join its captain: the team is new, or it has led the team until now.
bool TeamChat(const std::vector<TeamInfo>& now) {
    auto& team = home<Team>();
    auto& before = team.TeamMemberList;
    if (!std::exchange(team.isSendTeamChat, true)) return false;
    if (now.empty() || before.empty()) {
        if (now.size() != before.size())
            notice(now.empty() ? Text{"你已经离开队伍", "You have left the team"} : Text{"组队成功", "You have a team"});
        return !now.empty();
    }
    if (now.size() > before.size()) {
        Text names;
        for (auto& member : now)
            if (!team.has(member.id)) names += (names.empty() ? Text() : Text{"", ", "}) + member.name;
        notice(Text{"{0}加入队伍", "{0} joined the team"}(names));
    }
    if (now.size() != before.size()) return false;
    static const Text states[] = {{"队伍成员{0}已离线", "Team member {0} is offline"},
                                  {"队伍成员{0}已托管", "{0} is on autopilot"},
                                  {"队伍成员{0}已上线", "Team member {0} has gone online"}};
    u32 led = team.TeamCaptainId();
    for (auto& member : now) {
        auto* known = team.find(member.id);
        if (known && known->isOnline != member.isOnline) notice(states[member.isOnline > 2 ? 0 : member.isOnline](member.name));
        if (member.id == led && now[0].id != led && !member.isOnline) notice(Text{"{0}成为队长", "{0} became the captain"}(now[0].name));
    }
    return now[0].id != led && led == home().RoleId;
}

void know(const OwnTeam::Reply& server) {
    std::vector<TeamInfo> members;
    for (auto& [role, level, name, presence, kind, mapType, map] : server.members)
        members.push_back({role, Tamed(name), level, kind, presence & 15, mapType, map, presence > 15,
                           std::ranges::find(server.followers, role, &OwnTeam::Follower::role) != server.followers.end()});
    std::ranges::stable_sort(members, std::greater(), [](auto& member) { return std::pair(member.isCaptain, member.isOnline); });

    auto& team = home<Team>();
    bool joins = TeamChat(members), wasIn = team.has(home().RoleId), followed = IsFollowTeam();
    team.TeamMemberList = std::move(members);
    team.TeamId = team.TeamMemberList.empty() ? "" : server.team;
    team.applyList.clear(), ++team.lists;
    if (IsCaptain())
        for (auto& [role, name, level, presence, kind] : server.applicants) team.applyList.push_back({role, Tamed(name), level, kind, presence});
    if (IsFollowTeam() && World::exists()) world().role.takeOver();
    if (wasIn && team.has(home().RoleId) && !IsCaptain() && IsFollowTeam() != followed)
        Msg(followed ? Text{"你暂时离队，自己走", "You walk by yourself for now"} : Text{"你跟着{0}走", "You follow {0} now"}(team.TeamMemberList[0].name));
    if (bool enters = std::exchange(team.NeedFollowTeam, false); enters || joins) afterBattle([=] { AutoFollowTeam(enters); });
}

// The way to the captain

const Text elsewhere{"你和队长不在同一个地图，是否传送到队长所在地图",
                     "The captain is on another map. Go there?"};
const Text unreachable{"你和队长不在同一地图类型，无法传送", "You can't teleport to the captain's map"};

void follow() {
    if (home<Team>().has(home().RoleId)) net().tell<FollowTeam>({1});
}

bool isWithCaptain() {
    auto& team = home<Team>();
    return !team.TeamMemberList.empty() && home().CurMapId == team.TeamMemberList[0].mapID;
}

Routine followSoon() {
    co_await wait(0.5);
    follow();
}
Routine jump(bool isForced) {
    if (!isForced) {
        auto asks = AskAlone(home<Team>().question);
        if (!asks) co_return;
        co_await TurnToAsk();
        co_await CreateMakeSure(elsewhere, true);
    }
    if (home<Team>().TeamMemberList.empty()) co_return;
    home<Team>().isOnItsWay = true;
    GoFlyTo(GetMapFlyID(home<Team>().TeamMemberList[0].mapID));
    co_await until([end = gameTime() + 20] { return isWithCaptain() || !home<Team>().isOnItsWay || gameTime() > end; });
    bool isLate = std::exchange(home<Team>().isOnItsWay, false);
    if (isWithCaptain()) follow();
    else if (isLate) Msg({"没能到达队长所在的地图", "The captain's map can't be reached"});
}

Routine CallBack() {
    auto asks = AskAlone(home<Team>().question);
    if (!asks) co_return;
    co_await AfterTyping();
    co_await CreateMakeSelect(
        {"队长召唤你回到队伍，是否马上回到队伍？",
         "The captain calls you back. Return at once?"},
        {{{"回到队伍", "Return to the team"}, false, 15}, {{"暂不归队", "Stay away"}, true}}, true);
    asks.reset();
    home<Team>().isOnItsWay = true;                     // also if the line is lost now
    co_await net().ask<OwnTeam>({}, Wait::untilThere);  // both may have gone elsewhere meanwhile
    home<Team>().isOnItsWay = false;
    AutoFollowTeam(true);
}

// Talking live needs a relay, which there is none of yet.
void refuseVoice() {
    if (home<Team>().TeamId.empty()) Msg(Phrase::hasNoTeam);
    else Msg({"实时语音未开启", "Talking live isn't possible here"});
}
}

bool IsCaptain() { return home().RoleId && home<Team>().TeamCaptainId() == home().RoleId; }

bool IsFollowTeam() {
    auto* me = home<Team>().find(home().RoleId);
    return me && me->isFollow && !me->isCaptain;
}

bool isLed() {
    if (IsFollowTeam()) Msg({"请先暂离或离开队伍", "Step away from your team first, or leave it"});
    return IsFollowTeam();
}

void AutoFollowTeam(bool forceJump) {
    auto& team = home<Team>();
    auto* me = team.find(home().RoleId);
    if (!me || !World::exists()) return;
    auto& captain = team.TeamMemberList[0];
    if (me == &captain) return follow();
    bool isSameType = me->mapType == captain.mapType;
    if (isSameType && (me->mapID == captain.mapID || (me->mapType == MapType::aHome && !(me->mapID && captain.mapID))))
        return world().routines.start(followSoon());
    if (captain.mapType != MapType::openWorld || (me->mapType != MapType::openWorld && me->mapType != MapType::aHome)) return Msg(unreachable);
    world().journeys.start(jump(forceJump));
}

void GetTeamInvite(u32 player) { net().tell<InviteToTeam>({i32(player)}); }
void GetTeamList() { net().ask<OwnTeam>({}, Wait::quiet); }

void team(Feature& f) {
    f.atEntry([] {                                      // who has left the captain for a while stays away after a lost connection
        auto* me = home<Team>().find(home().RoleId);
        home<Team>().NeedFollowTeam = std::exchange(home<Team>().isOnItsWay, false) || !me || me->isCaptain || me->isFollow;
    });
    auto ask = [] {                                     // if the battle ends with the connection, the next entry asks
        if (!Session::instance().away || home().isEntering) GetTeamList();
    };
    auto askSoon = [=] { home().isEntering ? GetTeamList() : afterBattle(ask); };      // a battle may go on at entry
    f.on<EnterWorldMap>([=](auto&) { askSoon(); });
    f.on<VisitHome>([=](auto&) { askSoon(); });
    f.on<EnterDungeon>([=](auto&) { askSoon(); });
    f.on<OwnTeam>(know);
    f.on<FollowTeam>([](auto&) { GetTeamList(); });
    f.on<UpCaptain>([](auto&) { GetTeamList(); });
    f.on<PleaseLeave>([](auto&) { GetTeamList(); });
    f.on<DisbandTeam>([](auto&) {
        notice({"队伍解散了", "The team has broken up"});
        GetTeamList();
    });
    f.on<CallBackTeam>([](auto&) {
        if (!IsCaptain()) afterBattle([] { game().routines.start(CallBack()); });
    });
    for (auto* wish : {"IsJoinTeamVoice", "IsOpenTeamVoiceMic"}) f.door(wish, [](auto&) { refuseVoice(); });
}
