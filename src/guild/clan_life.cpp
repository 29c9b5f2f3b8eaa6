// What the others in a gang do while its role plays: they apply, and whoever is active brings in contribution.
#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/messages.hpp"
#include "core/clock.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "guild/activities.hpp"
#include "guild/clan.hpp"
#include "guild/messages.hpp"
#include "guild/rivals.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"
#include "social/chat.hpp"
#include "social/messages.hpp"

#include <algorithm>

namespace {
constexpr int mostWaiting = 8;
constexpr int perDay = 25;                              // contribution for what one does anyway

// First the fellows who have no gang, then strangers, then those whose gangs are small.
std::vector<u32> guildless(const Clan& clan) {
    std::vector<u32> all;
    for (auto& who : fellows())
        if (who.gang == Gang::none) all.push_back(who.id);
    for (auto [first, last] : {std::pair{94, 100}, {84, 94}, {60, 76}})
        for (int filler = first; filler < last && (clan.gang == Clan::founded || first == 94); ++filler) all.push_back(Filler(filler).id);
    return all;
}

void apply(Role& role, Clan& clan) {
    if (!May(clan.self.job, Right::accept) || clan.applicants.size() >= mostWaiting || RightNow() < clan.next) return;
    for (u32 id : guildless(clan)) {
        if (clan.Find(id) || std::ranges::count(clan.applicants, id, &Clan::Applicant::id) || clan.refused.contains(id)) continue;
        clan.applicants.push_back({id, RightNow()});
        clan.next = RightNow() + std::chrono::minutes(clan.Count() < 5 ? 1 : 8);
        return role.tell<SomebodyApplies>({Clansman(id).name.str()});
    }
}

// How much more there is of it than seconds ago. What one did before one was a member is seen, too, but doesn't count.
int more(Role& role, const std::string& what, int now) { return now - std::exchange(role.get<Limits>().today(what), now); }
bool isMember(const Role& role) { return role.get<Clan>().gang; }

void contribute(Role& role) {                           // a point of activity is one for the gang
    int points = more(role, "gang activity", std::min(perDay, ActivityToday(role)));
    if (points <= 0 || !isMember(role)) return;
    int& earned = role.get<Limits>().today("gang contribution");
    earned += points;
    EarnContribution(role, points);
    if (earned == perDay) role.tell<Notice>({Text{"今天你替帮派攒了{0}帮贡。", "Today you have earned {0} gang contribution."}(perDay).str()});
}

// Who does much for a gang of others is given a post there.
void promote(Role& role) {
    auto& clan = ClanOf(role);
    auto& self = clan.self;
    constexpr int forElite = 150, forElder = 600;
    Job next = self.job == Job::member && self.total >= forElite ? Job::elite : self.job == Job::elite && self.total >= forElder ? Job::elder : Job::none;
    if (clan.gang == Clan::founded || next == Job::none) return;
    self.job = next;
    clan.Tell(Text{"{0}成为{1}", "{0} is {1} now"}(role.name, JobToString(next)));
    role.tell<Appoint>({i32(role.id), next});
}

// What a day's work brings beside its own pay: while the gang celebrates, and where it holds the territory.
bool celebrates(Role& role) { return Runs(role, celebration) && RightNow() > ClanOf(role).self.joined + std::chrono::days(7); }
const struct { Hours::Row row; int reward, territory; bool onlyAll = false; } extras[] = {
    {Hours::exorcism, 257, 0},                          // while it celebrates
    {Hours::exorcism, 258, 8}, {Hours::treasureMaps, 259, 9, true}, {Hours::bounties, 260, 10},
};
void addExtras(Role& role) {
    for (auto& [row, reward, territory, onlyAll] : extras) {
        int done = TimesToday(role, row);
        if (!more(role, "gang extra " + std::to_string(reward), done) || !isMember(role) || (onlyAll && done < MostToday(row))) continue;
        if (!(territory ? HoldsTerritory(role, territory) : celebrates(role))) continue;
        GiveReward(role, reward);
        role.tell<Notice>({(territory ? Text{"{0}是帮派的领地。", "{0} is your gang's territory."}(maps[territory].name) : Text{"帮派在庆祝。", "Your gang celebrates."}).str()});
    }
}

// Who forgets no name asks those in who are on their own.
struct Invited { bool isDone = false; };
constexpr int wanted = 15, whoAsks = 900'002;
Routine invite(u32 id) {
    co_await wait(90);
    auto found = practice().roles.find(id);
    if (found == practice().roles.end() || found->second.get<Clan>().gang || !found->second.visit || found->second.get<Invited>().isDone) co_return;
    Fellow who = Clansman(whoAsks);
    found->second.get<Invited>().isDone = true;
    found->second.tell<PersonalMessage>({i32(who.id), Text{"听雨楼今晚生火，我给你留了位子。写个申请来吧。", "The Rain Listeners light a fire tonight, and I've kept you a seat. Write to us and come."}.str(),
        serverTime(RightNow()), i16(who.kind), who.name.str(), ChatInfo::text});
}

Routine live() {
    for (;; co_await wait(5))
        for (auto& visit : practice().visits) {
            if (!visit.role) continue;
            contribute(*visit.role);
            addExtras(*visit.role);
            if (!isMember(*visit.role)) continue;
            apply(*visit.role, ClanOf(*visit.role));
            promote(*visit.role);
        }
}
}

void gangLife(Feature&) {
    practice().run(live());
    practice().grown.push_back([](Role& role) {
        if (role.level >= wanted && !isMember(role) && !role.get<Invited>().isDone) practice().run(invite(role.id));
    });
}
