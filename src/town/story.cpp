#include "town/story.hpp"

#include "battle/practice_battle.hpp"
#include "battle/training.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "games/melody_stone.hpp"
#include "town/inhabitants.hpp"
#include "town/riddles.hpp"
#include "town/rivers_call.hpp"
#include "world/answers.hpp"
#include "world/folk.hpp"

#include <algorithm>

namespace {
struct Tale {                                           // how far a role has come in it
    int quest = 10001;
    bool isTaken = false;
    int done = 0;                                       // victories that this quest wants
    int heard = 0;                                      // the last one that has ended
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
    int tells = 0;                                      // who tells it, where that isn't whoever waited at the end of the one before
    Riddle riddle = {};                                 // or what is to be heard there
};
constexpr int ownMaster = -1, lostScholar = 2003;
const Step steps[] = {
    {10001, {"去见白眉翁", "Go to Old Whitebrow"}},
    {10002, {"去问药商", "Go and ask the merchant"}},
    {10003, {"迎战水鬼", "Fight the ghosts"}, {0, {4, 4}}, {"散了，都散了。你听，墙根又有虫子叫了。快去告诉白眉翁。", "They are gone, all of them. Listen: there are crickets by the wall again. Go and tell Old Whitebrow."}},
    {.quest = 10004, .answer = {"去问师父", "Go and ask your master"}, .waits = ownMaster},
    {10005, {"去找摆渡人", "Find the Ferryman"}},
    {10006, {"上船", "Step into the boat"}, {0, {4, 12}}, {"铃声停了。他总算可以下船了。回去吧，白眉翁在等你。", "The bell is silent. Now he can leave the boat at last. Go back, Old Whitebrow is waiting."}, {}, 0, 40},
    {.quest = 10011, .answer = {"去问苏大娘", "Go and ask Aunt Su"}, .thanks = 171},
    {10012, {"去找雪地猎户", "Find the Snow Hunter"}, {0, {11}, 80, anAdventure}, {"雪女喘着气：“不是我。她拿了我的蜡烛就走，一步，一响。”", "“It wasn't me,” pants the Snow Maiden. “She took my candle and went. Step, click.”"}, {"去帐篷外听听", "Go and listen"}, 162, 172},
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
    {.quest = 10023, .answer = {"敲回去", "Knock back"}, .opponents = {0, {4, 12}, 90, anAdventure}, .won = {"敲门声停了。摆渡人说：“从那扇门里出来过的，只有一个迷路的书生。”", "The knocking stops. “Only one man ever came back out of that door,” says the Ferryman. “A scholar, and lost.”"}, .thanks = 193, .waits = lostScholar},
    {.quest = 10024, .answer = {"挡住它", "Stand in its way"}, .opponents = {0, {9, 8}, 85, anAdventure}, .won = {"风绕开你，散了。书生松了口气，袖子里还在响。", "The wind goes around you and is gone. The scholar breathes out. His sleeves still rustle."}, .thanks = 194, .waits = lostScholar},
    {.quest = 10025, .answer = {"轻轻进去", "Go in softly"}, .thanks = 195, .dungeon = 4, .waits = lostScholar},
    {.quest = 10026, .answer = {"去渡口", "Go to the ferry"}, .deed = {"听江怎么答", "Listen to the river"}, .thanks = 196},
    {.quest = 10031, .answer = {"我来听听", "I'll listen"}, .won = {"摆碗？这渡口从前有个面摊，六只碗。我去把桌子擦了。", "A table? There was a noodle stall at this ferry, with six bowls. I'll go and wipe it."}, .thanks = 221, .waits = 1001, .tells = 1001,
        .riddle = {81, {"船底下在响什么？", "What is it, under the hull?"}, {"有人在摆碗", "Somebody is laying a table"}, {"有人在数铜钱", "Somebody is counting coins"}, {"有人在敲门", "Somebody is knocking"}}},
    {.quest = 10032, .answer = {"我来听听", "I'll listen"}, .won = {"那它不怕黑，它只是迷路了。我送它出去，轻轻地。", "Then it isn't afraid. It's only lost. I'll carry it out, softly."}, .thanks = 222, .waits = 618, .tells = 618,
        .riddle = {82, {"它在做什么？", "What does it do?"}, {"在叫妈妈", "It calls its mother"}, {"在笑", "It laughs"}, {"在念书", "It learns to read"}}},
    {.quest = 10033, .answer = {"去叫醒他们", "Wake them"}, .opponents = {0, {4, 4, 4}, 80}, .won = {"他们放下刀，在听鼓。收兵了，弟兄们，回家吃饭。", "They have put down their blades and listen. It's over, lads. Go home and eat."}, .thanks = 223, .waits = 2107, .tells = 2107},
    {.quest = 10034, .answer = {"我来听听", "I'll listen"}, .won = {"沙子？江还不懂钱。算了，收下，账上写“已清”。", "Sand? The river doesn't know about money. Never mind. I'll take it, and write “paid”."}, .thanks = 224, .waits = 606, .tells = 606,
        .riddle = {83, {"门缝里落下来的是什么？", "What trickles in there?"}, {"是沙子", "Sand"}, {"是铜钱", "Copper coins"}, {"是大米", "Rice"}}},
    {.quest = 10035, .answer = {"我来听听", "I'll listen"}, .won = {"老学堂的孩子！发大水那年，书才念到一半。好，明晚我从头讲，讲慢些。", "The old school! When the flood came, they were halfway through the book. Tomorrow I'll begin from the start, and slowly."}, .thanks = 225, .waits = 2101, .tells = 2101,
        .riddle = {84, {"后排是谁？", "Who is in the last row?"}, {"一班念书的孩子", "Children who read aloud"}, {"一桌吵架的客人", "Guests who quarrel"}, {"几个念经的和尚", "Monks at prayer"}}},
    {.quest = 10036, .answer = {"我来听听", "I'll listen"}, .won = {"线断了二十年，还在飞。我把风放低些，让它回家。", "Its string broke twenty years ago, and it flies still. I'll lower the wind, and let it come home."}, .thanks = 226, .waits = 604, .tells = 604,
        .riddle = {85, {"天上是什么在响？", "What hums in the sky?"}, {"风筝上的哨子", "The whistle of a kite"}, {"一群蜜蜂", "A swarm of bees"}, {"一口钟", "A bell"}}},
    {.quest = 10037, .answer = {"挡住狼群", "Hold them off"}, .opponents = {0, {5, 5, 5}, 85}, .won = {"狼走了。号角在我手里，还是热的。师父，我接着守。", "The wolves have gone. The horn is in my hand, and still warm. I'll keep the watch now, master."}, .thanks = 227, .waits = 701, .tells = 701},
    {.quest = 10038, .answer = {"我来听听", "I'll listen"}, .won = {"是我奶奶的棒槌！江拿走了它，她骂了江一辈子。", "My grandmother's washing bat! The river took it, and she scolded the river all her life."}, .thanks = 228, .waits = 801, .tells = 801,
        .riddle = {86, {"溪边在做什么？", "What goes on by the brook?"}, {"有人在捶衣裳", "Somebody beats the washing"}, {"有人在鼓掌", "Somebody claps"}, {"马在踩水", "A horse wades through it"}}},
    {.quest = 10039, .answer = {"我来听听", "I'll listen"}, .won = {"原来是一对。我把它们系在一根绳上了。你听，不响了，在说悄悄话呢。", "So they're a pair. I've tied them to one thread. Listen: not a sound. They're whispering."}, .thanks = 229, .waits = 2105, .tells = 2105,
        .riddle = {87, {"一个叫，一个答，是什么？", "One calls, one answers. What are they?"}, {"一对小铃铛", "A pair of small bells"}, {"一对鸟", "A pair of birds"}, {"一对酒杯", "A pair of cups"}}},
    {.quest = 10040, .answer = {"拦住它", "Keep it away"}, .opponents = {0, {12}, 90}, .won = {"江听完了，说：“嗯。”一辈子，我就等这一声。", "The river heard me out, and said: “Mm.” I've waited all my life for that."}, .thanks = 230, .waits = 1303, .tells = 1303},
    {.quest = 10041, .answer = {"我来听听", "I'll listen"}, .won = {"是那只桶！二十年前谁偷了它，我一直没查出来。是江。它还了，不抓。", "That bucket! Twenty years I've wondered who stole it. It was the river. It brought it back, so I won't arrest anybody."}, .thanks = 231, .waits = 2104, .tells = 2104,
        .riddle = {88, {"上来的是什么？", "What comes up?"}, {"一只水桶", "A bucket"}, {"一个小偷", "A thief"}, {"一只水鬼", "A drowned ghost"}}},
    {.quest = 10042, .answer = {"我来听听", "I'll listen"}, .won = {"是我的镐！我扔下它才跑得快。它自己挖了二十年，挖回来了。", "My own pickaxe! I dropped it to run faster. It has dug for twenty years, all by itself, and got home."}, .thanks = 232, .waits = 901, .tells = 901,
        .riddle = {89, {"石头里是什么？", "What is in the rock?"}, {"一把镐头", "A pickaxe"}, {"一颗心在跳", "A beating heart"}, {"滴下来的水", "Dripping water"}}},
    {.quest = 10043, .answer = {"我来听听", "I'll listen"}, .won = {"竹子？它在窗外听了二十年的课，一堂没缺。给它及格。", "The bamboo? It stood there for twenty years, and never missed a lesson. It passes."}, .thanks = 233, .waits = 2106, .tells = 2106,
        .riddle = {90, {"窗边是什么在响？", "What rustles by the window?"}, {"是窗外的竹子", "The bamboo outside"}, {"是一支笔", "A brush"}, {"是一本书", "A book"}}},
    {.quest = 10044, .answer = {"我来听听", "I'll listen"}, .won = {"是阿橹爱吃的煎饼！江记得香味，我记得火候。坐下，今晚人齐了。", "Pancakes, as Little Oar liked them! The river remembers the smell, and I the fire. Sit down. Tonight everybody is here."}, .thanks = 234, .waits = 601, .tells = 601,
        .riddle = {91, {"锅里是什么声音？", "What does the pan do?"}, {"在煎饼", "It fries pancakes"}, {"在煮粥", "It boils porridge"}, {"外面在下雨", "It's only the rain outside"}}},
    {.quest = 10045, .answer = {"我来听听", "I'll listen"}, .won = {"对了。那天你谁也不认识，走两步，听一听。现在江边没有人不认识你。", "Yes. That day you knew nobody: two steps, and you listened. Now there's nobody by the river who doesn't know you."}, .thanks = 235, .waits = 1001, .tells = 1001,
        .riddle = {92, {"那是谁的脚步？", "Whose steps are those?"}, {"是我第一天的脚步", "Mine, on my first day"}, {"是阿灯的脚步", "Little Lamp's"}, {"是水鬼的脚步", "A ghost's"}}},
};
const Text riversAnswer{"江跟着叫了一声：阿橹。又叫了船上每个人，最后是{0}。阿灯先回过头来。", "“Little Oar,” says the river. Then it calls everybody in the boat, and last of all {0}. Little Lamp is the first to turn her head."};
constexpr int riverAnswers = 10026, later = 10031;      // the quest that ends with it · the first one behind it
constexpr int beginner = 601, stonesMap = 2;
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
bool goesOnAt(const Role& role, int quest) { return isTold(role, quest) && !stepOf(quest).tells; }         // right where the one before has ended

int waiting(const Role& role, int quest) {              // for somebody with this quest
    if (int waits = stepOf(quest).waits) return waits == ownMaster ? HeadOfSchool(role.kind) : waits;
    for (auto& npc : standing.all())
        if (quests[quest].place == npc.place()) return npc.id;
    return beginner;
}
int teller(const Role& role, int quest) {               // of a quest: whoever waits at the end of the one before
    if (int tells = stepOf(quest).tells) return tells;
    int before = 0;
    for (auto& step : steps) {
        if (step.quest == quest) break;
        before = step.quest;
    }
    return before ? waiting(role, before) : beginner;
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

void succeed(Role& role, int npc, const Step& step) {
    role.get<Tale>().done = quests[step.quest].needs;
    int next = WhomTheStoryAwaits(role);
    if (next == npc) sayAfterwards(role, npc, step.won, {"然后呢？", "What now?"}, hear(npc));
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
        else sayAfterwards(listener, npc, step.riddle.again, {"再听一次", "Listen again"}, accept(npc));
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
            if (auto& tale = role->get<Tale>(); tale.quest == Quest::allIsTold && !tale.heard) tale = {later, false};         // there was no more to tell then
            bool isThere = role->map == stonesMap && distance(role->at, besideTheStone) < 4 && bringsTune(*role);
            if (!isThere) listening.erase(role->id);
            else if (listening.insert(role->id).second)
                role->tell<MeetNpc>({.npc = singingStone, .state = 2, .options = {CanAnswer(*role, singingStone, {}, hearTune)}, .kind = NpcTalk::question, .line = u16(stepOf(role->get<Tale>().quest).tune)});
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
    tale = {next, next == Quest::allIsTold || goesOnAt(role, next), 0, finished};
    bool goesOn = tale.isTaken && next != Quest::allIsTold;
    if (isDeed(finished)) {
        if (goesOn) takeUp(role, npc);
        return;
    }
    if (finished == riverAnswers) role.tell<MeetNpc>({.npc = i16(npc), .words = riversAnswer(role.name).str(), .state = 2, .options = {{farewell.str(), u16(-1)}}});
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
    if (!tale.isTaken) return says(role, npc, quests[tale.quest].words, step.answer);
    if (!isReady(tale)) return step.before ? says(role, npc, step.before, step.deed) : says(role, npc, quests[tale.quest].words, step.answer);
    int next = after(tale.quest);
    return goesOnAt(role, next) ? says(role, npc, quests[next].words, stepOf(next).answer) : says(role, npc, step.thanks, tale.quest == riverAnswers ? step.deed : farewell);
}

NpcTalk::Option ToStory(Role& role, int npc) {
    int next = WhomTheStoryAwaits(role);
    return CanAnswer(role, npc, Text{"主线任务：去见{0}", "Main quest: see {0}"}(CalledName(next, "the ")), lead);
}
bool IsNewcomer(const Role& role) { return role.get<Tale>().quest == steps[0].quest; }

QuestState StoryState(const Role& role) {
    auto& [quest, isTaken, done, heard] = role.get<Tale>();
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
