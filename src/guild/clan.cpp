// The gangs of the practice world, and how they live.
#include "guild/clan.hpp"

#include "common/gain.hpp"
#include "common/letters.hpp"
#include "common/messages.hpp"
#include "core/date.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "guild/buildings.hpp"
#include "guild/gangs.hpp"
#include "practice/fellows.hpp"
#include "social/chat.hpp"
#include "social/messages.hpp"

#include <algorithm>

namespace {
using std::chrono::days, std::chrono::hours, std::chrono::seconds, std::chrono::sys_seconds;
constexpr int mostDays = 60;                            // that are made up for
constexpr int fundsOfMember = 170;                      // that each brings a day
constexpr int foundingFunds = 20'000, activeWeek = 25;
constexpr int highestBuilding = 5;                      // while the gang itself grows on

int mondayOf(int day) { return day - (day + 3) % 7; }
int dayAtTen() { return int(std::chrono::floor<days>(ServerNow() - hours(10)).time_since_epoch().count()); }

// No two are alike, and each stays as it is.
int trait(u32 id, int day, int most) { return int((id * 2654435761u + u32(day) * 40503u) >> 8) % most; }

Job jobOf(Post post) {
    constexpr Job jobs[] = {Job::member, Job::beauty, Job::elder, Job::vice, Job::master};
    return jobs[size_t(post)];
}

void add(Clan& clan, const Role& role, u32 id, Job job) {
    int total = 100 + trait(id, 0, 900);
    clan.members.push_back({id, job, total / 3, trait(id, 1, 60), total, trait(id, 2, 300), OpenSince(role) - days(trait(id, 3, 200))});
}

void tellDay(Clan& clan, int day) {                     // what others did
    const Text deeds[] = {{"{0}捐献了仙石", "{0} donated Immortal Stones"}, {"{0}赶走了一伙强盗", "{0} drove off some bandits"}, {"{0}送宠物进了练功房", "{0} sent a pet to the practice room"}};
    for (int i = 0; i < 3 && !clan.members.empty(); ++i) {
        auto& who = clan.members[size_t(trait(u32(clan.gang + i), day, int(clan.members.size())))];
        clan.Tell(deeds[i](Clansman(who.id).name), sys_seconds(days(day)) + hours(2 + 4 * i));
    }
}

void settle(Clan& clan, const Role& role) {             // as it is when the role comes
    clan.day = ServerDay();
    clan.week = mondayOf(dayAtTen());
    clan.self.id = role.id;
    if (clan.self.joined == sys_seconds()) clan.self.joined = RightNow();
    if (clan.gang == Clan::founded) {
        clan.funds = foundingFunds;
        clan.buildings.fill(1);
        return;
    }
    auto& own = gangs[size_t(clan.gang - 1)];
    clan.name = own.name;
    clan.notice = own.notice;
    clan.level = own.LevelBeside(role);
    clan.funds = 15'000 * clan.level + trait(u32(clan.gang), 0, 9'000);
    clan.buildings.fill(std::clamp(clan.level - 1, 1, highestBuilding));
    clan.packs = buildingLevels[BuildingLevel::row(packHall, clan.buildings[packHall])].packs;
    for (auto& who : fellows())
        if (int(who.gang) == clan.gang) add(clan, role, who.id, jobOf(who.post));
    for (int i = 0; i < own.fillers; ++i) add(clan, role, Filler(own.firstFiller + i).id, Job::member);
    if (std::ranges::count(clan.members, Job::master, &Clan::Member::job) == 0) clan.members[0].job = Job::master;
    if (own.masterless) clan.members[0].gone = RightNow() - days(own.masterless), clan.members[0].week = 0;
    if (clan.self.job == Job::master) std::ranges::find(clan.members, Job::master, &Clan::Member::job)->job = Job::elder;

    for (int day = clan.day - 3; day < clan.day; ++day) tellDay(clan, day);
}

// A day goes by

bool ledByRole(const Clan& clan) { return clan.gang == Clan::founded || clan.self.job == Job::master; }         // or has been, by the role

void givePack(Role& role, Clan& clan) {                 // who leads another gang shares out what there is
    if (clan.self.job == Job::master || !clan.packs || clan.self.week < activeWeek) return;
    clan.self.pack = RightNow();
    SendLetter(role, ResourcePack(clan));
}

void beginWeek(Role& role, Clan& clan) {
    givePack(role, clan);
    for (auto& member : clan.members) member.week = 0;
    clan.self.week = 0;
    clan.packs = buildingLevels[BuildingLevel::row(packHall, clan.buildings[packHall])].packs;
}

void liveDay(Role& role, Clan& clan) {
    for (auto& member : clan.members) {
        int earned = member.gone == sys_seconds() ? trait(member.id, clan.day, 12) : 0;
        member.contribution += earned, member.week += earned, member.total += earned;
    }
    clan.funds += fundsOfMember * clan.Count();
    tellDay(clan, clan.day);
    if (++clan.day == mondayOf(clan.day)) beginWeek(role, clan);
}

void payUpkeep(Clan& clan) {                            // what is owed is paid as soon as there is enough
    clan.isFrozen = clan.funds < UpkeepOf(clan.level);
    if (!clan.isFrozen) clan.funds -= UpkeepOf(clan.level);
}
void keepUp(const Role& role, Clan& clan) {             // on Mondays at ten; other masters see to it in time
    if (!ledByRole(clan)) clan.funds = std::max<i64>(clan.funds, 15'000 * clan.level);
    payUpkeep(clan);
    if (!clan.isFrozen) return;
    const Text news{"维护费用不足，帮派活动冻结了", "The upkeep couldn't be paid, and the gang's activities are frozen"};
    ++clan.unpaid, clan.Tell(news);
    if (ledByRole(clan)) role.tell<Notice>({(news + Text{"。还差{0}资金，向帮派师爷捐仙石就能补上。", ". {0} more funds are needed: donate Immortal Stones at the Gang Advisor's."}(UpkeepOf(clan.level) - clan.funds)).str()});
}
void thaw(const Role& role, Clan& clan) {
    payUpkeep(clan);
    if (clan.isFrozen) return;
    const Text news{"维护费用补上了，帮派活动恢复了", "The upkeep is paid, and the gang's activities go on"};
    clan.Tell(news);
    if (ledByRole(clan)) role.tell<Notice>({news.str()});
}

void live(Role& role, Clan& clan) {
    if (!clan.day) settle(clan, role);
    for (clan.day = std::max(clan.day, ServerDay() - mostDays); clan.day < ServerDay();) liveDay(role, clan);
    for (int monday = mondayOf(dayAtTen()); clan.week < monday; clan.week = std::max(clan.week + 7, monday - mostDays)) keepUp(role, clan);
    if (clan.isFrozen) thaw(role, clan);
    if (!ledByRole(clan)) clan.level = std::max(clan.level, gangs[size_t(clan.gang - 1)].LevelBeside(role));
}
}

void Clan::keepRecords(const Shelf&) {
    if (gang < none || (gang > int(gangs.size()) && gang != founded)) *this = {};
    for (int& level : buildings) level = std::min(level, highestBuilding);         // earlier ones stood higher than there are levels
}

Clan::Member* Clan::Find(u32 role) {
    if (self.id == role) return &self;
    auto found = std::ranges::find(members, role, &Member::id);
    return found == members.end() ? nullptr : &*found;
}
bool Clan::Has(u32 fellow) const { return std::ranges::count(members, fellow, &Member::id); }
bool Clan::MayTalk(u32 fellow) const {
    auto found = std::ranges::find(members, fellow, &Member::id);
    return found != members.end() && !silenced.contains(fellow) && (!isSilent || found->job != Job::member);
}
void Clan::Tell(const Text& what, sys_seconds when) {
    events.insert(events.begin(), {when == sys_seconds() ? RightNow() : when, what});
    if (events.size() > 40) events.pop_back();
}

void Clan::Pay(i64 price) {
    if (funds < price) throw Refusal{Text{"帮派资金不足{0}，当前{1}", "That takes {0} gang funds, and there are {1}"}(price, funds)};
    funds -= price;
}

Clan& ClanOf(Role& role) {
    auto& clan = role.get<Clan>();
    if (clan.gang == Clan::none) throw Refusal{{"你还没有加入帮派", "You are in no gang"}};
    live(role, clan);
    return clan;
}

void JoinClan(Role& role, int gang, const Text& name) {
    auto& clan = role.get<Clan>() = {};
    clan.gang = gang;
    clan.name = name;
    if (gang == Clan::founded) clan.self.job = Job::master;
    role.get<Purse>().BangGong = 0;
    ClanOf(role).Tell(gang == Clan::founded ? Text{"{0}创立了帮派", "{0} founded the gang"}(role.name) : Text{"{0}加入了帮派", "{0} joined the gang"}(role.name));
}
void LeaveClan(Role& role) {
    role.get<Clan>() = {};
    role.get<Purse>().BangGong = 0;
}

void EarnContribution(Role& role, int contribution) {
    auto& clan = ClanOf(role);
    Gain(role, Currency::contribution, contribution);
    clan.self.week += contribution, clan.self.total += contribution;
}
void SayInClan(Role& role, const Text& words, u32 speaker) {
    auto all = fellows();
    auto who = std::ranges::find_if(all, [&](auto& who) { return (!speaker || who.id == speaker) && who.IsOn() && role.get<Clan>().MayTalk(who.id); });
    if (who != all.end()) role.tell<GangMessage>({i32(who->id), words.str(), serverTime(RightNow()), i16(who->kind), who->name.str(), ChatInfo::text});
}
int& SoldToGang(Role& role, int item, int stock) {
    auto& clan = ClanOf(role);
    int today = int(std::chrono::floor<days>(ServerNow() + hours(2)).time_since_epoch().count()), monday = mondayOf(today);         // the store is filled at ten in the evening
    auto& [count, day] = clan.sold[item];
    if (day < monday) count = 0, day = monday;
    for (; day < today; ++day)
        if (!clan.members.empty()) count += stock * trait(u32(item), day, 3) / 10;
    return count;
}
int KitchenGoods(Role& role) { return buildingLevels[BuildingLevel::row(kitchen, ClanOf(role).buildings[kitchen])].goods; }
void TellContribution(const Role& role, int gained) {
    role.tell<Notice>({Text{"获得{0}帮贡", "Got {0} gang contribution"}(gained).str()});
}

Fellow Clansman(u32 id) {
    auto* who = FindFellow(id);
    return who ? *who : Fellow{.id = id, .name = "?", .kind = 1, .grows = {1}};
}

GangMember AsMember(const Role& role, const Clan::Member& one) {
    auto told = [&](const std::string& name, int level, u32 presence, i64 contribution) {
        return GangMember{name, i32(one.id), u16(level), u16(one.cups), i32(contribution), u32(one.total), presence, one.job, one.pack, one.week, one.joined};
    };
    if (one.id == role.id) return told(role.name, role.level, 0, role.get<Purse>().BangGong);
    auto who = WhoIs(one.id, role);
    u32 gone = one.gone == sys_seconds() ? 0 : u32((RightNow() - one.gone).count());
    return who ? told(who->name, who->level, gone ? gone : who->away, one.contribution) : told("?", 1, 0, one.contribution);
}

Letter ResourcePack(const Clan& clan) {
    return {clan.name, {"资源包", "Resource pack"}, {"朱雀堂这周的出产，有你一份。", "Your share of what the Hall of the Red Bird has made this week."}, {{10101, 5}, {10111, 3}, {12302, 10}}, 5'000};
}
