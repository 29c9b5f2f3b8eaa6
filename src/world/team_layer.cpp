// The team's screen: who is in it and what its captain may do; without a team, those that one could join.
#include "common/untold.hpp"
#include "core/audio.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "ui/dialogs.hpp"
#include "world/team.hpp"
#include "world/team_matching.hpp"
#include "world/team_messages.hpp"
#include "world/world_map.hpp"

#include <algorithm>

namespace {
Table<Named> dungeons{"Dungeon", {"ID", "Name"}};

struct ListedTeam {
    std::string id, captain;
    int level, kind, target, size;                      // target: what it has been founded for; 0: nobody knows
};
struct TeamFinder {
    std::vector<ListedTeam> teams = {};
    std::vector<TeamMembers::Member> members = {};      // of the one that the player looks at
    bool isTold = false;                                // which teams there are
};

bool isInTeam() { return !home<Team>().TeamMemberList.empty(); }
bool isAlone() { return !isInTeam(); }
bool mayJoin() { return isAlone() && home<TeamFinder>().isTold; }

// Its members

Text placeOf(const TeamInfo& member) {
    if (!member.isOnline) return {"离线", "Offline"};
    Text place;
    if (member.mapType == MapType::aHome) place = {"家园", "At home"};
    else if (member.mapType < MapType::openWorld) place = dungeons.has(member.mapID) ? dungeons[member.mapID].name : Text{"副本", "In a dungeon"};
    else place = mapName(member.mapID);
    if (!member.isFollow && !member.isCaptain) place += {"(暂离)", " (Away)"};
    if (member.isOnline == TeamInfo::hosted) place += {",托管", ", on autopilot"};
    return Text{"当前所在地图{0}", "{0}"}(place);
}
Text rank(bool isCaptain) { return isCaptain ? Text{"队长", "Captain"} : Text{"队员", "Member"}; }
const Text row{"{0}、{1}、{2}、{3}级", "{0}, {1}, {2}, level {3}"};
Text sayMember(const TeamInfo& member) {
    return row(rank(member.isCaptain), member.name, GetSchoolNameByModelId(member.modeId), member.level) + Text{"，", ", "} + placeOf(member);
}

Text firstDeed() {
    if (IsCaptain()) return {"升为队长", "Make captain"};
    return IsFollowTeam() ? Text{"暂时离队", "Step Away for Now"} : Text{"回到队伍", "Return"};
}
Routine OnUpCaptainButtonClick(TeamInfo member) {
    if (member.isCaptain) co_await Refuse({"你已经是队长", "You are already the captain"});
    if (!member.isOnline) co_await Refuse({"离线队员无法升为队长", "Whoever is offline can't be captain"});
    co_await CreateMakeSure(Text{"是否将{0}升为队长？", "Make {0} captain?"}(member.name));
    co_await net().ask<UpCaptain>({i32(member.id)});
}
Routine OnPleaseLeaveButtonClick(TeamInfo member) {
    if (member.isCaptain) co_await Refuse({"无法踢出自己", "You can't remove yourself"});
    co_await CreateMakeSure(Text{"是否将{0}踢出队伍?", "Kick {0} out of the team?"}(member.name));
    co_await net().ask<PleaseLeave>({i32(member.id)});
}
Routine OnExitButtonClick() {
    co_await CreateMakeSure({"是否退出队伍？", "Leave the team?"});
    co_await net().ask<ExitTeam>();
}
Routine OnApplyCaptainButtonClick() {
    auto& captain = home<Team>().TeamMemberList.at(0);
    bool isInDungeon = captain.mapType == 2 || captain.mapType == 3;
    if (isInDungeon && !IsFollowTeam()) co_await Refuse({"队长处于副本中，归队后才可申请", "The captain is in a dungeon, you can only apply after you have returned to the team"});
    co_await net().ask<ApplyUpCaptain>();
}
Routine OnCallButtonClick() {
    if (!IsCaptain()) co_await Refuse({"你不是队长", "You are not the captain"});
    co_await net().ask<CallBackTeam>();
    Msg({"已召唤队员", "The members have been called"});
}
Routine OnDisbandButtonClick() {
    if (!IsCaptain()) co_await Refuse({"你不是队长", "You are not the captain"});
    co_await CreateMakeSure({"你确定要解散队伍吗？", "Break up the team?"});
    co_await net().ask<DisbandTeam>();
}

// Who would like to join

Text sayApplicant(const TeamInfo& one) {
    static const Text presence[] = {{"离线", "Offline"}, {"托管", "On autopilot"}, {"在线", "Online"}};
    return Text{"{0}、{1}、{2}级、{3},确定可进行接受或拒绝操作", "{0}, {1}, level {2}, {3}, click to answer"}(
        one.name, GetSchoolNameByModelId(one.modeId), one.level, presence[one.isOnline > 2 ? 0 : one.isOnline]);
}
Routine OnClearButtonClick() {
    if (home<Team>().applyList.empty()) co_await Refuse({"申请列表为空", "Nobody has applied"});
    co_await CreateMakeSure({"是否清空申请列表?", "Turn all of them away?"});
    co_await net().ask<ClearApplicants>();
}

// Teams that look for somebody

Text sayTeam(const ListedTeam& team) {
    return Text{"队长、{0}、{1}、{2}级、目的地{4}、当前队伍成员数量{3}人,确定可进行操作", "Captain, {0}, {1}, level {2}, for {4}, {3} in the team, click to choose"}(
        team.captain, GetSchoolNameByModelId(team.kind), team.level, team.size, teamTargets.has(team.target) ? teamTargets[team.target].name : Text{"未知", "anything"});
}
Routine lookAt(std::optional<ListedTeam> team) {                // none: it is gone
    if (team) home<TeamFinder>().members = (co_await net().ask<TeamMembers>({team->id})).members;
}

void know(const AllTeams::Reply& told) {
    auto& teams = home<TeamFinder>().teams;
    teams.clear();
    home<TeamFinder>().isTold = true;
    for (auto& [id, target, size, captain, level, kind] : told.teams)
        if (size >> 5 <= 4) teams.push_back({id, captain, level, u8(kind), target, size >> 5});
}

class TeamLayer : public GameBase {
public:
    TeamLayer() {
        finishSound = "Sound/UI/Team";
        members();
        voice();
        teams();
        applicants();
        AddMatching(elements);
    }
    void Init() override {
        PlayAudio(finishSound);
        auto& first = isInTeam() ? *ownTeam : *otherTeams;
        if (first.size()) focus.JumpToLayer(first, 0);
        else focus.JumpToLayer(elements, isInTeam() || mayJoin() ? 0 : untold);
    }

private:
    ScreenElement *ownTeam, *otherTeams;
    int untold = 0;                                     // what stands for the others until they are known
    bool isAgreeing = false;                            // to all, one after the other

    void members() {
        auto member = elements.List({"队伍成员", "Team Members"}, []() -> auto& { return home<Team>().TeamMemberList; }, &TeamInfo::id, sayMember);
        member.Button(firstDeed, [this](const TeamInfo& member) { IsCaptain() ? run(OnUpCaptainButtonClick(member)) : comeOrGo(); });
        member.Button([] { return IsCaptain() ? Text{"请离队伍", "Remove"} : Text{"退出队伍", "Leave"}; },
            [](const TeamInfo& member) { return IsCaptain() ? OnPleaseLeaveButtonClick(member) : OnExitButtonClick(); });
        member.Button([] { return IsCaptain() ? Text{"退出队伍", "Leave"} : Text{"申请成为队长", "Ask to be captain"}; },
            [] { return IsCaptain() ? OnExitButtonClick() : OnApplyCaptainButtonClick(); });
        member.Button({"召唤队员", "Summon"}, OnCallButtonClick);
        member.Button({"解散队伍", "Disband"}, OnDisbandButtonClick);
        ownTeam = &member->When(isInTeam);
    }
    void comeOrGo() {
        if (IsFollowTeam()) net().ask<FollowTeam>({2}, [](auto&) {});
        else AutoFollowTeam(false);
        leave();
    }

    void voice() {
        const Text about{"用于队伍成员交流", "Talk live with your team"};
        auto join = [] { open("IsJoinTeamVoice"); };
        auto speak = [] { open("IsOpenTeamVoiceMic"); };
        auto isOn = [] { return false; };               // that needs a relay, which there is none of yet
        elements.Toggle({"加入队伍语音聊天", "Join Team Voice Chat"}, isOn, [=](bool) { join(); }).Detail(about);
        elements.Toggle({"打开语音聊天话筒", "Microphone on"}, isOn, [=](bool) { speak(); }).Detail(about);
        auto switching = [](auto act) {
            return [=] {
                PlayAudio("Sound/System/switch");
                act();
            };
        };
        operations[TwoFingersLeft] = operations[TwoFingersLeftII] = keys["Ctrl+F3"] = switching(join);
        operations[TwoFingersRight] = operations[TwoFingersRightII] = keys["Ctrl+F4"] = switching(speak);
    }

    void teams() {
        untold = int(elements.children.size());
        AddUntold(elements, {"队伍", "Teams"}, [] { return isInTeam() || mayJoin(); }, Fetch<AllTeams>);
        auto others = [] { return mayJoin() ? home<TeamFinder>().teams : std::vector<ListedTeam>(); };
        auto team = elements.List({"队伍", "Team"}, others, &ListedTeam::id, sayTeam);
        team.Button({"申请", "Apply"}, [this](const ListedTeam& team) {
            net().ask<ApplyForTeam>({team.id}, [](auto&) {});
            focus.JumpToLayer(*otherTeams, -1, false);
        });
        team.List({"查看队伍成员", "View Members"}, []() -> auto& { return home<TeamFinder>().members; }, &TeamMembers::Member::name,
                [](auto& member) { return row(rank(member.isCaptain), member.name, GetSchoolNameByModelId(u8(member.kind)), member.level); },
                [](auto&) {}).Before([team] { return lookAt(team.row()); });
        otherTeams = &team->When(mayJoin);
        elements.Plain([] { return Text{"当前队伍数量{0}", "{0} team{s}"}(home<TeamFinder>().teams.size()); }).When(mayJoin);
    }

    void applicants() {
        auto one = elements.List({"申请", "Applications"}, []() -> auto& { return home<Team>().applyList; }, &TeamInfo::id, sayApplicant);
        one.Button({"接受", "Accept"}, [](TeamInfo one) -> Routine { co_await net().ask<AcceptMember>({i32(one.id)}); });
        one.Button({"拒绝", "Refuse"}, [](TeamInfo one) -> Routine { co_await net().ask<RefuseMember>({i32(one.id)}); });
        one->When(isInTeam).Detail({"申请加入队伍的玩家列表", "Who would like to join"});
        elements.Button({"申请列表中依次同意申请", "Accept Them All"}, [this] { return OnAgreeAllButtonClick(); }).When(isInTeam).Enabled([this] { return !isAgreeing; });
        elements.Button({"清空申请列表", "Turn All Away"}, OnClearButtonClick).When(isInTeam);
    }
    Routine OnAgreeAllButtonClick() {
        if (home<Team>().applyList.empty()) co_await Refuse({"申请列表为空", "Nobody has applied"});
        co_await CreateMakeSure({"是否依次同意申请列表中的玩家角色直到队伍满员?", "Agree to the applicants one after the other until the team is full?"});
        isAgreeing = true;
        std::set<u32> agreed;
        for (constexpr size_t most = 4; agreed.size() < most; co_await wait(0.5)) {
            auto& all = home<Team>().applyList;
            auto next = std::ranges::find_if(all, [&](auto& one) { return !agreed.contains(one.id); });
            if (next == all.end()) break;
            agreed.insert(next->id);
            net().ask<AcceptMember>({i32(next->id)}, [](auto&) {});
        }
        isAgreeing = false;
    }
};

RoutineFor<std::unique_ptr<TeamLayer>> ask() {
    home<Team>().isSendTeamChat = false;                // what the screen asks for is no news
    home<TeamFinder>().isTold = false;
    auto own = net().ask<OwnTeam>();
    std::optional<Answer<AllTeams::Reply>> others;
    if (isAlone()) others = net().ask<AllTeams>();      // at once: a slow server is waited for once
    co_await attempt(std::move(own));
    if (isAlone()) co_await attempt(others ? std::move(*others) : net().ask<AllTeams>());
    net().ask<MatchSelect>({}, Wait::quiet);
    co_return std::make_unique<TeamLayer>();
}
}

void teamScreen(Feature& f) {
    f.screen("Team", ask);
    f.on<AllTeams>(know);
    f.on<OwnTeam>([](auto& told) {
        if (!screens().find("Team")) return;
        if (told.members.empty()) net().ask<AllTeams>({}, Wait::quiet);
        net().ask<MatchSelect>({}, Wait::quiet);
    });
}
