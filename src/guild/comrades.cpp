// Where a gang fights, nobody of the practice world's is alone: two come along and talk, and all hear how it stands.
#include "guild/comrades.hpp"

#include "core/date.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "guild/rivals.hpp"
#include "practice/sayings.hpp"
#include "social/chat.hpp"
#include "social/messages.hpp"
#include "world/parties.hpp"

namespace {
constexpr size_t most = 2;

void talk(Role& role, const Fellow& who) {
    auto words = RemarkOf(role, who, "field", Chatter::near);
    if (!words.empty()) role.tell<GangMessage>({i32(who.id), words.str(), serverTime(RightNow()), i16(who.kind), who.name.str(), ChatInfo::text});
}

Text standing(int ours, int theirs) {
    if (ours == theirs) return {"现在打平", "It's even"};
    return ours > theirs ? Text{"我们领先", "We're ahead"} : Text{"我们落后", "We're behind"};
}
Routine tellScores() {
    std::map<u32, std::pair<int, int>> told;            // by role
    for (;; co_await wait(2))
        for (auto& visit : practice().visits) {
            auto* role = visit.role;
            if (!role || role->map != MapId::resourceArea || !role->get<Clan>().gang || !BattlePeriod::Of(iceAndFire).IsNow()) continue;
            auto [ours, theirs] = FieldScores(*role);
            if (std::exchange(told[role->id], {ours, theirs}) != std::pair(ours, theirs))
                role->tell<Notice>({Text{"{0}比{1}，{2}。", "{0} to {1}. {2}."}(ours, theirs, standing(ours, theirs)).str()});
        }
}
}

void BringComrades(Role& role) {
    auto& [mates, isForOneFight] = role.get<Company>();
    if (!mates.empty() || !role.get<Clan>().gang) return;
    auto all = fellows();
    for (size_t i = 0; i < all.size() && mates.size() < most; ++i)
        if (auto& who = all[(size_t(ServerDay()) + i) % all.size()]; who.IsOn() && ClanOf(role).Has(who.id)) mates.push_back(who.id), talk(role, who);
    isForOneFight = true;
}

void gangComrades(Feature&) { practice().run(tellScores()); }
