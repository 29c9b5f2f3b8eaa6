// Who comes along where a gang fights, and what they say there.
#include "guild/comrades.hpp"

#include "core/date.hpp"
#include "guild/clan.hpp"
#include "world/parties.hpp"

#include <algorithm>

std::vector<u32> ComradesOf(Role& role) {               // its team; else each day others, and first those who have something to say
    constexpr size_t most = 2;
    auto& mates = role.get<Company>().mates;
    if (!mates.empty() || !role.get<Clan>().gang) return mates;
    std::vector<u32> all;
    for (auto& member : ClanOf(role).members)
        if (auto* who = FindFellow(member.id); who && who->IsOn() && member.gone == std::chrono::sys_seconds()) all.push_back(member.id);
    if (!all.empty()) std::ranges::rotate(all, all.begin() + ServerDay() % int(all.size()));
    std::ranges::stable_partition(all, [](u32 id) { return Talks(*FindFellow(id)); });
    all.resize(std::min(all.size(), most));
    return all;
}

Text NamesOf(const std::vector<u32>& comrades) {
    Text names;
    for (u32 id : comrades) names += (names.empty() ? Text() : id == comrades.back() ? Text{"和", " and "} : Text{"、", ", "}) + FindFellow(id)->name;
    return names.empty() ? Text{"大家", "the others"} : names;
}

void BringComrades(Role& role, const std::string& talk) {
    auto& company = role.get<Company>();
    if (company.mates.empty()) company.mates = ComradesOf(role);
    company.talk = talk;
}

Text WhatComradesSay(Role& role, const std::string& talk, std::optional<Chatter> turn) {
    for (u32 id : ComradesOf(role))
        if (auto words = RemarkOf(role, *FindFellow(id), talk, turn); !words.empty())
            return Text{"{0}说：{1}", "{0} says: {1}"}(FindFellow(id)->name, words);
    return {};
}
