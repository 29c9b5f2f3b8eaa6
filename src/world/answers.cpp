#include "world/answers.hpp"

#include "core/clock.hpp"
#include "practice/role.hpp"

#include <algorithm>
#include <map>

namespace {
constexpr int most = 30'000, kept = 100;                // commands · so many of the last ones count

struct Answerable {
    struct One {
        int npc;
        long long since;                                // in which tick it was offered, with those beside it
        std::function<void(Role&)> act;
    };
    std::shared_ptr<std::map<int, One>> all = std::make_shared<std::map<int, One>>();
    int last = 0;
};
}

NpcTalk::Option CanAnswer(Role& role, int npc, const Text& words, std::function<void(Role&)> act) {
    auto& [all, last] = role.get<Answerable>();
    last = last % most + 1;
    all->insert_or_assign(last, Answerable::One{npc, Clock::instance().ticks, std::move(act)});
    all->erase((last + most - kept - 1) % most + 1);
    return {words.str(), u16(last)};
}

void TakeAnswer(Role& role, int npc, int command) {
    auto& all = *role.get<Answerable>().all;
    auto found = all.find(command);
    if (found == all.end() || found->second.npc != npc) return;
    auto chosen = found->second;
    std::erase_if(all, [&](auto& each) { return each.second.npc == npc && each.second.since == chosen.since; });
    if (chosen.act) chosen.act(role);
}

bool AwaitsAnswer(const Role& role, int npc) {
    constexpr int minute = 60 * Clock::ticksPerSecond;
    return std::ranges::any_of(*role.get<Answerable>().all, [=](auto& each) { return each.second.npc == npc && each.second.since + minute > Clock::instance().ticks; });
}
