#include "town/story.hpp"

#include "battle/practice_battle.hpp"
#include "battle/training.hpp"
#include "common/map_messages.hpp"
#include "common/messages.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "games/melody_stone.hpp"
#include "town/inhabitants.hpp"
#include "town/rivers_call.hpp"
#include "town/tale.hpp"
#include "world/answers.hpp"
#include "world/folk.hpp"

#include <algorithm>

namespace {
const int firstQuest = Tale().quest;

// What the player answers to whoever tells it, and what is to be done for it. The table tells what each column is for.
struct Step {
    int quest;
    Text answer, deed;
    int waits;
    bool calls;
    int before, thanks, dungeon, tune;
    Run<i32> monsters;
    int strength, fight;
    Quiz quiz;
    Text won;
};
Table<Step> steps{"Story", {"ID", "Answer", "Deed", "Waits", "Calls", "Before", "Thanks", "Dungeon", "Tune", "Monsters", "Strength", "Fight", "Sound", "Asks", "Right", "Wrong", "AlsoWrong", "Won"}};
constexpr int ownMaster = -1;
constexpr int onceTheLast = 10026;                      // whoever had heard all when more was written
constexpr int stonesMap = 2;
constexpr Place besideTheStone{101, 106};
const Text farewell{"我听见了", "I can hear it"};

// What comes of the player's answers
using Deed = std::function<void(Role&)>;
void goOn(Role& role, int npc);
void hearTune(Role& role);
Deed accept(int npc) {
    return [npc](Role& role) { goOn(role, npc); };
}
void lead(Role& role) {
    if (int next = WhomTheStoryAwaits(role)) LeadTo(role, next);
}
Deed hear(int npc) {
    return [npc](Role& role) {
        if (auto said = StoryTalk(role, npc)) role.tell<MeetNpc>(*said);
    };
}

int after(int quest) {
    auto& all = steps.all();
    auto step = std::ranges::find(all, quest, &Step::quest);
    return all.end() - step < 2 ? Quest::allIsTold : step[1].quest;
}
bool isTold(const Role& role, int quest) { return quest != Quest::allIsTold && role.level >= quests[quest].level; }
bool goesOnAt(const Role& role, int quest) { return isTold(role, quest) && !steps[quest].calls; }         // right where the one before has ended

int waiting(const Role& role, int quest) {              // for somebody with this quest
    if (int waits = steps[quest].waits) return waits == ownMaster ? HeadOfSchool(role.kind) : waits;
    static const auto whoIsAt = [] {                    // asked at every tick
        std::map<std::string, int> all;
        for (auto& npc : standing.all()) all.emplace(npc.place(), npc.id);
        return all;
    }();
    auto npc = whoIsAt.find(quests[quest].place);
    return npc == whoIsAt.end() ? auntSu : npc->second; // with her it begins
}
int teller(const Role& role, int quest) {               // of a quest: whoever waits at the end of the one before
    if (steps[quest].calls) return waiting(role, quest);
    auto& all = steps.all();
    auto before = std::ranges::find(all, quest, [](auto& step) { return after(step.quest); });
    return before == all.end() ? auntSu : waiting(role, before->quest);
}
bool isReady(const Tale& tale) { return tale.isTaken && tale.done >= quests[tale.quest].needs; }

NpcTalk says(Role& role, int npc, int group, const Text& answer) {
    auto kind = std::ranges::count(spokenLines.all(), group, &SpokenLine::group) > 1 ? NpcTalk::conversation : NpcTalk::chance;
    return {.npc = i16(npc), .state = 2, .options = {CanAnswer(role, npc, answer, accept(npc))}, .kind = kind, .line = u16(group)};
}

// What the player answers

void sayAfterwards(Role& role, int npc, const Text& words, const Text& answer, Deed deed) {
    role.tell<MeetNpc>({.npc = i16(npc), .words = words.str(), .state = 2, .options = {CanAnswer(role, npc, answer, std::move(deed))}});
}

Routine encourage(u32 id, int quest, int npc) {         // whoever has lost tries again at once, if he likes
    auto now = [id] {
        auto role = practice().roles.find(id);
        return role == practice().roles.end() ? nullptr : &role->second;
    };
    co_await until([now] { return !now() || !now()->get<Training>().arena; });
    if (auto* role = now(); role && role->get<Tale>().quest == quest && !isReady(role->get<Tale>()))
        sayAfterwards(*role, npc, {"先喘口气。听准了再出手，它们也累了。", "Catch your breath. They are tired as well: listen first, then strike."},
            {"再来一次", "Try again"}, accept(npc));
}

bool isDeed(int quest) { return quests[quest].needs; }              // it is paid as it is done

void succeed(Role& role, int npc, int quest) {
    role.get<Tale>().done = quests[quest].needs;
    auto& won = steps[quest].won;
    int next = WhomTheStoryAwaits(role);
    if (next == npc) sayAfterwards(role, npc, won, {"然后呢？", "What now?"}, hear(npc));
    else sayAfterwards(role, npc, won, Text{"去见{0}", "Go to {0}"}(CalledName(next, "the ")), lead);
    PayQuest(role, quest, 0);
}

void fight(Role& role, int npc) {
    auto& step = steps[role.get<Tale>().quest];
    BeginPracticeBattle(role, {0, step.monsters, step.strength, step.fight}, [npc, quest = step.quest](Role& winner) { succeed(winner, npc, quest); });
    practice().run(encourage(role.id, step.quest, npc));
}

void listen(Role& role, int npc) {
    auto& step = steps[role.get<Tale>().quest];
    AskByEar(role, npc, step.quiz, [npc, quest = step.quest](Role& listener, bool isRight) {
        if (isRight) succeed(listener, npc, quest);
        else sayAfterwards(listener, npc, listenAgain, {"再听一次", "Listen again"}, accept(npc));
    });
}

// Whoever comes to the stone with a tune hears what it makes of it.
bool bringsTune(const Role& role) {
    auto& tale = role.get<Tale>();
    return tale.isTaken && !isReady(tale) && steps[tale.quest].tune;
}
void takeUpWhatIsNew(Tale& tale) {                       // for whoever had heard all there was
    int next = tale.quest == Quest::allIsTold ? after(tale.heard ? tale.heard : onceTheLast) : Quest::allIsTold;
    if (next != Quest::allIsTold) tale = {next, false, 0, tale.heard};
}
Routine sing() {
    std::set<u32> listening;
    for (;; co_await wait(0.5))
        for (auto& visit : practice().visits) {
            auto* role = visit.role;
            if (!role) continue;
            takeUpWhatIsNew(role->get<Tale>());
            bool isThere = role->map == stonesMap && distance(role->at, besideTheStone) < 4 && bringsTune(*role);
            if (!isThere) listening.erase(role->id);
            else if (listening.insert(role->id).second)
                role->tell<MeetNpc>({.npc = singingStone, .state = 2, .options = {CanAnswer(*role, singingStone, {}, hearTune)}, .kind = NpcTalk::question, .line = u16(steps[role->get<Tale>().quest].tune)});
        }
}
void hearTune(Role& role) {
    auto& tale = role.get<Tale>();
    if (!bringsTune(role)) return;
    int quest = tale.quest;
    tale.done = quests[quest].needs;
    sayAfterwards(role, singingStone, steps[quest].won, {"这支曲子，师父哼过", "Your master used to hum this"}, lead);
    PayQuest(role, quest, 0);
}

void takeUp(Role& role, int npc) {
    auto& tale = role.get<Tale>();
    auto& step = steps[tale.quest];
    if (isReady(tale) || npc != WhomTheStoryAwaits(role)) LeadTo(role, WhomTheStoryAwaits(role));
    else if (step.tune) role.tell<ChangeMapOrPos>({stonesMap, sent(besideTheStone), ChangeMapOrPos::onFoot, MapType::openWorld, {}});
    else if (step.dungeon) EnterDungeonOf(role, step.dungeon);
    else if (step.quiz.sound) listen(role, npc);
    else fight(role, npc);
}
Routine takeUpLater(u32 id, int quest, int npc) {       // first one hears what one has got; whoever only walks does so on his way
    co_await wait(6);
    auto role = practice().roles.find(id);
    if (role != practice().roles.end() && role->second.get<Tale>().quest == quest) takeUp(role->second, npc);
}

void goOn(Role& role, int npc) {
    auto& tale = role.get<Tale>();
    if (npc != WhomTheStoryAwaits(role)) return;
    if (!isReady(tale)) {
        tale.isTaken = true;
        return takeUp(role, npc);
    }
    int finished = tale.quest, next = after(finished);
    tale = {next, next == Quest::allIsTold || goesOnAt(role, next), 0, finished};
    bool goesOn = tale.isTaken && next != Quest::allIsTold;
    if (next != Quest::allIsTold && !isTold(role, next)) role.tell<Notice>({WhenStoryGoesOn(role).str()});
    if (isDeed(finished)) {
        if (goesOn) takeUp(role, npc);
        return;
    }
    bool fights = goesOn && npc == WhomTheStoryAwaits(role) && !steps[next].monsters.empty();
    if (fights) takeUp(role, npc);                      // what one has got is told once that is over
    if (auto& won = steps[finished].won; !won.empty()) role.tell<MeetNpc>({.npc = i16(npc), .words = won(role.name).str(), .state = 2, .options = {{farewell.str(), u16(-1)}}});
    PayQuest(role, finished, 0);
    if (goesOn && !fights) practice().run(takeUpLater(role.id, next, npc));
}
}

int WhomTheStoryAwaits(const Role& role) {
    auto& tale = role.get<Tale>();
    if (StoryRests(role)) return DoesRiverCall(role) ? hearsTheRiver : 0;
    return tale.isTaken && (isReady(tale) || steps[tale.quest].before) ? waiting(role, tale.quest) : teller(role, tale.quest);
}

bool StoryRests(const Role& role) {
    auto& tale = role.get<Tale>();
    return tale.quest == Quest::allIsTold || (!tale.isTaken && !isTold(role, tale.quest));
}

bool StoryLeadsTo(const Role& role, int dungeon) {
    auto& tale = role.get<Tale>();
    return tale.isTaken && !isReady(tale) && steps[tale.quest].dungeon == dungeon;
}
void StoryPasses(Role& role, int dungeon) {
    if (!StoryLeadsTo(role, dungeon)) return;
    auto& tale = role.get<Tale>();
    tale.done = quests[tale.quest].needs;
    PayQuest(role, tale.quest, 0);
}

std::optional<NpcTalk> StoryTalk(Role& role, int npc) {
    auto& tale = role.get<Tale>();
    if (tale.quest == firstQuest && npc == waiting(role, firstQuest)) tale.isTaken = true;        // who comes by himself needn't be sent
    if (StoryRests(role) || npc != WhomTheStoryAwaits(role)) return {};
    auto& step = steps[tale.quest];
    if (!tale.isTaken) return says(role, npc, quests[tale.quest].words, step.answer);
    if (!isReady(tale)) return step.before ? says(role, npc, step.before, step.deed) : says(role, npc, quests[tale.quest].words, step.answer);
    int next = after(tale.quest);
    return goesOnAt(role, next) ? says(role, npc, quests[next].words, steps[next].answer) : says(role, npc, step.thanks, isDeed(tale.quest) || step.deed.empty() ? farewell : step.deed);
}

NpcTalk::Option ToStory(Role& role, int npc) {
    int next = WhomTheStoryAwaits(role);
    Text words = StoryRests(role) ? Text{"江在叫人：去见{0}", "The river calls somebody: see {0}"} : Text{"主线任务：去见{0}", "Main quest: see {0}"};
    return CanAnswer(role, npc, words(CalledName(next, "the ")), lead);
}
bool IsNewcomer(const Role& role) { return role.get<Tale>().quest == firstQuest; }

QuestState StoryState(const Role& role) {
    Tale tale = role.get<Tale>();
    if (isDeed(tale.quest) && isReady(tale)) tale = {after(tale.quest)};               // it is paid, and somebody waits to tell the next
    bool isTaken = tale.isTaken || tale.quest == Quest::allIsTold;
    return {.kind = Quest::mainStory, .id = tale.quest, .done = tale.done, .state = isTaken ? QuestState::taken : QuestState::open};
}

Text WhenStoryGoesOn(const Role& role) { return Text{"{0}级后，故事会接着讲", "The story goes on at level {0}"}(quests[role.get<Tale>().quest].level); }

void LeadTo(const Role& role, int npc) {
    auto& there = standing[npc];
    role.tell<ChangeMapOrPos>({u8(there.map), sent(there.at()), ChangeMapOrPos::onFoot, MapType::openWorld, {}});
}

std::optional<NewChapter> StoryCalls(const Role& role) {
    auto& tale = role.get<Tale>();
    if (tale.isTaken || quests[tale.quest].level == 1 || !isTold(role, tale.quest)) return {};
    return NewChapter{tale.quest, WhomTheStoryAwaits(role)};
}

void mainStory(Feature&) { practice().run(sing()); }
