// The evening of the Ice-Fire Battle, as a role lives it in the practice world: where it is led, what it does there, and what it hears.
#include "battle/practice_battle.hpp"
#include "battle/training.hpp"
#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/hours.hpp"
#include "common/messages.hpp"
#include "common/moving.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "guild/comrades.hpp"
#include "guild/field.hpp"
#include "guild/rivals.hpp"
#include "items/bag.hpp"
#include "practice/limits.hpp"
#include "social/messages.hpp"
#include "world/answers.hpp"
#include "world/folk.hpp"
#include "world/states.hpp"

#include <algorithm>
#include <functional>
#include <map>

namespace {
constexpr int quartermaster = 10001, vein = 10009, spring = 10010, pays = 256;
constexpr Place crossing{120, 70}, yard{75, 75};
const struct { int npc, strength; } towers[] = {{10003, 80}, {10004, 90}, {10005, 100}};      // of fire

// Words

void ask(Role& role, const Text& words, const std::vector<std::pair<Text, std::function<void(Role&)>>>& answers) {
    NpcTalk said{.npc = quartermaster, .words = words.str(), .state = 2};
    FieldOf(role).asked = RightNow();
    for (auto& [answer, act] : answers)
        said.options.push_back(CanAnswer(role, quartermaster, answer, [act](Role& role) {
            FieldOf(role).asked = {};
            if (act) act(role);
        }));
    role.tell<MeetNpc>(said);
}

Text verdict(int lead, int before) {
    if (!lead) return {"现在打平。", "It's even."};
    if (lead > 0) return before < 0 ? Text{"我们反超了。", "We have taken the lead."} : Text{"我们领先。", "We're ahead."};
    return before > 0 ? Text{"他们反超了。", "They have taken the lead."} : Text{"我们落后。", "We're behind."};
}
Text score(Role& role, int more = 0) {                  // more: by how much our lead has just grown
    auto [ours, theirs] = FieldScores(role);
    return Text{"{0}比{1}，", "{0} to {1}. "}(ours, theirs) + verdict(ours - theirs, ours - theirs - more);
}

// Whoever has done something is asked where to go next, and put there.

void lead(Role& role, Place at) { MoveTo(role, MapId::resourceArea, at, Moves::isSent); }

void goHome(Role& role) { MoveTo(role, MapId::guildLand, yard, Moves::isSent); }

bool findsSupplies(Role& role) { return IsFought() && !FieldOf(role).hasDug; }

void confer(Role& role, const Text& before = {}) {
    auto& field = FieldOf(role);
    std::vector<std::pair<Text, std::function<void(Role&)>>> ways;
    auto way = [&](const Text& words, Place at) { ways.push_back({words, [at](Role& role) { lead(role, at); }}); };
    if (int tower = AttackedNow(field)) way(Text{"去守{0}", "Hold the {0}"}(npcs[tower].name), standing[tower].at());
    if (SoulCrystalsLeft(role) || findsSupplies(role)) way({"去挖魂晶", "Dig for soul crystals"}, standing[vein].at());
    auto next = std::ranges::find_if(towers, [&](auto& tower) { return !field.fallen.contains(tower.npc); });
    if (IsFought() && next != std::end(towers)) way(Text{"去攻{0}", "Storm the {0}"}(npcs[next->npc].name), standing[next->npc].at());
    if (IsFought() && !field.hasMetRival) way({"去生死关看看", "See who is at the crossing"}, crossing);
    Text question{"去哪儿？", "Where to?"};
    if (!IsFought()) ways.push_back({{"回帮派大院", "Back to the courtyard"}, goHome});
    else if (ways.empty()) {
        question = {"能打的都打了。去灵泉边歇着，塔被围了我喊你。", "We've done all there is. Rest by the spring, and I'll call when they come for a tower."};
        way({"去灵泉", "To the spring"}, standing[spring].at());
    }
    ways.push_back({{"先等等", "Not yet"}, {}});
    ask(role, before + question, ways);
}

void advise(Role& role) {                               // also those who come at another hour
    confer(role, IsFought() ? Text() : Text{"塔门都关着，{0}才开战。", "The towers are shut. The battle is {0}. "}(HoursOf(Hours::iceAndFire)));
}

// What one does there

void earn(Role& role, int points, const Text& deed, const Text& heard = {}) {          // deed: as the gang tells it
    if (!IsFought()) return confer(role, heard);        // it was over meanwhile
    auto& clan = ClanOf(role);
    auto& field = FieldOf(role);
    field.points += points, field.ours += points;
    Gain(role, Currency::battleContribution, points);
    clan.self.cups += points;
    clan.Tell(role.name + deed);
    confer(role, heard + score(role, points) + Text{"冰火战歌贡献{0}。", " {0} Ice-Fire Battle contribution. "}(points));
}

void dig(Role& role) {                                  // for oneself at any hour, for the gang while it fights
    constexpr int minutes = 2, found = 30315;
    bool crystals = SoulCrystalsLeft(role), supplies = findsSupplies(role);
    if (!crystals && !supplies) throw Refusal{{"这周的魂晶挖完了，石头还没长好。", "You have dug here this week. The rock has yet to heal."}};
    if (crystals) {
        ++role.get<Limits>().thisWeek("soul crystals");
        Did(role, Hours::soulCrystals, minutes);
        GiveReward(role, found);
    }
    if (!supplies) return confer(role);
    FieldOf(role).hasDug = true;
    earn(role, 10, {"扛回一箱魂晶", " brought home a crate of soul crystals"});
}

void fight(Role& role, const Opponents& opponents, int points, const Text& deed, const Text& heard, std::function<bool(Field&)> counts) {
    BringComrades(role, "tower");
    BeginPracticeBattle(role, opponents, [=](Role& winner) {
        GiveReward(winner, pays);
        auto& field = FieldOf(winner);
        if (!winner.get<Clan>().gang || !counts(field)) return;
        if (field.fallen.size() + field.held.size() == 1) Did(winner, Hours::iceAndFire, 10);
        earn(winner, points, deed, heard);
    }, [](Role& loser) {
        if (IsFought()) confer(loser, {"先喘口气。", "Catch your breath. "});
    });
}

void storm(Role& role, int tower, int strength) {
    if (!IsFought()) throw Refusal{Text{"塔门关着，{0}才开战", "The tower is shut. The battle is {0}"}(HoursOf(Hours::iceAndFire))};
    if (FieldOf(role).fallen.contains(tower)) throw Refusal{{"这座塔已经攻下了", "This tower has fallen"}};
    fight(role, {0, {21, 21}, strength, aLeader}, 12, Text{"攻下了{0}", " took the {0}"}(npcs[tower].name), Text{"{0}是我们的了。", "The {0} is ours. "}(npcs[tower].name),
        [tower](Field& field) { return field.fallen.insert(tower).second; });
}
void hold(Role& role, int tower) {
    int attacked = AttackedNow(FieldOf(role));
    if (attacked != tower) throw Refusal{attacked ? Text{"他们在攻打{0}，不是这里", "They are at the {0}, not here"}(npcs[attacked].name) : Text{"没有人来攻这座塔", "Nobody attacks this tower"}};
    fight(role, {0, {22, 22, 22}, 90, aLeader}, 6, Text{"守住了{0}", " held the {0}"}(npcs[tower].name), Text{"{0}守住了。", "The {0} has held. "}(npcs[tower].name),
        [tower](Field& field) { return field.held.insert(tower).second; });
}

void drink(Role& role) {
    constexpr int battles = 5;
    if (role.get<States>().left(States::teaWarmed) < battles) GiveState(role, States::teaWarmed, battles);
    confer(role, Text{"凉的，咽下去却是暖的，够你打{0}场。", "It's cold, and warm once you've swallowed it. That lasts for {0} battles. "}(battles));
}

void meetRival(Role& role) {                            // at the crossing, each week another one
    auto& field = FieldOf(role);
    auto rivals = RivalsThere(ClanOf(role));
    if (rivals.empty() || std::exchange(field.hasMetRival, true)) return;
    auto& who = *rivals[size_t(field.week / 7) % rivals.size()];
    auto won = [&who](Role& winner) { earn(winner, 8, Text{"在生死关赢了{0}", " beat {0} at the crossing"}(who.name), Text{"{0}笑着把路让开了。", "{0} laughs, and clears the road. "}(who.name)); };
    auto lost = [&who](Role& loser) { confer(loser, Text{"{0}把你拉起来：“下周六再来。”", "{0} pulls you up: “Come again next Saturday.” "}(who.name)); };
    auto duel = [=, &who](Role& role) { BeginPracticeBattle(role, {0, {i32(who.id)}, 100}, won, lost); };
    ask(role, Text{"{0}一个人站在路口：“这条路今晚归{1}。你一个人来，还是叫人？”", "{0} stands at the crossing, alone: “Tonight this road belongs to {1}. You by yourself, or do you need your friends?”"}(who.name, RivalOf(ClanOf(role)).name),
        {{{"一个人来", "By myself"}, duel}, {{"绕过去", "Go round"}, [](Role& role) { confer(role); }}});
}

// What one hears there

Routine welcome(u32 player) {
    co_await wait(4);                                   // first one hears where one is
    auto* role = PlayedRole(player);
    if (!role || role->map != MapId::resourceArea) co_return;
    auto comrades = ComradesOf(*role);
    if (!IsFought()) advise(*role);
    else confer(*role, score(*role) + (comrades.empty() ? Text() : Text{"{0}跟着你。", " You are with {0}. "}(NamesOf(comrades))));
}
Routine pourSoup(u32 player) {                          // for whoever comes home
    constexpr int lotusRootSoup = 11204;
    co_await wait(5);
    auto* role = PlayedRole(player);
    if (!role || role->map != MapId::guildLand) co_return;
    auto& field = FieldOf(*role);
    Text story = !field.held.empty()     ? Text{"你是怎么守住{0}的", "how you held the {0}"}(npcs[*field.held.begin()].name)
                 : !field.fallen.empty() ? Text{"你是怎么攻下{0}的", "how you took the {0}"}(npcs[*field.fallen.begin()].name)
                                         : Text{"那边什么样", "what it was like out there"};
    TellGains(*role, {role->get<Bag>().Give(lotusRootSoup, 1)});
    role->tell<Notice>({Text{"大院里递来一碗莲藕汤：“快讲讲，{0}。”", "By the fire somebody hands you a bowl of lotus root soup: “Tell us {0}.”"}(story).str()});
}
void end(Role& role) {
    auto [ours, theirs] = FieldScores(role);
    ask(role, Text{"仗打完了，{0}比{1}，", "The battle is over, {0} to {1}. "}(ours, theirs) + Outcome(ours, theirs) + Text{"", " "} + WhatComradesSay(role, ours > theirs ? "won" : "lost"),
        {{{"回帮派大院", "Back to the courtyard"}, [](Role& role) {
              goHome(role);
              practice().run(pourSoup(role.id));
          }}, {{"再走走", "Stay a while"}, {}}});
}

struct Watched {                                        // a role on the field
    static constexpr int before = -1;                   // the battle, or after it
    int step = before, lead = 0;                        // that it has heard of · without its own points
    Place at = {};
    std::chrono::sys_seconds told = {};
};
void watch(Role& role, Watched& last, bool isNew) {
    constexpr std::chrono::seconds thinks{30}, breath{12};          // so long nobody interrupts who was asked, and nobody chatters after news
    auto& field = FieldOf(role);
    int step = IsFought() ? FieldStep() : Watched::before, lead = field.ours - field.points - field.theirs;
    auto heard = std::exchange(last, {step, lead, role.at, RightNow()});
    if (isNew || (heard.step == Watched::before && step != heard.step)) return IsTurn(role, Chatter::near), practice().run(welcome(role.id));
    if (step == Watched::before && heard.step != step) return end(role);
    bool isBusy = role.get<Training>().arena || RightNow() < field.asked + thinks;
    if (step != heard.step && !isBusy) {
        Text news = FieldNews(role, step);
        if (AttackedAt(field, step)) role.tell<BroadcastSound>({});
        else if (!news.empty()) news = score(role, lead - heard.lead) + Text{"", " "} + news;          // a score that waits too long isn't heard
        if (!news.empty()) role.tell<Notice>({news.str()});
        return;
    }
    last.step = heard.step, last.lead = heard.lead, last.told = heard.told;
    if (isBusy || step == Watched::before || RightNow() < last.told + breath) return;
    if (!field.hasMetRival && distance(role.at, heard.at) < 0.1f && distance(role.at, crossing) < 6) return meetRival(role);
    if (auto words = WhatComradesSay(role, "field", Chatter::near); !words.empty()) role.tell<Notice>({words.str()});
}
Routine live() {
    std::map<int, Watched> all;                         // by visit
    for (;; co_await wait(2))
        for (auto& visit : practice().visits) {
            auto* role = visit.role;
            if (!role || !role->get<Clan>().gang) continue;
            FieldOf(*role);                             // pays who isn't there as well
            auto [watched, isNew] = all.try_emplace(visit.number);
            if (role->map == MapId::resourceArea) watch(*role, watched->second, isNew);
            else all.erase(watched);
        }
}
}

int SoulCrystalsLeft(Role& role) { return !role.get<Limits>().thisWeek("soul crystals"); }

void gangField(Feature& f) {
    f.offer(quartermaster, {"先做什么？", "What comes first?"}, advise);
    f.offer(vein, {"挖魂晶", "Dig for soul crystals"}, dig);
    f.offer(spring, {"喝一口", "Drink"}, drink);
    for (auto& [npc, strength] : towers) f.offer(npc, {"攻打这座塔", "Storm the tower"}, [=](Role& role) { storm(role, npc, strength); });
    for (int i = 0; i < towersOfIce; ++i) f.offer(firstOfIce + i, {"守住这座塔", "Hold the tower"}, [npc = firstOfIce + i](Role& role) { hold(role, npc); });
    practice().run(live());
}
