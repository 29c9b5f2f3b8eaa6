// Where a gang fights, nobody of the practice world's is alone: two come along and talk, and all hear how it stands.
#include "guild/comrades.hpp"

#include "battle/training.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "guild/rivals.hpp"
#include "practice/sayings.hpp"
#include "world/parties.hpp"

namespace {
std::vector<u32> comradesOf(Role& role) {              // each day others
    constexpr size_t most = 2;
    auto all = fellows();
    std::vector<u32> some;
    for (size_t i = 0; i < all.size() && some.size() < most; ++i)
        if (auto& who = all[(size_t(ServerDay()) + i) % all.size()]; who.IsOn() && ClanOf(role).Has(who.id)) some.push_back(who.id);
    return some;
}
void talk(Role& role) {
    for (u32 id : comradesOf(role))
        if (auto words = RemarkOf(role, *FindFellow(id), "field", Chatter::near); !words.empty())
            role.tell<Notice>({Text{"{0}说：{1}", "{0} says: {1}"}(FindFellow(id)->name, words).str()});
}

Text standing(int ours, int theirs) {
    if (ours == theirs) return {"现在打平", "It's even"};
    return ours > theirs ? Text{"我们领先", "We're ahead"} : Text{"我们落后", "We're behind"};
}
Routine liveOnTheField() {
    std::map<u32, std::pair<int, int>> told;            // by role
    for (;; co_await wait(2))
        for (auto& visit : practice().visits) {
            auto* role = visit.role;
            if (!role || role->map != MapId::resourceArea || !role->get<Clan>().gang || !BattlePeriod::Of(iceAndFire).IsNow()) continue;
            auto [ours, theirs] = FieldScores(*role);
            if (std::exchange(told[role->id], {ours, theirs}) != std::pair(ours, theirs))
                role->tell<Notice>({Text{"{0}比{1}，{2}。", "{0} to {1}. {2}."}(ours, theirs, standing(ours, theirs)).str()});
            else if (!role->get<Training>().arena) talk(*role);
        }
}
}

void BringComrades(Role& role) {
    auto& company = role.get<Company>();
    if (company.mates.empty() && role.get<Clan>().gang) company = {comradesOf(role), true};
}

void gangComrades(Feature&) { practice().run(liveOnTheField()); }
