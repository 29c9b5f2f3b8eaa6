// The practice world's dungeons at play: each encounter leads to the next, and everybody inside knows the way out.
#include "battle/practice_battle.hpp"
#include "common/daily.hpp"
#include "common/messages.hpp"
#include "common/moving.hpp"
#include "common/travel.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "data/check.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "honour/rankings.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"
#include "practice/sayings.hpp"
#include "quests/dungeon.hpp"
#include "town/caves.hpp"
#include "town/inhabitants.hpp"
#include "town/story.hpp"
#include "world/npcs.hpp"
#include "world/parties.hpp"

#include <algorithm>

namespace {
struct Passed { std::set<int> dungeons = {}; };         // ever
enum Command : u16 { goOn = 1, rightAnswer, tryAgain, stay, leaveHalfway = 0x0FFE, leave };
constexpr u32 storysHealer = 900'011, storysGuard = 900'012;
const Text away{"离开这里", "Leave this place"}, windNods{"风停了一下，像有人点了点头。你可以走了。", "The wind stops for a moment, as if somebody nodded. You can go."};

// The table tells what each column is for.
struct Encounter {
    int id, dungeon, npc, x, z;
    Text words, answer;
    Quiz quiz;
    Text again;
    Run<i32> monsters;
    int strength, game, gate;
    Text after;

    bool IsOnTheWay() const { return !answer.empty(); }
};
Table<Encounter> encounters{"Encounter", {"ID", "Dungeon", "Npc", "X", "Z", "Words", "Answer", "Sound", "Asks", "Right", "Wrong", "AlsoWrong", "Again", "Monsters", "Strength", "Game", "Gate", "After"}};

using Way = std::vector<const Encounter*>;
Way today(int dungeon, bool isOnTheWay = true) {        // whoever has several rows takes another one each day
    std::vector<Way> all;
    for (auto& encounter : encounters.all()) {
        if (encounter.dungeon != dungeon || encounter.IsOnTheWay() != isOnTheWay) continue;
        if (all.empty() || all.back()[0]->npc != encounter.npc) all.emplace_back();
        all.back().push_back(&encounter);
    }
    Way way;
    for (auto& turns : all) way.push_back(turns[size_t(ServerDay()) % turns.size()]);
    return way;
}

const Check canBePassed{[] {
    std::string fault;
    for (auto& cave : caves.all()) {
        std::string name = "The dungeon " + std::to_string(cave.dungeon);
        if (today(cave.dungeon).empty()) fault += name + " has nobody who lets one out again. ";
        if (cave.finds.size() != cave.chances.size()) fault += name + " has not as many Chances as Finds. ";
    }
    for (auto& one : encounters.all())
        if (!one.monsters.empty() && !one.strength) fault += "The monsters of encounter " + std::to_string(one.id) + " have no Strength. ";
    return fault;
}};

using Options = Rows<ClickNpc::Option, u8>;
ClickNpc::Reply talk(int npc, const Text& words, Options options = {}, ClickNpc::Kind kind = ClickNpc::plain, int sound = 0) {
    return {words.str(), std::move(options), kind, u16(sound), 1, u16(npc)};
}
void say(const Role& role, int npc, const Text& words, Options options = {}) { role.tell<ClickNpc>(talk(npc, words, std::move(options))); }

void people(const Role& role) {                         // who comes next: one goes there without choosing, and the last one knows the way out
    enum : u8 { isNext = 1, isLater, isUnlisted = 65 };
    auto& [dungeon, step] = role.get<Delve>();
    auto way = today(dungeon);
    CreateNpc::Reply all;
    auto add = [&](const Encounter& one, u8 state) { all.people.push_back({i16(one.npc), one.x, one.z, "13", state}); };
    for (int i = 0; auto* encounter : way) add(*encounter, i++ == std::min(step, int(way.size()) - 1) ? isNext : isLater);
    for (auto* ghost : today(dungeon, false)) add(*ghost, isUnlisted);           // nobody walks to them from the list
    role.tell<CreateNpc>(all);
}

// What it brings: once a day all of it, then half the experience.
void pay(Role& role, const Cave& cave) {
    DungeonPay pay{cave.exp / 2};
    role.get<Passed>().dungeons.insert(cave.dungeon);
    auto& mates = role.get<Company>().mates;
    for (u32 mate : mates) ComeCloser(role, mate, Closer::fight);
    if (!mates.empty()) Remember(role, Event::dungeon, mates);
    if (!PassedToday(role, cave.dungeon)++) {
        Did(role, Hours::dungeons, cave.minutes);
        pay = {cave.exp, cave.coins, cave.merit, cave.team > 1, {{cave.item, cave.count}}};
        for (size_t i = 0; i < cave.finds.size(); ++i)
            if (Any(100) < cave.chances.at(i)) pay.things.push_back({cave.finds[i], 1});
    }
    PayInDungeon(role, pay);
}

std::vector<Role*> together(Role& role) {               // with whom of its team it is in there
    std::vector<Role*> all{&role};
    if (auto* party = Parties::instance().of(role.id))
        for (u32 id : party->members)
            if (auto* other = FindRole(id); other && other != &role && other->map == MapId::dungeon && other->get<Delve>().dungeon == role.get<Delve>().dungeon) all.push_back(other);
    return all;
}

void pass(Role& role, const Encounter& encounter) {
    auto& cave = caves[encounter.dungeon];
    auto way = today(cave.dungeon);
    int next = int(std::ranges::find(way, encounter.npc, &Encounter::npc) - way.begin()) + 1;
    if (role.get<Delve>().step >= next) return;         // somebody of the team was quicker
    for (auto* each : together(role)) {
        each->get<Delve>().step = next;
        CountAdventure(*each, !encounter.monsters.empty());
        if (encounter.gate) each->tell<SetScene>({1, {{u16(encounter.gate)}}});
        if (next < int(way.size())) {
            each->tell<SetNpc>({{{i16(encounter.npc), SetNpc::hides}, {i16(way[size_t(next)]->npc), SetNpc::shows}}, {}});
            say(*each, encounter.npc, encounter.after);
        } else {
            say(*each, encounter.npc, StoryLeadsTo(*each, cave.dungeon) ? cave.inTheStory : cave.passed.empty() ? windNods : cave.passed, {{away.str(), leave}});
            StoryPasses(*each, cave.dungeon);
            pay(*each, cave);
        }
    }
}

// Who fights beside the role: its team, or whom the story has sent along.
std::vector<u32> mates(const Role& role, int dungeon) {
    if (caves[dungeon].team < 2) return {};
    std::vector<u32> all;
    if (auto* party = Parties::instance().of(role.id)) std::ranges::copy_if(party->members, std::back_inserter(all), [](u32 id) { return FindFellow(id) && FindFellow(id)->IsOn(); });
    return all.empty() ? std::vector<u32>{storysHealer, storysGuard} : all;
}

void tellWhoIsLeft(const Role& role, int dungeon) {     // a team ends with the program, or when one is away for long
    bool isOver = role.get<Delve>().step >= int(today(dungeon).size());
    if (isOver || caves[dungeon].team < 2 || StoryLeadsTo(role, dungeon) || Parties::instance().of(role.id)) return;
    Text words{"你的队伍已经散了，{0}和{1}陪你走完。", "Your team is no more. {0} and {1} go on with you."};
    role.tell<Notice>({words(FindFellow(storysHealer)->name, FindFellow(storysGuard)->name).str()});
}

// What the role meets, and answers

ClickNpc::Reply meet(const ClickNpc::Request& met, Role& role) {
    auto& [dungeon, step] = role.get<Delve>();
    for (auto* ghost : today(dungeon, false))
        if (ghost->npc == met.npc) return talk(met.npc, ghost->words);
    auto way = today(dungeon);
    auto encounter = std::ranges::find(way, met.npc, &Encounter::npc);
    if (encounter == way.end()) return {};
    if (encounter - way.begin() == step) return talk(met.npc, (*encounter)->words, {{(*encounter)->answer.str(), goOn}, {away.str(), leave}});
    return talk(met.npc, step < int(way.size()) ? Text{"这里已经听过了。路还在前面，要出去也行。", "You have listened here already. The way leads on, or out."}
                                                : Text{"这里都听完了，可以出去了。", "You have heard all there is here. You can go."}, {{away.str(), leave}});
}

void ask(const Role& role, const Encounter& encounter) {
    auto& [sound, asks, right, wrong, alsoWrong] = encounter.quiz;
    Options options{{right.str(), rightAnswer}, {wrong.str(), tryAgain}, {alsoWrong.str(), tryAgain}};
    std::rotate(options.begin(), options.begin() + Any(3), options.end());
    role.tell<ClickNpc>(talk(encounter.npc, asks, std::move(options), sound ? ClickNpc::heard : ClickNpc::asked, sound));
}

void answer(const AnswerInDungeon::Request& chosen, Role& role) {
    auto [dungeon, step] = role.get<Delve>();
    if (!dungeon) return;
    auto way = today(dungeon);
    if (chosen.command == leave && step && step < int(way.size()))          // one word too far to the right, and all of it would be lost
        return say(role, chosen.npc, {"现在出去，下次就得从头走。", "Go now, and next time you begin again."}, {{Text{"留下", "Stay"}.str(), stay}, {away.str(), leaveHalfway}});
    if (chosen.command == leave || chosen.command == leaveHalfway) {
        role.get<Delve>() = {};
        TeamOf(role);                                   // whom the story had sent along stays behind
        return role.tell<BackToTheTown>({});
    }
    if (step >= int(way.size())) return;
    auto& encounter = *way[size_t(step)];
    bool asks = !encounter.quiz.right.empty();
    Options retry{{Text{"再试一次", "Try again"}.str(), goOn}, {away.str(), leave}};
    if (chosen.npc == AnswerInDungeon::gameOver) {
        if (!encounter.game) return;
        if (chosen.command == (encounter.game | AnswerInDungeon::isWon)) return pass(role, encounter);
        if (chosen.command == encounter.game) return say(role, encounter.npc, {"时间到了。", "Time is up."}, std::move(retry));
        return;
    }
    if (chosen.command == tryAgain) return say(role, encounter.npc, encounter.again.empty() ? listenAgain : encounter.again, std::move(retry));
    if (chosen.command == rightAnswer && asks) return pass(role, encounter);
    if (chosen.command != goOn) return;
    if (asks) return ask(role, encounter);
    if (encounter.game) return role.tell<StartGame>({encounter.game});
    if (encounter.monsters.empty()) return pass(role, encounter);
    role.get<Company>().mates = mates(role, dungeon);
    BeginPracticeBattle(role, {0, encounter.monsters, encounter.strength, anAdventure}, [&encounter](Role& winner) { pass(winner, encounter); },
        [&encounter, retry](Role& loser) { say(loser, encounter.npc, {"先喘口气。它还在那儿，也累了。", "Catch your breath. It is still there, and tired as well."}, retry); });
}

EnterDungeon::Reply enter(const EnterDungeon::Request& asked, Role& role) {
    if (!caves.has(asked.dungeon) || role.get<Delve>().dungeon != asked.dungeon) throw Refusal{{"这个副本已经关了", "This dungeon has closed"}};
    bool comesBack = role.map == MapId::dungeon;
    MoveTo(role, MapId::dungeon, asked.at);
    role.visits = u32(asked.dungeon);
    people(role);
    if (comesBack) tellWhoIsLeft(role, asked.dungeon);
    else {
        role.tell<Notice>({caves[asked.dungeon].enters.str()});
        if (PassedToday(role, asked.dungeon)) role.tell<Notice>({Text{"今天的奖励已经拿过，再走一趟只有一半经验。", "You have had today's reward. Another round brings half the experience."}.str()});
    }
    return {std::chrono::duration_cast<std::chrono::milliseconds>(platform().now().time_since_epoch()).count()};
}
}

int& PassedToday(Role& role, int dungeon) { return role.get<Limits>().today("dungeon " + std::to_string(dungeon)); }
bool HasPassed(const Role& role, int dungeon) { return role.get<Passed>().dungeons.contains(dungeon); }

void practiceDungeons(Feature& f) {
    f.practice<EnterDungeon>(enter);
    f.practice<ClickNpc>(meet);
    f.practice<AnswerInDungeon>(answer);
}
