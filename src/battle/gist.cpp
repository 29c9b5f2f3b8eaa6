#include "battle/gist.hpp"

#include "data/tables.hpp"

#include <algorithm>

namespace {
int percent(i64 now, i64 most) { return most > 0 ? int(std::clamp<i64>((100 * now + most - 1) / most, 0, 100)) : 0; }
bool hinders(int state) {
    constexpr int held = 3, sealed = 9;
    return buffs[state].type == held || buffs[state].type == sealed;
}
}

int Gist::ownHp() {
    auto* me = fight.myRole();
    return me ? percent(me->curHp, me->maxHp) : 0;
}

void Gist::begin() {
    enemies.clear();
    for (int place : fight.enemyTargetList)
        if (auto* enemy = fight.at(place); enemy && enemy->curHp > 0) enemies[place] = enemy->roleName;
    hp = ownHp();
    states = fight.myRole() ? fight.myRole()->buffList : std::vector<int>();
}

Text Gist::of(bool isAutomatic) {
    constexpr int inDanger = 30;
    Text all;
    auto add = [&all](const Text& words) { all += all.empty() ? words : Text{"，", ", "} + words; };
    i64 left = 0, most = 0;
    for (auto& [place, name] : enemies) {
        auto* enemy = fight.at(place);
        if (!enemy || enemy->curHp < 1) add(Text{"{0}倒下了", "{0} is down"}(name));
        else left += enemy->curHp, most += enemy->maxHp;
    }
    if (auto* me = fight.myRole()) {
        for (int state : me->buffList)
            if (hinders(state) && !std::ranges::count(states, state)) add(Text{"你被{0}了", "you are {0}"}(buffs[state].name));
        if (ownHp() <= inDanger && hp > inDanger) add(Text{"你的血气只剩百分之{0}", "you have {0}% HP left"}(ownHp()));
    }
    auto tenths = [](int percent) { return (percent + 9) / 10; };
    int theirs = tenths(percent(left, most)), ours = tenths(ownHp());
    if (all.empty() && isAutomatic && most)
        add(Text{"对手剩{0}成，{1}", "they have {0}0% left, {1}"}(theirs, ours < 10 ? Text{"你剩{0}成", "you {0}0%"}(ours) : Text{"你没受伤", "you are unhurt"}));
    return all;
}
