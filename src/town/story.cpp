#include "town/story.hpp"

#include "battle/practice_battle.hpp"
#include "battle/training.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "town/inhabitants.hpp"

#include <algorithm>

namespace {
struct Tale {                                           // how far a role has come in it
    int quest = 10001;
    bool isTaken = false;
    int done = 0;                                       // victories that this quest wants
};

// What the player answers to whoever asks it of him, and what is to be fought.
struct Step {
    int quest;
    Text answer;
    int level = 1;                                      // from which on one hears of it
    Opponents opponents = {};
    Text won = {};
    Text deed = {};                                     // the answer that begins the fight, where it isn't the first
    int before = 0;                                     // what is said before it, by whoever waits at the end; else one fights where one is asked
    int thanks = 0;                                     // what is said at the end while there is nothing new yet
    int dungeon = 0;                                    // in place of a fight
};
const Step steps[] = {
    {10001, {"去见白眉翁", "Go to Old Whitebrow"}},
    {10002, {"去问药商", "Go and ask the merchant"}},
    {10003, {"迎战水鬼", "Fight the ghosts"}, 1, {0, {4, 4}, 55}, {"散了，都散了。你听，墙根又有虫子叫了。快去告诉白眉翁。", "They are gone, all of them. Listen: there are crickets by the wall again. Go and tell Old Whitebrow."}},
    {10004, {"去问师父", "Go and ask your master"}},
    {10005, {"去找摆渡人", "Find the Ferryman"}},
    {10006, {"上船", "Step into the boat"}, 1, {0, {4, 12}, 60}, {"铃声停了。他总算可以下船了。回去吧，白眉翁在等你。", "The bell is silent. Now he can leave the boat at last. Go back, Old Whitebrow is waiting."}, {}, 0, 40},
    {10011, {"去问苏大娘", "Go and ask Aunt Su"}, 10, {}, {}, {}, 0, 171},
    {10012, {"去找雪地猎户", "Find the Snow Hunter"}, 12, {0, {11}, 80}, {"雪女喘着气：“不是我。她拿了我的蜡烛就走，一步，一响。”", "“It wasn't me,” pants the Snow Maiden. “She took my candle and went. Step, click.”"}, {"去帐篷外听听", "Go and listen"}, 162, 172},
    {10013, {"去问采药姑娘", "Go and ask the Herb Girl"}, 14, {}, {}, {}, 0, 173},
    {10014, {"跟着安静走", "Follow the silence"}, 18, {}, {}, {}, 0, 174},
    {10015, {"上台听一夜", "Listen for a night"}, 20, {}, {}, {}, 0, 175, 1},
    {10016, {"把铃贴上去", "Hold out the bell"}, 24, {}, {}, {}, 0, 176},
};
constexpr int beginner = 601;
const Text farewell{"我听见了", "I can hear it"};

enum Command : u16 { accept = 1, lead, hear };

struct Line { int id, group; };
Table<Line> lines{"NpcDialogue.bytes"};
struct Standing { int id; Text name; int map, x, z; };
Table<Standing> standing{"Npc", {"ID", "Name", "MapID", "CoordinateX", "CoordinateY"}};

const Step& stepOf(int quest) {
    static const Step none{};
    auto step = std::ranges::find(steps, quest, &Step::quest);
    return step == std::end(steps) ? none : *step;
}
int after(int quest) {
    auto step = std::ranges::find(steps, quest, &Step::quest);
    return step + 1 == std::end(steps) ? Quest::allIsTold : step[1].quest;
}
bool isTold(const Role& role, int quest) { return quest != Quest::allIsTold && role.level >= stepOf(quest).level; }

int waiting(const Role& role, int quest) {              // for somebody with this quest
    if (quest == 10004) return MasterOf(role);
    for (auto& npc : standing.all())
        if (quests[quest].place == Text("({0},{1},{2})")(npc.map, npc.x, npc.z).en) return npc.id;
    return beginner;
}
int teller(const Role& role, int quest) {               // of a quest: whoever waits at the end of the one before
    int before = 0;
    for (auto& step : steps) {
        if (step.quest == quest) break;
        before = step.quest;
    }
    return before ? waiting(role, before) : beginner;
}
bool isReady(const Tale& tale) { return tale.isTaken && tale.done >= quests[tale.quest].needs; }

NpcTalk says(int npc, int group, const Text& answer) {
    auto kind = std::ranges::count(lines.all(), group, &Line::group) > 1 ? NpcTalk::conversation : NpcTalk::chance;
    return {.npc = i16(npc), .state = 2, .options = {{answer.str(), accept}}, .kind = kind, .line = u16(group)};
}

// What the player answers

void sayAfterwards(const Role& role, int npc, const Text& words, const Text& answer, Command command) {
    role.tell<MeetNpc>({.npc = i16(npc), .words = words.str(), .state = 2, .options = {{answer.str(), command}}});
}

Routine encourage(u32 id, int quest, int npc) {         // whoever has lost tries again at once, if he likes
    auto now = [id] {
        auto role = practice().roles.find(id);
        return role == practice().roles.end() ? nullptr : &role->second;
    };
    co_await until([now] { return !now() || !now()->get<Training>().arena; });
    if (auto* role = now(); role && role->get<Tale>().quest == quest && !isReady(role->get<Tale>()))
        sayAfterwards(*role, npc, {"先喘口气。听准了再出手，它们也累了。", "Catch your breath. They are tired as well: listen first, then strike."},
            {"再来一次", "Try again"}, accept);
}

bool isFought(int quest) { return !stepOf(quest).opponents.monsters.empty() || stepOf(quest).dungeon; }

void fight(Role& role, int npc) {
    auto& step = stepOf(role.get<Tale>().quest);
    BeginPracticeBattle(role, step.opponents, [&step, npc](Role& winner) {
        winner.get<Tale>().done = quests[step.quest].needs;
        int next = WhomTheStoryAwaits(winner);
        if (next == npc) sayAfterwards(winner, npc, step.won, {"然后呢？", "What now?"}, hear);
        else sayAfterwards(winner, npc, step.won, Text{"回去见{0}", "Go back to {0}"}(standing[next].name), lead);
        PayQuest(winner, step.quest, 0);
    });
    practice().run(encourage(role.id, step.quest, npc));
}

void takeUp(Role& role, int npc) {
    auto& tale = role.get<Tale>();
    if (!isReady(tale) && npc == WhomTheStoryAwaits(role)) stepOf(tale.quest).dungeon ? EnterDungeonOf(role, stepOf(tale.quest).dungeon) : fight(role, npc);
    else LeadTo(role, WhomTheStoryAwaits(role));
}
Routine takeUpLater(u32 id, int quest, int npc) {       // first one hears what one has got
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
    tale = {next, next == Quest::allIsTold || isTold(role, next)};
    bool goesOn = tale.isTaken && next != Quest::allIsTold;
    if (isFought(finished)) {                           // it was paid as it was won
        if (goesOn) takeUp(role, npc);
        return;
    }
    PayQuest(role, finished, 0);
    if (goesOn) practice().run(takeUpLater(role.id, next, npc));
}
}

int WhomTheStoryAwaits(const Role& role) {
    auto& tale = role.get<Tale>();
    if (tale.quest == Quest::allIsTold) return 0;
    if (!tale.isTaken) return isTold(role, tale.quest) ? teller(role, tale.quest) : 0;
    return isReady(tale) || stepOf(tale.quest).before ? waiting(role, tale.quest) : teller(role, tale.quest);
}

bool StoryPasses(Role& role, int dungeon) {
    auto& tale = role.get<Tale>();
    if (!tale.isTaken || isReady(tale) || stepOf(tale.quest).dungeon != dungeon) return false;
    tale.done = quests[tale.quest].needs;
    PayQuest(role, tale.quest, 0);
    return true;
}

std::optional<NpcTalk> StoryTalk(Role& role, int npc) {
    auto& tale = role.get<Tale>();
    int first = steps[0].quest;
    if (tale.quest == first && npc == waiting(role, first)) tale.isTaken = true;        // who comes by himself needn't be sent
    if (npc != WhomTheStoryAwaits(role)) return {};
    auto& step = stepOf(tale.quest);
    if (!tale.isTaken) return says(npc, quests[tale.quest].words, step.answer);
    if (!isReady(tale)) return step.before ? says(npc, step.before, step.deed) : says(npc, quests[tale.quest].words, step.answer);
    int next = after(tale.quest);
    return isTold(role, next) ? says(npc, quests[next].words, stepOf(next).answer) : says(npc, step.thanks, farewell);
}

void AnswerStory(Role& role, int npc, int command) {
    if (command == accept) goOn(role, npc);
    if (command == lead && WhomTheStoryAwaits(role)) LeadTo(role, WhomTheStoryAwaits(role));
    if (command == hear)
        if (auto said = StoryTalk(role, npc)) role.tell<MeetNpc>(*said);
}

NpcTalk::Option ToStory(const Role& role) {
    return {Text{"主线任务：去见{0}", "Main quest: see {0}"}(standing[WhomTheStoryAwaits(role)].name).str(), lead};
}
bool IsNewcomer(const Role& role) { return role.get<Tale>().quest == steps[0].quest; }

QuestState StoryState(const Role& role) {
    auto& [quest, isTaken, done] = role.get<Tale>();
    return {.kind = Quest::mainStory, .id = quest, .done = done, .state = isTaken ? QuestState::taken : QuestState::open};
}

int LevelOfStory(const Role& role) { return stepOf(role.get<Tale>().quest).level; }

void LeadTo(const Role& role, int npc) {
    auto& there = standing[npc];
    role.tell<ChangeMapOrPos>({u8(there.map), sent({float(there.x), float(there.z)}), ChangeMapOrPos::onFoot, MapType::openWorld, {}});
}

std::optional<NewChapter> StoryCalls(const Role& role) {
    auto& tale = role.get<Tale>();
    if (tale.isTaken || stepOf(tale.quest).level == 1 || !isTold(role, tale.quest)) return {};
    return NewChapter{tale.quest, WhomTheStoryAwaits(role)};
}
