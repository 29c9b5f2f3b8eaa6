// Who would like to go somewhere is brought together with others: with a team that looks for members, else with fellows who are free.
#include "common/messages.hpp"
#include "core/chance.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "practice/fellows.hpp"
#include "practice/stay.hpp"
#include "world/parties.hpp"

#include <algorithm>

namespace {
struct Aim { int id, most, level; };
Table<Aim> aims{"TeamAuto", {"ID", "MaxNumber", "MinLv"}};

struct Wish {                                           // to be brought together with others
    int target = 0;
    bool leads = false;
    std::weak_ptr<void> search = {};                    // as long as it goes on
};

Routine match(u32 id, std::shared_ptr<void> search) {
    co_await wait(6);
    co_await until([id, end = gameTime() + 60] { return PlayedRole(id) || gameTime() > end; });          // a lost connection doesn't end it
    auto* role = PlayedRole(id);
    if (!role || role->get<Wish>().search.lock() != search) co_return;
    auto& wish = role->get<Wish>();
    auto& parties = Parties::instance();
    auto& aim = aims[wish.target];
    auto* party = parties.of(id);
    if (party && party->captain() != id) co_return;     // he has joined one meanwhile
    auto fits = [&](const Party& other) { return other.isStanding && other.target == aim.id && other.members.size() < Party::most; };
    if (auto other = std::ranges::find_if(parties.all, fits); !party && !wish.leads && other != parties.all.end()) co_return Join(*other, *role);
    bool isNew = !party;
    if (isNew) party = &parties.found(id);
    party->target = aim.id;
    size_t before = party->members.size();
    std::vector<Fellow> all(fellows().begin(), fellows().end());
    std::rotate(all.begin(), all.begin() + Any(int(all.size())), all.end());           // not always the same ones, but friends before others
    std::ranges::stable_partition(all, [role](auto& who) { return Closeness(*role, who.id) >= friendly; });
    if (!wish.leads) std::ranges::stable_partition(all, [](auto& who) { return WalksAbout(who.id); });      // one of them leads
    for (auto& who : all) {
        if (int(party->members.size()) >= std::min(3, aim.most)) break;
        int level = who.LevelBeside(*role);
        if (!IsFree(who) || level < aim.level || std::abs(level - role->level) > 15) continue;
        parties.join(*party, who.id);
        party->followers.insert(who.id);
    }
    bool isAlone = party->members.size() == before;
    if (isAlone) role->tell<Notice>({Text{"现在没有人同路。叫个认识的人，或晚些再找。", "Nobody is going that way now. Ask somebody you know, or try again later."}.str()});
    if (isNew && !wish.leads) {
        if (isAlone) {                                  // it was only made for those who would come
            parties.leave(id);
            co_return role->tell<OwnTeam>({});
        }
        if (auto leader = std::ranges::find_if(party->members, WalksAbout); leader != party->members.end()) co_return Lead(*party, *leader);
    }
    TellMembers(*party);
}
}

int LowestLevel(const Party& party) { return aims.has(party.target) ? aims[party.target].level : 0; }

void partyMatching(Feature& f) {
    f.practice<AllTeams>([](auto&, Role& role) {
        AllTeams::Reply all;
        for (auto& party : Parties::instance().all)
            if (auto who = WhoIs(party.captain(), role); who && party.target && party.members.size() < Party::most)
                all.teams.push_back({party.id, u8(party.target), u8(party.members.size() << 5), who->name, u16(who->level), u16(who->kind)});
        return all;
    });
    f.practice<TeamMembers>([](auto& asked, Role& role) {
        TeamMembers::Reply all;
        auto* party = Parties::instance().find(asked.team);
        if (!party) throw Refusal{{"队伍已经解散", "The team is no longer there"}};
        for (u32 id : party->members)
            if (auto who = WhoIs(id, role)) all.members.push_back({who->name, u16(who->level), id == party->captain(), u16(who->kind)});
        return all;
    });
    f.practice<MatchSelect>([](auto&, Role& role) -> MatchSelect::Reply {
        auto& wish = role.get<Wish>();
        if (wish.search.expired()) return {};           // what the player chooses next is up to him
        return {u8(wish.target), u8(wish.leads ? 1 : 2), true};
    });
    f.practice<MatchTeam>([](auto& asked, Role& role) {
        if (!aims.has(asked.target)) throw Refusal{{"请选择目的地", "Choose a destination"}};
        if (role.level < aims[asked.target].level) throw Refusal{Text{"{0}级才能去那里", "You can go there from level {0} on"}(aims[asked.target].level)};
        auto search = std::make_shared<bool>();
        role.get<Wish>() = {asked.target, asked.job == 1, search};
        practice().run(match(role.id, search).asLongAs(ItStays(role)));
    });
    f.practice<CancelMatch>([](auto&, Role& role) { role.get<Wish>().search.reset(); });
}
