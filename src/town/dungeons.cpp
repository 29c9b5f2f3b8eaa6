// The practice world's dungeons at play: each encounter leads to the next, and everybody inside knows the way out.
#include "common/daily.hpp"
#include "common/moving.hpp"
#include "common/travel.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "honour/rankings.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"
#include "practice/sayings.hpp"
#include "town/caves.hpp"
#include "town/story.hpp"
#include "world/npcs.hpp"
#include "world/parties.hpp"

#include <algorithm>

namespace {
struct Passed { std::set<int> dungeons = {}; };         // ever
enum Command : u16 { goOn = 1, rightAnswer, tryAgain, leave = 0x0FFF, isWon = 0x1000 };
constexpr u32 storysHealer = 900'011, storysGuard = 900'012;
const Text away{"离开这里", "Leave this place"};

using Options = Rows<ClickNpc::Option, u8>;
ClickNpc::Reply talk(int npc, const Text& words, Options options = {}, ClickNpc::Kind kind = ClickNpc::plain, int sound = 0) {
    return {words.str(), std::move(options), kind, u16(sound), 1, u16(npc)};
}
void say(const Role& role, int npc, const Text& words, Options options = {}) { role.tell<ClickNpc>(talk(npc, words, std::move(options))); }

// The tower has ghosts that creep after whoever enters their square; nobody walks to them from the list.
constexpr struct { int npc, x, z; } ghosts[] = {{126, 28, 12}, {131, 12, 100}};
constexpr int tower = 5;
constexpr u8 unlisted = 65;
bool isGhost(int npc) { return std::ranges::any_of(ghosts, [npc](auto& ghost) { return ghost.npc == npc; }); }

void people(const Role& role, const Cave& cave) {       // who comes next: one goes there without choosing, and the last one knows the way out
    CreateNpc::Reply all;
    int step = std::min(role.get<Delve>().step, int(cave.way.size()) - 1);
    for (int i = 0; auto& encounter : cave.way) all.people.push_back({i16(encounter.npc), i32(encounter.at.x), i32(encounter.at.z), "13", u8(i++ == step ? 1 : 2)});
    if (cave.dungeon == tower)
        for (auto& [npc, x, z] : ghosts) all.people.push_back({i16(npc), x, z, "13", unlisted});
    role.tell<CreateNpc>(all);
}

// What it brings: once a day all of it, then half the experience.
void pay(Role& role, const Cave& cave) {
    DungeonPay pay{cave.pay.exp / 2};
    role.get<Passed>().dungeons.insert(cave.dungeon);
    auto& mates = role.get<Company>().mates;
    for (u32 mate : mates) ComeCloser(role, mate, Closer::fight);
    if (!mates.empty()) Remember(role, Event::dungeon, mates);
    if (!PassedToday(role, cave.dungeon)++) {
        Did(role, 6, cave.minutes);
        pay = cave.pay;
        pay.stones = cave.team > 1;
        for (auto& [item, percent] : cave.chances)
            if (Any(100) < percent) pay.things.push_back({item, 1});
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

void pass(Role& role, const Cave& cave, const Encounter& encounter) {
    int next = int(&encounter - cave.way.data()) + 1;
    if (role.get<Delve>().step >= next) return;         // somebody of the team was quicker
    for (auto* each : together(role)) {
        each->get<Delve>().step = next;
        CountAdventure(*each, !encounter.opponents.monsters.empty());
        if (encounter.gate) each->tell<SetScene>({1, {{u16(encounter.gate)}}});
        if (next < int(cave.way.size())) {
            each->tell<SetNpc>({{{i16(encounter.npc), SetNpc::hides}, {i16(cave.way[size_t(next)].npc), SetNpc::shows}}, {}});
            say(*each, encounter.npc, encounter.after);
        } else {
            say(*each, encounter.npc, StoryLeadsTo(*each, cave.dungeon) ? cave.inTheStory : cave.passed, {{away.str(), leave}});
            StoryPasses(*each, cave.dungeon);
            pay(*each, cave);
        }
    }
}

// Who fights beside the role: its team, or whom the story has sent along.
std::vector<u32> mates(const Role& role, const Cave& cave) {
    if (cave.team < 2) return {};
    std::vector<u32> all;
    if (auto* party = Parties::instance().of(role.id)) std::ranges::copy_if(party->members, std::back_inserter(all), [](u32 id) { return FindFellow(id) && FindFellow(id)->IsOn(); });
    return all.empty() ? std::vector<u32>{storysHealer, storysGuard} : all;
}

// What the role meets, and answers

ClickNpc::Reply meet(const ClickNpc::Request& met, Role& role) {
    auto& [dungeon, step] = role.get<Delve>();
    auto* cave = CaveOf(dungeon);
    if (!cave) return {};
    auto encounter = std::ranges::find(cave->way, met.npc, &Encounter::npc);
    if (isGhost(met.npc)) return talk(met.npc, {"它靠着你，冷得像井水，什么也没说。", "It leans on you, cold as well water, and says nothing."});
    if (encounter == cave->way.end()) return {};
    if (encounter - cave->way.begin() == step) return talk(met.npc, encounter->words, {{encounter->answer.str(), goOn}, {away.str(), leave}});
    return talk(met.npc, step < int(cave->way.size()) ? Text{"这里已经听过了。路还在前面，要出去也行。", "You have listened here already. The way leads on, or out."}
                                                      : Text{"这里都听完了，可以出去了。", "You have heard all there is here. You can go."}, {{away.str(), leave}});
}

const Riddle& riddleOf(const Encounter& encounter) {    // today's
    static const Riddle none{};
    return encounter.riddles.empty() ? none : encounter.riddles[size_t(ServerDay()) % encounter.riddles.size()];
}

void ask(const Role& role, const Encounter& encounter) {
    auto& question = riddleOf(encounter);
    Options options{{question.right.str(), rightAnswer}, {question.wrong.str(), tryAgain}, {question.alsoWrong.str(), tryAgain}};
    std::rotate(options.begin(), options.begin() + Any(3), options.end());
    role.tell<ClickNpc>(talk(encounter.npc, question.words, std::move(options), question.sound ? ClickNpc::heard : ClickNpc::asked, question.sound));
}

void answer(const AnswerInDungeon::Request& chosen, Role& role) {
    auto& [dungeon, step] = role.get<Delve>();
    auto* cave = CaveOf(dungeon);
    if (!cave) return;
    if (chosen.command == leave) {
        role.get<Delve>() = {};
        TeamOf(role);                                   // whom the story had sent along stays behind
        return role.tell<BackToTheTown>({});
    }
    if (step >= int(cave->way.size())) return;
    auto& encounter = cave->way[size_t(step)];
    auto& [sound, words, right, wrong, alsoWrong, again] = riddleOf(encounter);
    Options retry{{Text{"再试一次", "Try again"}.str(), goOn}, {away.str(), leave}};
    if (chosen.npc == AnswerInDungeon::gameOver) {
        if (!encounter.game) return;
        if (chosen.command == (encounter.game | isWon)) return pass(role, *cave, encounter);
        if (chosen.command == encounter.game) return say(role, encounter.npc, {"时间到了，还差一点。", "Time is up. It was close."}, std::move(retry));
        return;
    }
    if (chosen.command == tryAgain) return say(role, encounter.npc, again, std::move(retry));
    if (chosen.command == rightAnswer && !right.empty()) return pass(role, *cave, encounter);
    if (chosen.command != goOn) return;
    if (!right.empty()) return ask(role, encounter);
    if (encounter.game) return role.tell<StartGame>({encounter.game});
    if (encounter.opponents.monsters.empty()) return pass(role, *cave, encounter);
    role.get<Company>().mates = mates(role, *cave);
    BeginPracticeBattle(role, encounter.opponents, [cave, &encounter](Role& winner) { pass(winner, *cave, encounter); },
        [&encounter, retry](Role& loser) { say(loser, encounter.npc, {"先喘口气。它还在那儿，也累了。", "Catch your breath. It is still there, and tired as well."}, retry); });
}

EnterDungeon::Reply enter(const EnterDungeon::Request& asked, Role& role) {
    auto* cave = CaveOf(role.get<Delve>().dungeon);
    if (!cave || cave->dungeon != asked.dungeon) throw Refusal{{"这个副本已经关了", "This dungeon has closed"}};
    bool comesBack = role.map == MapId::dungeon;
    MoveTo(role, MapId::dungeon, asked.at);
    role.visits = u32(asked.dungeon);
    people(role, *cave);
    if (!comesBack) role.tell<Notice>({cave->enters.str()});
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
