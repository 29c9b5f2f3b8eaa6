// The practice world's half of running a gang. Who may do what is the same rule on both sides.
#include "common/gain.hpp"
#include "common/messages.hpp"
#include "core/clock.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "guild/buildings.hpp"
#include "guild/clan.hpp"
#include "guild/messages.hpp"
#include "items/bag.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"
#include "practice/sayings.hpp"
#include "social/messages.hpp"

#include <algorithm>

namespace {
constexpr int mailsAWeek = 3;

Clan& with(Right right, Role& role) {
    auto& clan = ClanOf(role);
    if (!May(clan.self.job, right)) throw Refusal{notAllowed};
    return clan;
}
Clan::Member& with(GangDeed deed, u32 member, Role& role) {
    auto& clan = ClanOf(role);
    auto* one = clan.Find(member);
    if (!one) throw Refusal{{"对方已经不在帮派里了", "They are not in the gang any more"}};
    if (!May(clan.self.job, deed, one->job, member == role.id)) throw Refusal{notAllowed};
    return *one;
}
Text nameOf(const Clan::Member& one, const Role& role) { return one.id == role.id ? Text(role.name) : Clansman(one.id).name; }

// For all

GangInfo::Reply info(const GangInfo::Request&, Role& role) {
    if (!role.get<Clan>().gang) return {};
    auto& clan = ClanOf(role);
    int mails = mailsAWeek - role.get<Limits>().thisWeek("gang mails");
    return {clan.name.str(), std::to_string(clan.gang), u8(clan.level), u16(buildingLevels[clan.level].capacity), u32(clan.funds), clan.notice.str(), u8(clan.unpaid), {}, u16(mails)};
}

MemberIds::Reply allMembers(const MemberIds::Request&, Role& role) {
    auto& clan = ClanOf(role);
    MemberIds::Reply reply{{{i32(role.id)}}};
    for (auto& member : clan.members) reply.members.push_back({i32(member.id)});
    return reply;
}
GangMembers::Reply someMembers(const GangMembers::Request& asked, Role& role) {
    auto& clan = ClanOf(role);
    GangMembers::Reply reply;
    for (i32 id : asked.roles)
        if (auto* member = clan.Find(u32(id))) reply.members.push_back(AsMember(role, *member));
    return reply;
}

RenameGang::Reply nameAnew(const RenameGang::Request& asked, Role& role) {
    auto& clan = ClanOf(role);
    std::string name = trimmed(asked.name);
    if (clan.self.job != Job::master) throw Refusal{notAllowed};
    if (name.empty() || length(name) > 5) throw Refusal{{"名称要有1到5个字", "A name has 1 to 5 characters"}};
    TellGains(role, role.get<Bag>().Spend(renameCard, RenameGang::cards));
    clan.name = name;
    clan.Tell(Text{"帮派改名为{0}", "The gang is called {0} now"}(name));
    return {name, Balance(Currency::immortalStones, role)};
}

void announce(const SetGangNotice::Request& asked, Role& role) {
    if (length(asked.notice) > 150) throw Refusal{{"公告最多150字", "A notice has 150 characters at most"}};
    with(Right::write, role).notice = asked.notice;
}

Routine confirm(u32 master) {                           // somebody has read it
    co_await wait(12);
    if (auto* role = PlayedRole(master)) SayInClan(*role, {"信收到了，我去喊其他人。", "Read it. I'll tell the others."});
}

MailToAll::Reply mail(const MailToAll::Request&, Role& role) {
    with(Right::write, role);
    int& sent = role.get<Limits>().thisWeek("gang mails");
    if (sent >= mailsAWeek) throw Refusal{{"本周群发邮件次数已用完", "No more letters to all this week"}};
    practice().run(confirm(role.id));
    return {u16(mailsAWeek - ++sent)};
}

void ban(const BanChat::Request& asked, Role& role) {
    auto& clan = with(Right::ban, role);
    if (asked.role == 0) {
        clan.isSilent = asked.isBanned;
        role.tell<Notice>({(asked.isBanned ? Text{"帮派频道安静了，只有帮花以上能说话。", "The gang's chat is quiet. Only beauties and higher posts can speak."}
                                           : Text{"帮派频道又开了，大家都能说话。", "The gang's chat is open to everybody again."}).str()});
    }
    else if (asked.isBanned) clan.silenced.insert(u32(asked.role));
    else clan.silenced.erase(u32(asked.role));
}

// Who wants to join

Applicants::Reply applicants(const Applicants::Request&, Role& role) {
    Applicants::Reply reply;
    for (auto& [id, since] : with(Right::accept, role).applicants) {
        Fellow who = Clansman(id);
        reply.applicants.push_back({id, who.name.str(), u16(who.LevelBeside(role)), 0, u16(who.kind), u8(who.kind % 2), since});
    }
    return reply;
}

Routine greet(u32 master, u32 newcomer) {
    co_await wait(6);
    if (auto* role = PlayedRole(master); role && role->get<Clan>().Has(newcomer)) SayInClan(*role, AnswerOf(*role, *FindFellow(newcomer), "hello"), newcomer);
}

DecideOnApplicant::Reply decide(const DecideOnApplicant::Request& asked, Role& role) {
    auto& clan = with(Right::accept, role);
    auto one = std::ranges::find(clan.applicants, u32(asked.role), &Clan::Applicant::id);
    if (one == clan.applicants.end()) throw Refusal{{"对方已经取消申请", "They don't want to join any more"}};
    if (asked.agrees == 1) {
        if (clan.Count() >= buildingLevels[clan.level].capacity) throw Refusal{{"帮派成员已满", "The gang is full"}};
        clan.members.push_back({.id = one->id, .joined = RightNow()});
        clan.Tell(Text{"{0}加入了帮派", "{0} joined the gang"}(Clansman(one->id).name));
        practice().run(greet(role.id, one->id));
    }
    else clan.refused.insert(one->id);
    clan.applicants.erase(one);
    return {asked.role, asked.agrees};
}

// Posts

Appoint::Reply appoint(const Appoint::Request& asked, Role& role) {
    auto& one = with(GangDeed::appoint, u32(asked.role), role);
    auto& clan = ClanOf(role);
    auto& level = buildingLevels[clan.level];
    const std::map<Job, int> posts{{Job::vice, 1}, {Job::elder, level.elders}, {Job::elite, level.elites}, {Job::beauty, 1}, {Job::member, 1'000'000}};
    auto post = posts.find(Job(asked.job));
    if (post == posts.end()) throw Refusal{{"没有这个职务", "There is no such post"}};
    auto& [job, most] = *post;
    if (std::ranges::count(clan.members, job, &Clan::Member::job) >= most) throw Refusal{{"这个职务已经满员", "That post is taken"}};
    one.job = job;
    clan.Tell(Text{"{0}成为{1}", "{0} became {1}"}(nameOf(one, role), JobToString(job)));
    return {asked.role, job};
}

Dismiss::Reply dismiss(const Dismiss::Request& asked, Role& role) {
    auto& one = with(GangDeed::dismiss, u32(asked.role), role);
    auto& clan = ClanOf(role);
    clan.Tell(Text{"{0}被请离帮派", "{0} was sent away"}(nameOf(one, role)));
    std::erase_if(clan.members, [&](auto& each) { return each.id == u32(asked.role); });
    return {asked.role};
}

TransferGang::Reply transfer(const TransferGang::Request&, Role& role) {
    auto& clan = ClanOf(role);
    auto vice = std::ranges::find(clan.members, Job::vice, &Clan::Member::job);
    if (clan.self.job != Job::master) throw Refusal{notAllowed};
    if (vice == clan.members.end()) throw Refusal{{"没有副帮主", "There is no deputy"}};
    if (role.get<Limits>().thisWeek("gang transfers")++) throw Refusal{{"每周只能禅让1次帮主", "The gang can only be handed over once a week"}};
    clan.self.job = Job::member;
    vice->job = Job::master;
    clan.Tell(Text{"{0}成为帮主", "{0} became the leader"}(Clansman(vice->id).name));
    return {i32(vice->id), i32(role.id)};
}

ResignPost::Reply resign(const ResignPost::Request&, Role& role) {
    auto& self = with(GangDeed::resign, role.id, role);
    return {std::exchange(self.job, Job::member), Job::member};
}
void quit(const QuitGang::Request&, Role& role) {
    with(GangDeed::leave, role.id, role);
    LeaveClan(role);
}

// Resource packs: one a week for each

void pack(Role& role, Clan& clan, Clan::Member& to) {
    --clan.packs;
    to.pack = RightNow();
    if (to.id == role.id) SendLetter(role, ResourcePack(clan));
}
int weekOf(std::chrono::system_clock::time_point time) {            // from Sunday to Saturday
    using namespace std::chrono;
    auto day = floor<days>(time + hours(8));
    return int((day - (weekday(day) - Sunday)).time_since_epoch().count());
}
bool isServed(const Clan::Member& one) { return weekOf(one.pack) == weekOf(platform().now()); }

GivePack::Reply give(const GivePack::Request& asked, Role& role) {
    auto& one = with(GangDeed::share, u32(asked.role), role);
    auto& clan = ClanOf(role);
    if (!clan.packs) throw Refusal{{"资源包没有剩余了", "No resource packs left"}};
    if (isServed(one)) throw Refusal{Text{"{0}本周已经领过了", "{0} has had one this week"}(nameOf(one, role))};
    pack(role, clan, one);
    return {u32(asked.role), 1, u16(clan.packs)};
}

GivePacks::Reply giveAll(const GivePacks::Request&, Role& role) {
    with(GangDeed::shareWithAll, role.id, role);
    auto& clan = ClanOf(role);
    std::vector<Clan::Member*> all{&clan.self};
    for (auto& member : clan.members) all.push_back(&member);
    std::ranges::stable_sort(all, std::greater(), &Clan::Member::week);
    GivePacks::Reply reply;
    for (auto* member : all)
        if (clan.packs && !isServed(*member)) pack(role, clan, *member), reply.members.push_back({member->id});
    reply.left = i16(clan.packs);
    return reply;
}
}

void gangOffice(Feature& f) {
    f.practice<GangInfo>(info);
    f.practice<MemberIds>(allMembers);
    f.practice<GangMembers>(someMembers);
    f.practice<RenameGang>(nameAnew);
    f.practice<SetGangNotice>(announce);
    f.practice<MailToAll>(mail);
    f.practice<BanChat>(ban);
    f.practice<Applicants>(applicants);
    f.practice<DecideOnApplicant>(decide);
    f.practice<ClearApplications>([](auto&, Role& role) { with(Right::accept, role).applicants.clear(); });
    f.practice<Appoint>(appoint);
    f.practice<Dismiss>(dismiss);
    f.practice<TransferGang>(transfer);
    f.practice<ResignPost>(resign);
    f.practice<QuitGang>(quit);
    f.practice<PacksLeft>([](auto&, Role& role) { return PacksLeft::Reply{i16(ClanOf(role).packs)}; });
    f.practice<GivePack>(give);
    f.practice<GivePacks>(giveAll);
}
