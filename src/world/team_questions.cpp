// What players ask each other about teams, and what comes of it.
#include "common/people.hpp"
#include "common/unasked.hpp"
#include "core/prefs.hpp"
#include "core/speech.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "world/team.hpp"
#include "world/team_messages.hpp"

namespace {
void OnGetTeamInvite(const TeamInvite::Reply& asked) {
    if (!asked.player) return;
    std::string name = Tamed(asked.name);
    if (screens().find("Question")) return Msg(Text{"{0}邀请你加入队伍", "{0} invites you to join the team"}(name));           // during the quiz there is no time for more
    AskedBy(u32(asked.player), {Text{"{0}邀请你加入队伍，是否同意？", "{0} invites you to join the team, do you agree?"}(name)},
        [asked](bool agrees) { net().tell<AnswerTeamInvite>({asked.team, asked.player, u8(agrees ? 1 : 2)}); });
}
void OnGetIsAcceptTeam(const TeamInviteAnswered::Reply& told) {
    if (told.name == home().RoleName) return;
    bool agrees = told.answer == 1;
    Msg(Text(Tamed(told.name)) + (agrees ? Text{"接受了邀请", " accepted the invitation"} : Text{"拒绝了邀请", " refused the invitation"}));
    if (agrees) GetTeamList();
}

void OnApply(const TeamApplication::Reply& told) {
    std::string name = Tamed(told.name);
    if (prefs().IsTeamApplyAsk)
        AskedBy(told.player, {Text{"{0}申请加入队伍，是否接受", "{0} would like to join the team. Accept?"}(name), 0, {"接受", "Accept"}, {"拒绝", "Refuse"}, {"暂不处理", "Ignore"}},
            [player = i32(told.player)](bool accepts) {
                if (accepts) net().ask<AcceptMember>({player}, [](auto&) {});
                else net().ask<RefuseMember>({player}, [](auto&) {});
            });
    else Mention(Text{"{0}申请加入队伍", "{0} applies to join the team"}(name), {}, [player = told.player, lists = home<Team>().lists] {
        auto& team = home<Team>();
        return team.lists == lists || std::ranges::count(team.applyList, player, &TeamInfo::id);          // else he has his answer
    });
    if (screens().find("Team")) GetTeamList();
}

void OnApplyUpCaptainNotice(const ApplyUpCaptainNotice::Reply& told) {
    AskedBy(0, {Text{"队员{0}申请成为队长，你确定要同意吗？", "{0} asks to be captain. Agree?"}(Tamed(told.name)), 0, {"确定", "Confirm"}, {"取消", "Cancel"}},
        [](bool agrees) { net().tell<AgreeUpCaptain>({agrees}); });
}
}

void teamQuestions(Feature& f) {
    f.on<TeamInvite>(OnGetTeamInvite);
    f.on<TeamInviteAnswered>(OnGetIsAcceptTeam);
    f.on<TeamApplication>(OnApply);
    f.on<ApplyUpCaptainNotice>(OnApplyUpCaptainNotice);
    f.on<UpCaptainRefused>([](auto& told) {
        Msg(Text{"{0}拒绝您申请成为队长的请求", "{0} would rather stay captain"}(Tamed(told.captain)));
    });
    f.on<ApplyUpCaptain>([](auto&) { Msg({"已提交申请", "You have applied"}); });
    f.on<ApplyForTeam>([](auto&) { Msg({"已提交申请", "You have applied"}); });
    f.on<TeamApplicants>([](auto& told) {
        auto& all = home<Team>().applyList;
        all.clear();
        for (auto& one : told.all) all.push_back({u32(one.player), Tamed(one.name), one.level, u8(one.kind), one.presence});
    });
    f.on<RefuseMember>([](auto&) { GetTeamList(); });
    f.on<ClearApplicants>([](auto&) { GetTeamList(); });
    f.on<ExitTeam>([](auto&) { GetTeamList(); });
    f.door("JoinTeam", [](u32 player) -> Routine {
        co_await net().ask<JoinTeam>({i32(player)});
        Msg({"加入队伍成功", "You are in the team"});
    });
}
