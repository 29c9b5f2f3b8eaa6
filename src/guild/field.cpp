// What both gangs do on the field of the Ice-Fire Battle while the role does its part: they score by the clock, and fire comes for the
// towers of ice.
#include "guild/field.hpp"

#include "common/letters.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "guild/clan.hpp"
#include "guild/comrades.hpp"
#include "guild/gangs.hpp"
#include "guild/rivals.hpp"
#include "practice/role.hpp"
#include "practice/sayings.hpp"

#include <algorithm>

namespace {
// A step every four minutes. An attack on a tower lasts for two: then it has fallen, unless somebody held it.
constexpr int minutes = 4, lastStep = 14, siege = 2, attacks[] = {2, 6, 10};

int weekOf(const BattlePeriod& period) { return int(std::chrono::floor<std::chrono::days>(period.begins).time_since_epoch().count()); }
bool isOurTurn(int step) { return step % 4 == 1; }
void goOn(Field& field, int steps) {                    // who is behind fights harder, so that it stays open to the end
    for (int step = field.steps + 1; step <= steps; ++step) {
        Chance chance("field " + std::to_string(field.week) + " " + std::to_string(step));
        int tower = AttackedAt(field, step - siege), points = 7 + chance.Any(3), lead = field.ours - field.theirs;
        bool isOurs = isOurTurn(step);
        if (tower) isOurs = !chance.Any(3), points = isOurs ? 3 : 10;
        if (AttackedAt(field, step) || field.held.contains(tower)) continue;
        if (tower && !isOurs) field.lost.insert(tower);
        (isOurs ? field.ours : field.theirs) += points + std::max(0, isOurs ? -lead : lead) / 5;
    }
    field.steps = std::max(field.steps, steps);
}

void reward(Role& role, Field& field) {                 // whoever has done anything for it
    if (!field.points || std::exchange(field.isPaid, true)) return;
    auto& clan = ClanOf(role);
    int ours = field.ours, theirs = field.theirs;
    bool hasWon = ours > theirs;
    Remember(role, Event::battle);
    clan.Tell(Text{"冰火战歌对{0}，{1}比{2}，", "The Ice-Fire Battle against {0} ended {1} to {2}. "}(RivalOf(clan).name, ours, theirs) + Outcome(ours, theirs));
    SendLetter(role, {clan.name, {"冰火战歌", "Ice-Fire Battle"},
        hasWon ? Text{"{0}比{1}。大家都说少了你不行。", "{0} to {1}. Everybody says we couldn't have done it without you."}(ours, theirs)
               : Text{"{0}比{1}。这份是你打出来的，下周六赢回来。", "{0} to {1}. You have earned this all the same. We'll win it back next Saturday."}(ours, theirs),
        {{12302, hasWon ? 10 : 3}, {10111, hasWon ? 3 : 1}}});
}

std::vector<const Fellow*> othersOf(Role& role) {       // of its own gang, but for those beside it
    std::vector<const Fellow*> all;
    auto comrades = ComradesOf(role);
    for (auto& member : ClanOf(role).members)
        if (auto* who = FindFellow(member.id); who && who->IsOn() && !std::ranges::count(comrades, who->id)) all.push_back(who);
    return all;
}
}

bool IsFought() { return BattlePeriod::Of(iceAndFire).IsNow(); }
int FieldStep() { return std::min(BattlePeriod::Of(iceAndFire).Passed(minutes), lastStep); }

int AttackedAt(const Field& field, int step) {
    auto attack = std::ranges::find(attacks, step);
    return attack == std::end(attacks) ? 0 : firstOfIce + (field.week / 7 + int(attack - attacks)) % towersOfIce;
}
int AttackedNow(const Field& field) {
    for (int step = FieldStep(), before = 0; IsFought() && before < siege; ++before)
        if (int tower = AttackedAt(field, step - before); tower && !field.held.contains(tower)) return tower;
    return 0;
}

Field& FieldOf(Role& role) {
    auto period = BattlePeriod::Of(iceAndFire);
    auto& now = role.get<Field>();
    bool isLastWeeks = now.week != weekOf(period);
    goOn(now, isLastWeeks ? lastStep : FieldStep());
    if (isLastWeeks || period.IsOver()) reward(role, now);
    if (isLastWeeks) now = {.week = weekOf(period)};
    return now;
}
std::pair<int, int> FieldScores(Role& role) { return {FieldOf(role).ours, FieldOf(role).theirs}; }

std::vector<const Fellow*> RivalsThere(const Clan& clan) {
    std::vector<const Fellow*> all;
    for (auto& who : fellows())
        if (who.gang != Gang::none && &gangs[size_t(who.gang) - 1] == &RivalOf(clan) && who.IsOn()) all.push_back(&who);
    return all;
}

Text FieldNews(Role& role, int step) {
    auto& field = FieldOf(role);
    if (int tower = AttackedAt(field, step)) return Text{"他们在攻打{0}。谁去守？", "They are storming the {0}. Who holds it?"}(npcs[tower].name);
    if (int tower = AttackedAt(field, step - siege)) {
        if (field.held.contains(tower)) return {};
        return (field.lost.contains(tower) ? Text{"{0}丢了。", "The {0} has fallen."} : Text{"{0}守住了，好险。", "The {0} has held, just about."})(npcs[tower].name);
    }
    static const Text ourDeeds[] = {{"{0}扛回一箱魂晶。", "{0} brings home a crate of soul crystals."}, {"{0}截住了他们的粮车。", "{0} has stopped one of their carts."},
        {"{0}一个人引开了三个。", "{0} has led three of them astray, all alone."}};
    static const Text theirDeeds[] = {{"对面的{0}搬走一箱魂晶。", "Their {0} makes off with a crate of soul crystals."}, {"对面的{0}冲过了断戟道。", "Their {0} has broken through in the middle."},
        {"对面的{0}从残垣后面杀了出来。", "Their {0} has burst out of the ruins."}};
    auto who = isOurTurn(step) ? othersOf(role) : RivalsThere(ClanOf(role));
    size_t number = size_t(field.week / 7 + step);
    return who.empty() ? Text() : (isOurTurn(step) ? ourDeeds : theirDeeds)[number % 3](who[number % who.size()]->name);
}
