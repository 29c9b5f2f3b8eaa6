#include "town/story.hpp"

#include "battle/practice_battle.hpp"
#include "battle/training.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "games/melody_stone.hpp"
#include "town/inhabitants.hpp"
#include "town/riddles.hpp"
#include "town/rivers_call.hpp"
#include "world/folk.hpp"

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
    Opponents opponents = {};
    Text won = {};
    Text deed = {};                                     // the answer that begins what is to be done, where it isn't the first
    int before = 0;                                     // what is said before it, by whoever waits at the end; else one fights where one is asked
    int thanks = 0;                                     // what is said at the end while there is nothing new yet
    int dungeon = 0;                                    // in place of a fight
    int tune = 0;                                       // or a row of QuestionSound, which the melody stone sings
    int waits = 0;                                      // who does at the end, where the place doesn't tell
    Riddle riddle = {};                                 // or what is to be heard there
};
constexpr int ownMaster = -1, lostScholar = 2003;
const Step steps[] = {
    {10001, {"去见白眉翁", "Go to Old Whitebrow"}},
    {10002, {"去问药商", "Go and ask the merchant"}},
    {10003, {"迎战水鬼", "Fight the ghosts"}, {0, {4, 4}, 55}, {"散了，都散了。你听，墙根又有虫子叫了。快去告诉白眉翁。", "They are gone, all of them. Listen: there are crickets by the wall again. Go and tell Old Whitebrow."}},
    {.quest = 10004, .answer = {"去问师父", "Go and ask your master"}, .waits = ownMaster},
    {10005, {"去找摆渡人", "Find the Ferryman"}},
    {10006, {"上船", "Step into the boat"}, {0, {4, 12}, 60}, {"铃声停了。他总算可以下船了。回去吧，白眉翁在等你。", "The bell is silent. Now he can leave the boat at last. Go back, Old Whitebrow is waiting."}, {}, 0, 40},
    {.quest = 10011, .answer = {"去问苏大娘", "Go and ask Aunt Su"}, .thanks = 171},
    {10012, {"去找雪地猎户", "Find the Snow Hunter"}, {0, {11}, 80}, {"雪女喘着气：“不是我。她拿了我的蜡烛就走，一步，一响。”", "“It wasn't me,” pants the Snow Maiden. “She took my candle and went. Step, click.”"}, {"去帐篷外听听", "Go and listen"}, 162, 172},
    {.quest = 10013, .answer = {"去问采药姑娘", "Go and ask the Herb Girl"}, .won = {"一步，一响。她刚从林子里过去，鸟都给她让了路。", "Step, click. She has just gone through the wood, and the birds made way for her."},
        .deed = {"屏住气听", "Hold your breath"}, .before = 163, .thanks = 173,
        .riddle = {31, {"林子里是什么？", "What is in the wood?"}, {"鞋里有颗钉的人", "Somebody with a nail in one shoe"}, {"拄拐杖的人", "Somebody with a stick"}, {"一头驴", "A donkey"}}},
    {.quest = 10014, .answer = {"跟着安静走", "Follow the silence"}, .won = {"是烛火。她拿手护着它，上台去了。", "A candle. She has gone up with it, and shields it with her hand."},
        .deed = {"蹲下来听", "Crouch down and listen"}, .before = 164, .thanks = 174,
        .riddle = {32, {"碗底下是什么？", "What is under it?"}, {"一点烛火", "A candle flame"}, {"一滴水", "A drop of water"}, {"一只蟋蟀", "A cricket"}}},
    {.quest = 10015, .answer = {"上台听一夜", "Listen for a night"}, .thanks = 175, .dungeon = 1},
    {.quest = 10016, .answer = {"把铃贴上去", "Hold out the bell"}, .thanks = 176},
    {.quest = 10021, .answer = {"去敲给它听", "Go and knock for it"}, .won = {"石头跟着唱了一支船歌。唱到最后，缺了一个音。", "The stone joins in. It's a rowing song, and its last note is missing."}, .thanks = 191, .tune = 11, .waits = ownMaster},
    {.quest = 10022, .answer = {"去找摆渡人", "Find the Ferryman"}, .thanks = 192},
    {.quest = 10023, .answer = {"敲回去", "Knock back"}, .opponents = {0, {4, 12}, 70}, .won = {"敲门声停了。摆渡人说：“从那扇门里出来过的，只有一个迷路的书生。”", "The knocking stops. “Only one man ever came back out of that door,” says the Ferryman. “A scholar, and lost.”"}, .thanks = 193, .waits = lostScholar},
    {.quest = 10024, .answer = {"挡住它", "Stand in its way"}, .opponents = {0, {9, 8}, 100}, .won = {"风绕开你，散了。书生松了口气，袖子里还在响。", "The wind goes around you and is gone. The scholar breathes out. His sleeves still rustle."}, .thanks = 194, .waits = lostScholar},
    {.quest = 10025, .answer = {"轻轻进去", "Go in softly"}, .thanks = 195, .dungeon = 4, .waits = lostScholar},
    {.quest = 10026, .answer = {"去渡口", "Go to the ferry"}, .deed = {"听江怎么答", "Listen to the river"}, .thanks = 196},
};
const Text end{"江跟着叫了一声：阿橹。又叫了船上每个人，最后是{0}。阿灯先回过头来。", "“Little Oar,” says the river. Then it calls everybody in the boat, and last of all {0}. Little Lamp is the first to turn her head."};
constexpr int beginner = 601, stonesMap = 2;
constexpr Place besideTheStone{101, 106};
const Text farewell{"我听见了", "I can hear it"};

enum Command : u16 { accept = 1, lead, hear, heardTune };

const Step& stepOf(int quest) {
    static const Step none{};
    auto step = std::ranges::find(steps, quest, &Step::quest);
    return step == std::end(steps) ? none : *step;
}
int after(int quest) {
    auto step = std::ranges::find(steps, quest, &Step::quest);
    return step + 1 == std::end(steps) ? Quest::allIsTold : step[1].quest;
}
bool isTold(const Role& role, int quest) { return quest != Quest::allIsTold && role.level >= quests[quest].level; }

int waiting(const Role& role, int quest) {              // for somebody with this quest
    if (int waits = stepOf(quest).waits) return waits == ownMaster ? HeadOfSchool(role.kind) : waits;
    for (auto& npc : standing.all())
        if (quests[quest].place == npc.place()) return npc.id;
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
    auto kind = std::ranges::count(spokenLines.all(), group, &SpokenLine::group) > 1 ? NpcTalk::conversation : NpcTalk::chance;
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

bool isDeed(int quest) { return quests[quest].needs; }              // it is paid as it is done

void succeed(Role& role, int npc, const Step& step) {
    role.get<Tale>().done = quests[step.quest].needs;
    int next = WhomTheStoryAwaits(role);
    if (next == npc) sayAfterwards(role, npc, step.won, {"然后呢？", "What now?"}, hear);
    else sayAfterwards(role, npc, step.won, Text{"去见{0}", "Go to {0}"}(CalledName(next, "the ")), lead);
    PayQuest(role, step.quest, 0);
}

void fight(Role& role, int npc) {
    auto& step = stepOf(role.get<Tale>().quest);
    BeginPracticeBattle(role, step.opponents, [&step, npc](Role& winner) { succeed(winner, npc, step); });
    practice().run(encourage(role.id, step.quest, npc));
}

void listen(Role& role, int npc) {
    AskByEar(role, npc, stepOf(role.get<Tale>().quest).riddle, [npc](Role& listener, bool isRight) {
        auto& step = stepOf(listener.get<Tale>().quest);
        if (isRight) succeed(listener, npc, step);
        else sayAfterwards(listener, npc, step.riddle.again, {"再听一次", "Listen again"}, accept);
    });
}

// Whoever comes to the stone with a tune hears what it makes of it.
bool bringsTune(const Role& role) {
    auto& tale = role.get<Tale>();
    return tale.isTaken && !isReady(tale) && stepOf(tale.quest).tune;
}
Routine sing() {
    std::set<u32> listening;
    for (;; co_await wait(0.5))
        for (auto& visit : practice().visits) {
            auto* role = visit.role;
            if (!role) continue;
            bool isThere = role->map == stonesMap && distance(role->at, besideTheStone) < 4 && bringsTune(*role);
            if (!isThere) listening.erase(role->id);
            else if (listening.insert(role->id).second)
                role->tell<MeetNpc>({.npc = singingStone, .state = 2, .options = {{"", heardTune}}, .kind = NpcTalk::question, .line = u16(stepOf(role->get<Tale>().quest).tune)});
        }
}
void hearTune(Role& role) {
    auto& tale = role.get<Tale>();
    if (!bringsTune(role)) return;
    int quest = tale.quest;
    tale.done = quests[quest].needs;
    sayAfterwards(role, singingStone, stepOf(quest).won, {"这支曲子，师父哼过", "Your master used to hum this"}, lead);
    PayQuest(role, quest, 0);
}

void takeUp(Role& role, int npc) {
    auto& tale = role.get<Tale>();
    auto& step = stepOf(tale.quest);
    if (isReady(tale) || npc != WhomTheStoryAwaits(role)) LeadTo(role, WhomTheStoryAwaits(role));
    else if (step.tune) role.tell<ChangeMapOrPos>({stonesMap, sent(besideTheStone), ChangeMapOrPos::onFoot, MapType::openWorld, {}});
    else if (step.dungeon) EnterDungeonOf(role, step.dungeon);
    else if (step.riddle.sound) listen(role, npc);
    else fight(role, npc);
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
    if (isDeed(finished)) {
        if (goesOn) takeUp(role, npc);
        return;
    }
    if (next == Quest::allIsTold) role.tell<MeetNpc>({.npc = i16(npc), .words = end(role.name).str(), .state = 2, .options = {{farewell.str(), u16(-1)}}});
    PayQuest(role, finished, 0);
    if (goesOn) practice().run(takeUpLater(role.id, next, npc));
}
}

int WhomTheStoryAwaits(const Role& role) {
    auto& tale = role.get<Tale>();
    if (StoryRests(role)) return DoesRiverCall(role) ? hearsTheRiver : 0;
    return tale.isTaken && (isReady(tale) || stepOf(tale.quest).before) ? waiting(role, tale.quest) : teller(role, tale.quest);
}

bool StoryRests(const Role& role) {
    auto& tale = role.get<Tale>();
    return tale.quest == Quest::allIsTold || (!tale.isTaken && !isTold(role, tale.quest));
}

bool StoryLeadsTo(const Role& role, int dungeon) {
    auto& tale = role.get<Tale>();
    return tale.isTaken && !isReady(tale) && stepOf(tale.quest).dungeon == dungeon;
}
void StoryPasses(Role& role, int dungeon) {
    if (!StoryLeadsTo(role, dungeon)) return;
    auto& tale = role.get<Tale>();
    tale.done = quests[tale.quest].needs;
    PayQuest(role, tale.quest, 0);
}

std::optional<NpcTalk> StoryTalk(Role& role, int npc) {
    auto& tale = role.get<Tale>();
    int first = steps[0].quest;
    if (tale.quest == first && npc == waiting(role, first)) tale.isTaken = true;        // who comes by himself needn't be sent
    if (StoryRests(role) || npc != WhomTheStoryAwaits(role)) return {};
    auto& step = stepOf(tale.quest);
    if (!tale.isTaken) return says(npc, quests[tale.quest].words, step.answer);
    if (!isReady(tale)) return step.before ? says(npc, step.before, step.deed) : says(npc, quests[tale.quest].words, step.answer);
    int next = after(tale.quest);
    return isTold(role, next) ? says(npc, quests[next].words, stepOf(next).answer) : says(npc, step.thanks, next == Quest::allIsTold ? step.deed : farewell);
}

void AnswerStory(Role& role, int npc, int command) {
    if (command == accept) goOn(role, npc);
    if (command == lead && WhomTheStoryAwaits(role)) LeadTo(role, WhomTheStoryAwaits(role));
    if (command == heardTune) hearTune(role);
    if (command == hear)
        if (auto said = StoryTalk(role, npc)) role.tell<MeetNpc>(*said);
}

NpcTalk::Option ToStory(const Role& role) {
    return {Text{"主线任务：去见{0}", "Main quest: see {0}"}(CalledName(WhomTheStoryAwaits(role), "the ")).str(), lead};
}
bool IsNewcomer(const Role& role) { return role.get<Tale>().quest == steps[0].quest; }

QuestState StoryState(const Role& role) {
    auto& [quest, isTaken, done] = role.get<Tale>();
    return {.kind = Quest::mainStory, .id = quest, .done = done, .state = isTaken ? QuestState::taken : QuestState::open};
}

int LevelOfStory(const Role& role) { return quests[role.get<Tale>().quest].level; }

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
