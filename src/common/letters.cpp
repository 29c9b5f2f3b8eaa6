#include "common/letters.hpp"

#include "common/reward.hpp"
#include "economy/purse.hpp"
#include "game/session.hpp"
#include "items/bag.hpp"
#include "practice/role.hpp"

void SendLetter(Role& role, const Letter& letter) {
    if (KeepLetter) return KeepLetter(role, letter);
    std::vector<HomeBagInfoItem> stacks;
    for (auto& [item, count] : letter.things) stacks.push_back(role.get<Bag>().Give(item, count));
    role.get<Purse>().HomeCoin += letter.coins;
    TellGains(role, stacks);
    role.tell<Notice>({Text{"{0}来信：{1}", "A letter from {0}: {1}"}(letter.from, letter.words).str()});
}
