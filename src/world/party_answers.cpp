// What the practice world answers about teams. Its players come along whenever they are free, and ask to be taken along.
#include "world/parties.hpp"

#include "battle/training.hpp"
#include "common/people.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "practice/fellows.hpp"

#include <algorithm>

namespace {
constexpr u32 captainOfAll = 900'001, healer = 900'002, silent = 900'027;

// Coming and going

void leave(u32 who) {
    auto* party = Parties::instance().of(who);
    if (!party) return;
    auto others = party->members;
    Parties::instance().leave(who);
    for (u32 id : others)
        if (auto* role = FindRole(id); role && id != who) role->tell<OwnTeam>(TeamOf(*role));
}
Party& partyLedBy(const Role& role) {
    auto* party = Parties::instance().of(role.id);
    if (!party || party->captain() != role.id) throw Refusal{{"你不是队长", "You are not the captain"}};
    return *party;
}

// What fellows answer

Routine considerInvitation(u32 id, const Fellow& who) {
    co_await wait(2);
    auto* role = FindRole(id);
    if (!role || !role->visit) co_return;
    auto& parties = Parties::instance();
    auto* party = parties.of(id);
    bool comes = IsFree(who) && (!party || party->members.size() < Party::most);
    if (comes) {
        if (!party) party = &parties.found(id);
        parties.join(*party, who.id);
        party->followers.insert(who.id);
        TeamOf(*role);
    }
    role->tell<TeamInviteAnswered>({who.name.str(), u8(comes ? 1 : 2)});
}
Routine considerApplicant(u32 id, std::string team) {
    co_await wait(2);
    auto* role = FindRole(id);
    auto* party = Parties::instance().find(team);
    if (party) std::erase(party->applicants, id);
    if (!role || !role->visit || !party || Parties::instance().of(id)) co_return;
    auto* captain = FindFellow(party->captain());
    if (!captain) co_return;                            // somebody else leads it by now
    int level = LowestLevel(*party);
    if (role->level >= level && party->members.size() < Party::most) Join(*party, *role);
    else Whisper(*role, *captain, level > role->level ? Text{"路还远，{0}级再来找我。", "It's a long way yet. Find me at level {0}."}(level) : Text{"人满了，下次早点来。", "We are full. Come earlier next time."});
}
Routine considerCaptaincy(u32 id) {
    co_await wait(2);
    auto* role = FindRole(id);
    auto* party = Parties::instance().of(id);
    if (!role || !party) co_return;
    auto* captain = FindFellow(party->captain());
    if (!captain) co_return;
    party->isStanding ? role->tell<UpCaptainRefused>({captain->name.str()}) : Lead(*party, id);            // a standing one is his own
}

void apply(Role& role, Party& party) {
    if (Parties::instance().of(role.id)) throw Refusal{{"你已经有队伍了", "You are in a team already"}};
    if (std::ranges::count(party.applicants, role.id)) throw Refusal{{"已经申请过了", "You have applied already"}};
    party.applicants.push_back(role.id);
    if (auto* captain = FindRole(party.captain())) captain->tell<TeamApplication>({role.id, role.name});
    else practice().run(considerApplicant(role.id, party.id));
}

void invite(const InviteToTeam::Request& asked, Role& role) {
    auto& parties = Parties::instance();
    u32 id = u32(asked.player);
    auto who = WhoIs(id, role);
    if (!who || id == role.id) throw Refusal{{"没有这个玩家", "There is no such player"}};
    if (who->away) throw Refusal{{"对方不在线", "They are not online"}};
    auto *theirs = parties.of(id), *mine = parties.of(role.id);
    if (theirs && !mine) return apply(role, *theirs);
    if (theirs) throw Refusal{{"对方已经有队伍了", "They are in a team already"}};
    if (mine && mine->members.size() >= Party::most) throw Refusal{{"队伍人数已满", "The team is full"}};
    if (auto* fellow = FindFellow(id)) return practice().run(considerInvitation(role.id, *fellow));
    if (auto* other = FindRole(id)) other->tell<TeamInvite>({role.name, (mine ? *mine : parties.found(role.id)).id, i32(role.id)});
}
void answerInvitation(const AnswerTeamInvite::Request& answer, Role& role) {
    auto* party = Parties::instance().find(answer.team);
    auto* asker = FindRole(u32(answer.player));
    if (!party || !party->has(u32(answer.player))) throw Refusal{{"队伍已经解散", "The team is no longer there"}};
    if (answer.answer == 1) Join(*party, role);
    if (asker) asker->tell<TeamInviteAnswered>({role.name, answer.answer});
    if (answer.answer != 1 && party->members.size() == 1 && !party->isStanding) Parties::instance().leave(party->captain());
}

// The captain's part

void accept(u32 id, Role& role) {
    auto& party = partyLedBy(role);
    if (!std::erase(party.applicants, id)) throw Refusal{{"申请已经失效", "This application is no longer there"}};
    auto* fellow = FindFellow(id);
    if (Parties::instance().of(id) || (fellow && !fellow->IsOn())) return TellMembers(party);
    if (party.members.size() >= Party::most) throw Refusal{{"队伍人数已满", "The team is full"}};
    Parties::instance().join(party, id);
    if (fellow) party.followers.insert(id);
    TellMembers(party);
}
void promote(u32 id, Role& role) {
    auto& party = partyLedBy(role);
    if (!party.has(id)) throw Refusal{{"对方不在队伍中", "They are not in the team"}};
    if (auto* fellow = FindFellow(id); fellow && !WalksAbout(id)) throw Refusal{Text{"{0}说：还是你带路吧", "{0} would rather have you lead"}(fellow->name)};
    Lead(party, id);
}
void callBack(Role& role) {
    auto& party = partyLedBy(role);
    for (u32 id : party.members)
        if (auto* other = FindRole(id); other && id != role.id) other->tell<CallBackTeam>({MapType::openWorld, role.map});
}

// Who goes is missed after a while; who leads others is asked to take somebody along.
Routine live() {
    constexpr double patience = 60, lonely = 45;
    std::map<u32, double> goneSince;
    std::map<std::string, double> since;                // by party; asked once
    for (;; co_await wait(5)) {
        std::vector<u32> gone;
        for (auto& party : Parties::instance().all) {
            for (u32 id : party.members) {
                auto* role = FindRole(id);
                auto* fellow = FindFellow(id);
                bool isThere = fellow ? party.isStanding || fellow->IsOn() : role && role->visit;
                if (isThere) goneSince.erase(id);
                else if (gameTime() > goneSince.try_emplace(id, gameTime()).first->second + patience) gone.push_back(id);
            }
            auto* captain = FindRole(party.captain());
            if (!captain || !captain->visit || !captain->account || captain->get<Training>().arena || party.members.size() == Party::most) continue;
            double& begun = since.try_emplace(party.id, gameTime()).first->second;
            auto who = std::ranges::find_if(fellows(), IsFree);
            if (gameTime() < begun + lonely || who == fellows().end()) continue;
            begun = std::numeric_limits<double>::infinity();
            party.applicants.push_back(who->id);
            captain->tell<TeamApplication>({who->id, who->name.str()});
        }
        for (u32 id : gone) goneSince.erase(id), leave(id);
    }
}
}

void partyAnswers(Feature& f) {
    auto parties = std::make_shared<Parties>();
    parties->all.push_back({.id = "road", .members = {captainOfAll, silent}, .followers = {silent}, .target = 1, .isStanding = true});
    parties->all.push_back({.id = "gates", .members = {healer}, .target = 3, .isStanding = true});
    practice().run([](std::shared_ptr<Parties>) -> Routine { co_await live(); }(parties));

    f.practice<FollowTeam>([](auto& asked, Role& role) {
        auto* party = Parties::instance().of(role.id);
        if (!party) return;
        asked.follow == 1 ? void(party->followers.insert(role.id)) : void(party->followers.erase(role.id));
        TellMembers(*party, role.id);                   // it asks by itself
    });
    f.practice<InviteToTeam>(invite);
    f.practice<AnswerTeamInvite>(answerInvitation);
    f.practice<AcceptMember>([](auto& asked, Role& role) { accept(u32(asked.player), role); });
    f.practice<RefuseMember>([](auto& asked, Role& role) { std::erase(partyLedBy(role).applicants, u32(asked.player)); });
    f.practice<ClearApplicants>([](auto&, Role& role) { partyLedBy(role).applicants.clear(); });
    f.practice<ExitTeam>([](auto&, Role& role) { leave(role.id); });
    f.practice<UpCaptain>([](auto& asked, Role& role) { promote(u32(asked.player), role); });
    f.practice<PleaseLeave>([](auto& asked, Role& role) {
        if (!partyLedBy(role).has(u32(asked.player)) || u32(asked.player) == role.id) throw Refusal{{"对方不在队伍中", "They are not in the team"}};
        leave(u32(asked.player));
        if (auto* other = FindRole(u32(asked.player))) other->tell<PleaseLeave>({});
    });
    f.practice<DisbandTeam>([](auto&, Role& role) {
        auto members = partyLedBy(role).members;
        std::erase_if(Parties::instance().all, [&](auto& party) { return party.members == members; });
        for (u32 id : members)
            if (auto* other = FindRole(id); other && id != role.id) other->tell<DisbandTeam>({});
    });
    f.practice<CallBackTeam>([](auto&, Role& role) { callBack(role); });
    f.practice<ApplyUpCaptain>([](auto&, Role& role) {
        auto* party = Parties::instance().of(role.id);
        if (!party) throw Refusal{phrases[Phrase::hasNoTeam].text};
        party->wouldLead = role.id;
        if (auto* captain = FindRole(party->captain())) captain->tell<ApplyUpCaptainNotice>({role.name});
        else practice().run(considerCaptaincy(role.id));
    });
    f.practice<AgreeUpCaptain>([](auto& answer, Role& role) {
        u32 who = std::exchange(partyLedBy(role).wouldLead, 0);
        if (answer.agrees) promote(who, role);
        else if (auto* other = FindRole(who)) other->tell<UpCaptainRefused>({role.name});
    });
    f.practice<JoinTeam>([](auto& asked, Role& role) {
        auto* party = Parties::instance().of(u32(asked.player));
        if (!party) throw Refusal{{"对方没有队伍", "They are in no team"}};
        if (Parties::instance().of(role.id)) throw Refusal{{"你已经有队伍了", "You are in a team already"}};
        Join(*party, role);
    });
    f.practice<ApplyForTeam>([](auto& asked, Role& role) {
        auto* party = Parties::instance().find(asked.team);
        if (!party) throw Refusal{{"队伍已经解散", "The team is no longer there"}};
        apply(role, *party);
    });
}
