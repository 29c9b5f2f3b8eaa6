// The story of the practice world, which leads from one inhabitant to the next.
#include "battle/practice_battle.hpp"
#include "battle/training.hpp"
#include "common/reward.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "town/inhabitants.hpp"

#include <algorithm>

namespace {
// The story

struct Quest { int id, kind, needs; std::string place; int words; };       // needs: victories · place: who waits there goes on with it
Table<Quest> questRows{"Task", {"TaskID", "TaskType", "Number1", "CompletePosition", "NpcDialog"}};
constexpr int mainStory = 4;

struct Errands {                                        // how far a role has come in it
    int task = 0;                                       // the one it is at; 0: nobody has asked anything of it yet
    int done = 0;                                       // victories that this task wants
};

// What the player answers to each of its tasks, and whom that leads to fight.
struct Step {
    int quest;
    Text answer;
    Opponents opponents = {};
    Text won = {};
};
const Step steps[] = {
    {10001, {"去见白眉翁", "Go to Old Whitebrow"}},
    {10002, {"去问药商", "Go and ask the merchant"}},
    {10003, {"迎战水鬼", "Fight the ghosts"}, {0, {4, 4}, 55}, {"散了，都散了。你听，墙根又有虫子叫了。快去告诉白眉翁。", "They are gone, all of them. Listen: there are crickets by the wall again. Go and tell Old Whitebrow."}},
    {10004, {"去问师父", "Go and ask your master"}},
    {10005, {"去找摆渡人", "Find the Ferryman"}},
    {10151, {"上船", "Step into the boat"}, {0, {4, 12}, 60}, {"铃声停了。他总算可以下船了。回去吧，白眉翁在等你。", "The bell is silent. Now he can leave the boat at last. Go back, Old Whitebrow is waiting."}},
};
constexpr int beginner = 601, epilogue = 40, over = -1;
const Text farewell{"我听见了", "I can hear it"};

enum Command : u16 { accept = 1, lead };

struct Standing { int id; Text name; int map, x, z; };
Table<Standing> standing{"Npc", {"ID", "Name", "MapID", "CoordinateX", "CoordinateY"}};

std::vector<Quest> story() {
    std::vector<Quest> all;
    std::ranges::copy_if(questRows.all(), std::back_inserter(all), [](auto& quest) { return quest.kind == mainStory; });
    return all;
}
std::optional<Quest> after(int quest) {                 // 0: the first
    auto all = story();
    auto next = quest ? std::ranges::find(all, quest, &Quest::id) : all.begin();
    if (quest && next != all.end()) ++next;
    return next == all.end() ? std::nullopt : std::optional(*next);
}
const Step& step(int quest) { return *std::ranges::find(steps, quest, &Step::quest); }

int waiting(const Role& role, int quest) {              // for somebody with this task
    if (quest == 10004) return MasterOf(role);
    for (auto& npc : standing.all())
        if (questRows[quest].place == Text("({0},{1},{2})")(npc.map, npc.x, npc.z).en) return npc.id;
    return beginner;
}
int teller(const Role& role, int quest) {               // of a task: whoever waits at the end of the one before
    int before = 0;
    for (auto& each : story()) {
        if (each.id == quest) break;
        before = each.id;
    }
    return before ? waiting(role, before) : beginner;
}
bool isReady(const Role& role) {
    auto& [task, done] = role.get<Errands>();
    return !task || done >= questRows[task].needs;
}
int whoIsNext(const Role& role) {
    int task = role.get<Errands>().task;
    return !task ? beginner : task == over ? 0 : isReady(role) ? waiting(role, task) : teller(role, task);
}

NpcTalk::Option option(const Text& words, Command command) { return {words.str(), command}; }

// A talk

NpcTalk greeting(const Role& role, int npc) {
    auto said = Greeting(role, npc);
    if (int task = role.get<Errands>().task; task != over) {
        bool isNew = task <= after(0)->id;              // the newcomer guide only lets through what comes first
        auto quest = option(Text{"主线任务：去见{0}", "Main quest: see {0}"}(standing[whoIsNext(role)].name), lead);
        said.options.insert(isNew ? said.options.begin() : said.options.end(), quest);
    }
    return said;
}

NpcTalk talk(const MeetNpc::Request& asked, Role& role) {
    auto& [task, done] = role.get<Errands>();
    if (asked.state != Meets::talks) return {.npc = asked.npc, .kind = NpcTalk::silence};
    if (!task && asked.npc == waiting(role, after(0)->id)) task = after(0)->id;         // who comes by himself needn't be sent
    if (task == over || asked.npc != whoIsNext(role)) return greeting(role, asked.npc);
    auto next = isReady(role) ? after(task) : std::optional(questRows[task]);
    NpcTalk said{.npc = asked.npc, .state = 2, .kind = NpcTalk::chance, .line = u16(next ? next->words : epilogue)};
    said.options.push_back(option(next ? step(next->id).answer : farewell, accept));
    return said;
}

// What the player answers

void leadTo(const Role& role, int npc) {
    auto& there = standing[npc];
    role.tell<ChangeMapOrPos>({u8(there.map), sent({float(there.x), float(there.z)}), ChangeMapOrPos::onFoot, MapType::openWorld, {}});
}

bool isFought(int quest) { return !step(quest).opponents.monsters.empty(); }

void sayAfterwards(const Role& role, int npc, const Text& words, const Text& answer, Command command) {
    role.tell<MeetNpc>({.npc = i16(npc), .words = words.str(), .state = 2, .options = {option(answer, command)}});
}

Routine encourage(u32 id, int task, int npc) {          // whoever has lost tries again at once, if he likes
    auto now = [id] {
        auto role = practice().roles.find(id);
        return role == practice().roles.end() ? nullptr : &role->second;
    };
    co_await until([now] { return !now() || !now()->get<Training>().arena; });
    if (auto* role = now(); role && role->get<Errands>().task == task && !isReady(*role))
        sayAfterwards(*role, npc, {"先喘口气。听准了再出手，它们也累了。", "Catch your breath. They are tired as well: listen first, then strike."},
            {"再来一次", "Try again"}, accept);
}

void fight(Role& role, const Step& now, int npc) {
    BeginPracticeBattle(role, now.opponents, [&now, npc](Role& winner) {
        winner.get<Errands>().done = questRows[now.quest].needs;
        sayAfterwards(winner, npc, now.won, Text{"回去见{0}", "Go back to {0}"}(standing[whoIsNext(winner)].name), lead);
        GiveReward(winner, now.quest);
    });
    practice().run(encourage(role.id, now.quest, npc));
}

void takeUp(Role& role, int npc) {
    if (isReady(role)) leadTo(role, whoIsNext(role));
    else fight(role, step(role.get<Errands>().task), npc);
}
Routine takeUpLater(u32 id, int task, int npc) {        // first one hears what one has got
    co_await wait(6);
    auto role = practice().roles.find(id);
    if (role != practice().roles.end() && role->second.get<Errands>().task == task) takeUp(role->second, npc);
}

void goOn(Role& role, int npc) {
    auto& [task, done] = role.get<Errands>();
    if (task == over || npc != whoIsNext(role)) return;
    if (isReady(role)) {
        int finished = task;
        auto next = after(task);
        task = next ? next->id : over;
        done = 0;
        bool isPaid = finished && !isFought(finished);  // a fight was paid as it was won
        if (isPaid) GiveReward(role, finished);
        if (!next) return;
        if (isPaid) return practice().run(takeUpLater(role.id, task, npc));
    }
    takeUp(role, npc);
}

void answer(const AnswerNpc::Request& chosen, Role& role) {
    if (chosen.command == accept) goOn(role, chosen.npc);
    if (chosen.command == lead && role.get<Errands>().task != over) leadTo(role, whoIsNext(role));
    TakeOffer(role, chosen.npc, chosen.command);
}
}

int WhomTheStoryAwaits(const Role& role) { return whoIsNext(role); }

// Whoever comes back, or stands somewhere else than where the story goes on, hears once who waits, and how to get there.
namespace {
constexpr double soon = 8;                              // seconds after an entry
constexpr double late = 14;                             // after a new task: else one would be on the way
constexpr double hesitates = 40;                        // without a step, once one was
constexpr double away = 3;                              // longer than a connection is lost
constexpr float beside = 5;

struct Thread {                                         // as a role has heard it
    int task = 0;
    Place at = {};
    double seen = -away, tells = 0;                     // tells: then, if nothing happens before
};

bool isWith(const Role& role, int npc) {
    auto& there = standing[npc];
    return role.map == there.map && distance(role.at, {float(there.x), float(there.z)}) < beside;
}

void remind(const Role& role) {
    int npc = whoIsNext(role);
    Text words = isWith(role, npc) ? Text{"{0}就在你身边，有话对你说。", "{0} is right beside you, with something to say."}
                                   : Text{"{0}在等你。和附近的人说话，选主线任务，就有人带路。",
                                         "{0} is waiting for you. Talk to anybody near you and choose the main quest: it leads you there."};
    role.tell<Notice>({words(CalledName(npc)).str()});
}

void follow(Thread& thread, const Role& role) {
    int task = role.get<Errands>().task;
    bool enters = gameTime() > std::exchange(thread.seen, gameTime()) + away, isNew = std::exchange(thread.task, task) != task;
    bool isBusy = distance(std::exchange(thread.at, role.at), role.at) > 0.1f || role.get<Training>().arena;
    if (enters || isNew) thread.tells = gameTime() + (enters ? soon : late);
    else if (isBusy && thread.tells) thread.tells = isWith(role, whoIsNext(role)) ? 0 : gameTime() + hesitates;          // who arrives is spoken to
    if (!thread.tells || gameTime() < thread.tells) return;
    thread.tells = 0;
    remind(role);
}

Routine hold() {
    std::map<u32, Thread> threads;
    for (;; co_await wait(0.5))
        for (auto& visit : practice().visits)
            if (auto* role = visit.role; role && role->account && role->get<Errands>().task > 0) follow(threads[role->id], *role);
}
}

void town(Feature& f) {
    f.practice<MeetNpc>(talk);
    f.practice<AnswerNpc>(answer);
    practice().run(hold());
}
