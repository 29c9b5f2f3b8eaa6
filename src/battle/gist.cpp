#include "battle/gist.hpp"

#include "battle/commands.hpp"
#include "data/tables.hpp"
#include "player.hpp"

#include <algorithm>
#include <set>

namespace {
constexpr int whole = 100, hardlyAny = 5;               // percent of all HP

// Of whoever has lost any it is never all.
int percent(i64 now, i64 most) { return now >= most ? whole : int(std::max<i64>(1, 100 * now / most)); }
int tenths(int percent) { return percent == whole ? 10 : std::clamp((percent + 5) / 10, 1, 9); }

struct Parting { Text one, several; };                  // why somebody is no longer there
const Parting fell{{"倒下了", " is down"}, {"倒下了", " are down"}}, left{{"离开了", " has left"}, {"离开了", " have left"}};

enum { weaker = 2, held, hurting, sealed = 9, cursed };          // kinds of states
bool hinders(int state) { return buffs[state].type == held || buffs[state].type == sealed; }
bool harms(int state) { return hinders(state) || buffs[state].type == weaker || buffs[state].type == hurting || buffs[state].type == cursed; }
void add(Text& all, const Text& sentence) {
    if (!all.empty() && !sentence.empty()) all += {"，", ". "};
    all += sentence;
}
}

int TenthsLeft(i64 hp, i64 most) { return tenths(percent(hp, most)); }

void Gist::begin() {
    fight.haveLeft.clear();
    stood.clear();
    for (int place = 0; place < int(fight.roles.size()); ++place)
        if (auto* role = fight.at(place); role && role->curHp > 0) stood.emplace(place, *role);
}

Text Gist::of(bool isAutomatic) {
    Text all = gone();
    add(all, hindrances(!isAutomatic));
    Text done = isAutomatic ? Text() : inflicted();
    add(all, done);
    add(all, enemies(!done.empty()));
    add(all, own());
    return all.empty() ? Text{"谁也没伤着", "Hardly a scratch on either side"} : all;
}

bool Gist::isGone(int place) const {
    auto* now = fight.at(place);
    return !now || now->curHp < 1;
}

// "Your pet is down. 2 Drowned Ghosts have left"
Text Gist::gone() const {
    Text all;
    std::map<std::string, std::vector<int>> alike;      // enemies, by name
    auto how = [this](int place) -> auto& { return fight.haveLeft.contains(place) ? left : fell; };
    for (auto& [place, role] : stood) {
        if (!isOurs(place)) alike[role.roleName.str()].push_back(place);
        else if (isGone(place) && place == fight.petPos()) add(all, Text{"你的{0}", "Your {0}"}(role.roleName) + how(place).one);
        else if (isGone(place) && role.type == RolePack::otherRole) add(all, role.roleName + how(place).one);
    }
    for (auto& [name, places] : alike)
        for (auto* parting : {&fell, &left}) {
            auto count = std::ranges::count_if(places, [&](int place) { return isGone(place) && &how(place) == parting; });
            if (!count) continue;
            auto& one = stood.at(places[0]);
            add(all, (places.size() == 1 ? one.Called("The ") : one.Counted(int(count))) + (count == 1 ? parting->one : parting->several));
        }
    return all;
}

// "You are Silenced and can't use skills that cost MP"
Text Gist::hindrances(bool explains) const {
    Text all;
    auto* me = fight.myRole();
    auto before = stood.find(fight.pack.myPos.value_or(-1));
    if (!me || before == stood.end()) return all;
    for (int state : me->buffList) {
        if (!hinders(state) || before->second.HasBuff(state)) continue;
        add(all, Text{"你被{0}了", "You are {0}"}(buffs[state].name));
        if (explains) all += Text{"，{0}", " and {0}"}(buffs[state].about);
    }
    return all;
}

// "The Grey Wolf is Poisoned. 2 enemies are Slowed": whether a chosen skill has worked
Text Gist::inflicted() const {
    std::map<int, std::vector<int>> afflicted;          // places, by state
    for (auto& [place, before] : stood)
        if (!isOurs(place) && !isGone(place))
            for (int state : fight.at(place)->buffList)
                if (harms(state) && !before.HasBuff(state)) afflicted[state].push_back(place);
    Text all;
    for (auto& [state, places] : afflicted) {
        Text who = places.size() > 1 ? Text{"{0}个敌人", "{0} enemies are "}(places.size()) : fight.at(places[0])->Called("The ") + Text{"", " is "};
        add(all, who + buffs[state].name + (IsThunder(state) ? Text() : Text{"了", ""}));           // 中毒了, but 一重雷
    }
    return all;
}

// "The Grey Wolf is at 40% HP"
Text Gist::enemies(bool isNamed) {
    std::vector<const FightRole*> standing;
    i64 left = 0, most = 0;
    bool haveFallen = false;
    std::set<std::string> countedIn;
    for (auto& [place, role] : stood) {
        if (isOurs(place)) continue;
        countedIn.insert(role.CountedIn());
        if (isGone(place)) haveFallen = true;
        else standing.push_back(fight.at(place)), left += standing.back()->curHp, most += standing.back()->maxHp;
    }
    if (standing.empty()) return {};
    int now = percent(left, most);
    if (std::exchange(theirs, now) == now && !haveFallen) return {};

    bool isOne = standing.size() == 1;
    Text who = isOne ? standing[0]->Called("The ") : Text{"对手", "They"};
    if (isOne && isNamed && !standing[0]->isRole()) who = {"它", "It"};
    std::string word = countedIn.size() > 1 ? "个" : *countedIn.begin();
    if (haveFallen) who = isOne ? Text{"最后一{0}", "The last one"}(word) : Text{"另外{0}{1}", "The other {0}"}(standing.size(), word);
    if (now <= hardlyAny) return who + Text{"只剩一口气", " can hardly stand"};
    who.en += isOne ? " is " : " are ";
    return who + (now == whole ? Text{"没受伤", "unhurt"} : Text{"剩{0}成", "at {0}0% HP"}(tenths(now)));
}

// ", and 5 Healing Salves": what can be done about it
Text Gist::remedies() const {
    i64 count = fight.usePropTimes && !IsSnowballFight() && !IsPetQuest() ? home<Bag>().GetBagItemNum(salve) : 0;
    return count ? Text{"，还有{0}个{1}", ", and {0} {1}{s}"}(count, items[salve].name) : Text();
}

// "You are down to 90%"
Text Gist::own() {
    auto* me = fight.myRole();
    if (!me || me->maxHp < 1) return {};
    int now = me->curHp < 1 ? 0 : TenthsLeft(me->curHp, me->maxHp), before = std::exchange(mine, now);
    if (now == before && (now == 0 || now > nearDeath)) return {};
    if (now == 0) return {"你倒下了", "You are down"};
    if (now == 10) return {"你没受伤", "You are unhurt"};
    if (now <= nearDeath) return Text{"你只剩{0}成", "You have only {0}0% left"}(now) + (before > nearDeath ? remedies() : Text());
    if (now > before && before >= 0) return Text{"你回到{0}成", "You are back to {0}0%"}(now);
    return Text{"你剩{0}成", "You are down to {0}0%"}(now);
}
