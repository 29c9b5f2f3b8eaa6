#include "town/errands.hpp"

#include "battle/practice_battle.hpp"
#include "battle/training.hpp"
#include "common/daily.hpp"
#include "common/gain.hpp"
#include "common/map_messages.hpp"
#include "common/messages.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "growth/titles.hpp"
#include "items/bag.hpp"
#include "town/inhabitants.hpp"
#include "town/rivers_call.hpp"
#include "town/story.hpp"
#include "world/answers.hpp"
#include "world/folk.hpp"
#include "world/parties.hpp"

#include <algorithm>

namespace {
struct Errands {
    struct Errand { int quest = 0, done = 0; };
    std::vector<Errand> taken = {};
    std::set<int> once = {}, told = {};                 // what is paid only once, and has been · of which one knows that it's done
    std::map<int, int> met = {};                        // whom one has met, by the sound: the server's day of the first time
    std::map<std::pair<int, int>, int> turns = {};      // whose turn it is, by errand and part

    static Errands first(const Role& role);             // what it could do before isn't new
};

struct Errand {
    int quest;
    int npc, level;
    Hours::Row row;
    Text name, deed;                                    // what one asks for · the answer that begins it
    int minutes;
};
const Errand errands[] = {
    {1001, drillMaster, 5, Hours::lessons, {"师门功课", "Faction lessons"}, {"开始", "Begin"}, 1},
    {2001, constable, 20, Hours::exorcism, {"驱魔", "Exorcism"}, {"去听听", "Go and listen"}, 1},
    {6001, herbGirl, 8, Hours::bounties, {"赏金任务", "Bounty"}, {"我去赶走它", "I'll see it off"}, 1},
    {3001, oldWhitebrow, 30, Hours::training, {"修炼任务", "Training"}, {"去寒潭", "Go to the cold pool"}, 1},
    {7001, peddler, 10, Hours::treasureMaps, {"找半张宝图", "Half a treasure map"}, {"把图给我", "Give me the map"}, 2},
};
// What an errand is about this time: where it is, what one hears there, and what one does otherwise than the last time.
struct Quarry {
    int id, errand, part;
    int x, z;                                           // on the same map; none: right there
    Text asks;                                          // says whoever wants it done, and often what helps
    Run<i32> monsters;                                  // against whoever finds no better way; without them, he listens again
    Quiz quiz;                                          // how one meets it: the right way needs no fight
    Text won;

    Place at() const { return {float(x), float(z)}; }
};
Table<Quarry> quarries{"Quarry", {"ID", "Errand", "Part", "X", "Z", "Asks", "Monsters", "Sound", "Question", "Right", "Wrong", "AlsoWrong", "Won"}};

constexpr int treasureMap = 13402, pool = 3, listening = 3001, halfAMap = 7001;
constexpr Place atThePool{37, 166};                     // beside it: in it one trains
constexpr float near = 10;
constexpr double incense = 60;

// Paid once, when the role can do it.
struct Favor { int quest, npc, from; Text answer; int (*done)(const Role&); };
const Favor deeds[] = {
    {5001, auntSu, 10, {"坐下吃面", "Sit down and eat"}, [](const Role& role) { return role.level; }},
    {4001, terraceGuard, 10, {"收下", "Take it"}, [](const Role& role) { return int(HasPassed(role, 1)); }},
    {4002, lostScholar, 40, {"收下", "Take it"}, [](const Role& role) { return int(HasPassed(role, 4)); }},
};

Errands Errands::first(const Role& role) {
    Errands own;
    for (auto& deed : deeds)
        if (deed.done(role) >= quests[deed.quest].needs) own.told.insert(deed.quest);
    return own;
}
bool isDue(const Favor& deed, const Role& role) {
    return deed.done(role) >= quests[deed.quest].needs && !role.get<Errands>().once.contains(deed.quest);
}

auto find(auto& all, const Errand& errand) {
    return std::ranges::find_if(all.taken, [&](auto& taken) { return quests[taken.quest].kind == quests[errand.quest].kind; });
}
const Errand* errandOf(int quest) {
    auto errand = std::ranges::find_if(errands, [&](auto& errand) { return quests[errand.quest].kind == quests[quest].kind; });
    return quests.has(quest) && errand != std::end(errands) ? errand : nullptr;
}
bool isTaken(Role& role, const Errand& errand) {
    auto& own = role.get<Errands>();
    return find(own, errand) != own.taken.end();
}
int left(Role& role, const Errand& errand) { return std::max(0, MostToday(errand.row) - TimesToday(role, errand.row)); }

void take(Role& role, const Errand& errand) {
    if (isTaken(role, errand)) return;
    if (!left(role, errand)) throw Refusal{Text{"今天的{0}都做完了", "{0}: that was all for today"}(errand.name)};
    role.get<Errands>().taken.push_back({errand.quest});
}

void say(const Role& role, int npc, const Text& words, Rows<NpcTalk::Option, u8> options) {
    role.tell<MeetNpc>({.npc = i16(npc), .words = words.str(), .state = 2, .options = std::move(options)});
}
void begin(Role& role, const Errand& errand);
NpcTalk::Option toDo(Role& role, const Errand& errand, const Text& words) {
    return CanAnswer(role, errand.npc, words, [&errand](Role& role) { begin(role, errand); });
}

void pay(Role& role, const Errand& errand) {
    auto& all = role.get<Errands>();
    auto taken = find(all, errand);
    int times = TimesToday(role, errand.row);
    all.taken.erase(taken);
    Did(role, errand.row, errand.minutes);
    PayQuest(role, errand.quest, times);
    if (errand.quest == listening) CountDeed(role, Deed::cultivation);
}

struct Quarries {                                       // what it can be about now, and whose turn it is
    std::span<const Quarry> all;
    int& turn;
};
Quarries quarriesOf(Role& role, const Errand& errand) {
    auto& own = role.get<Errands>();
    auto taken = find(own, errand);
    std::pair kind(errand.quest, taken == own.taken.end() ? 0 : taken->done);
    return {std::ranges::equal_range(quarries.all(), kind, {}, [](auto& each) { return std::pair(each.errand, each.part); }), own.turns[kind]};
}
const Quarry* quarryOf(Role& role, const Errand& errand) {
    auto [all, turn] = quarriesOf(role, errand);
    return all.empty() ? nullptr : &all[size_t(turn) % all.size()];         // none: it is the same each time
}
void turnOver(Role& role, const Errand& errand) {       // from day to day one after the other; only of lessons nobody knows which is next
    auto [all, turn] = quarriesOf(role, errand);
    turn += quests[errand.quest].needs > 1 ? 1 + Any(int(all.size()) - 1) : 1;
}

void meet(Role& role, const Errand& errand);

void ask(Role& role, const Errand& errand) {            // what it is about, and why one cares
    if (!left(role, errand)) return say(role, errand.npc, {"今天的活儿都做完了，坐下歇歇耳朵。", "That was all for today. Sit down and rest your ears."}, {});
    if (auto* quarry = quarryOf(role, errand)) return say(role, errand.npc, quarry->asks, {toDo(role, errand, errand.deed)});
    int group = quests[errand.quest].words;
    role.tell<MeetNpc>({.npc = i16(errand.npc), .state = 2, .options = {toDo(role, errand, errand.deed)}, .line = u16(group)});
}

void done(Role& role, const Errand& errand, const Text& how) {
    auto taken = find(role.get<Errands>(), errand);
    if (taken == role.get<Errands>().taken.end()) return;               // given up meanwhile
    turnOver(role, errand);
    if (++taken->done < quests[errand.quest].needs) {
        Text next = TimesToday(role, errand.row) ? Text() : Text{"", " "} + quarryOf(role, errand)->asks;          // later one knows what comes
        return AskInTown(role, errand.npc, how + next, {{{"继续", "Go on"}, [&errand](Role& role) { meet(role, errand); }}, {{"歇一会儿", "Rest a while"}}});
    }
    pay(role, errand);
    int again = left(role, errand);
    Text all = again ? Text{"今天还能做{0}次。", " {0} more today."}(again) : Text{"今天的都做完了。", " That was all for today."};
    std::vector<Choice> choices{{{"先到这里", "Enough for now"}}};
    auto another = [&errand](Role& role) {
        auto* next = quarryOf(role, errand);
        next && next->x ? ask(role, errand) : begin(role, errand);          // right there one knows by now what it is about
    };
    if (again) choices.insert(choices.begin(), {{"再来一次", "Once more"}, another});
    AskInTown(role, errand.npc, how + all, std::move(choices));
}

void fight(Role& role, const Errand& errand, const Quarry& quarry) {
    Text won = quarry.quiz.sound ? Text{"硬是打跑了。下回先听我说完。", "Gone, but the hard way. Next time, listen to me first."} : quarry.won;
    BeginPracticeBattle(role, {0, quarry.monsters}, [&errand, won](Role& winner) { done(winner, errand, won); });
}
void miss(Role& role, const Errand& errand, const Quarry& quarry) {
    if (quarry.monsters.empty()) return AskInTown(role, errand.npc, listenAgain, {{{"再听一次", "Listen again"}, [&errand](Role& role) { meet(role, errand); }}});
    AskInTown(role, errand.npc, {"它不吃这一套，冲着你来了。", "It doesn't care for that, and comes at you."},
        {{{"迎战", "Fight"}, [&errand, &quarry](Role& role) { fight(role, errand, quarry); }}});
}
bool isKnownTo(Role& role, const Quarry& quarry) {      // whoever could fight, too, and was met a week ago
    constexpr int aWeek = 7;
    int first = role.get<Errands>().met.try_emplace(quarry.quiz.sound, ServerDay()).first->second;
    return !quarry.monsters.empty() && ServerDay() >= first + aWeek;
}
void meet(Role& role, const Errand& errand) {           // whoever it is about this time
    auto& quarry = *quarryOf(role, errand);
    if (!quarry.quiz.sound) return fight(role, errand, quarry);
    if (isKnownTo(role, quarry))
        return LetHear(role, errand.npc, quarry.quiz.sound, [&errand, &quarry](Role& role) {
            done(role, errand, Text{"它听出了你的脚步，没等你开口。", "It knows your step by now, and didn't wait for more. "} + quarry.won);
        });
    AskByEar(role, errand.npc, quarry.quiz, [&errand, &quarry](Role& role, bool isRight) {
        if (isRight) done(role, errand, quarry.won);
        else miss(role, errand, quarry);
    });
}

bool isLed(const Role& role) {
    auto* party = Parties::instance().of(role.id);
    return party && party->followers.contains(role.id);
}

void begin(Role& role, const Errand& errand) {
    if (!left(role, errand)) return ask(role, errand);
    take(role, errand);
    auto* quarry = quarryOf(role, errand);
    auto lead = [&](int map, Place at) { role.tell<ChangeMapOrPos>({u8(map), sent(at), ChangeMapOrPos::onFoot, MapType::openWorld, {}}); };
    int map = standing[errand.npc].map;
    bool isHere = quarry && (!quarry->x || (isLed(role) && role.map == map));         // a captain leads past it
    if (quarry) return isHere ? meet(role, errand) : lead(map, quarry->at());
    if (errand.quest == listening) return lead(pool, atThePool);
    if (!role.get<Bag>().GetBagItemNum(treasureMap)) GiveReward(role, errand.quest);
    AskInTown(role, errand.npc, {"拿好。打开它，脚自己会走。", "Here. Open it, and your feet will know the way."},
        {{{"打开宝图", "Open the map"}, [npc = errand.npc](Role& role) { role.tell<MeetNpc>({.npc = i16(npc), .words = "#GetTreasure"}); }}, {{"先收着", "Keep it for later"}}});
}
void dig(Role& role) {                                  // while one digs on with other maps, nobody asks
    auto& map = *errandOf(halfAMap);
    if (!isTaken(role, map)) return;
    if (role.get<Bag>().GetBagItemNum(treasureMap)) pay(role, map);
    else done(role, map, {"这一锹下去，声音是空的。挖对了。", "That spade rang hollow. The right spot."});
}

// Whoever comes to where somebody was heard meets them there.
Routine arrive() {
    std::map<std::pair<u32, const Errand*>, const Quarry*> met;
    for (;; co_await wait(0.5))
        for (auto& visit : practice().visits)
            for (auto& errand : errands) {
                auto* role = visit.role;
                if (!role || role->map != standing[errand.npc].map || role->get<Training>().arena) continue;
                auto* quarry = isTaken(*role, errand) ? quarryOf(*role, errand) : nullptr;
                auto* there = quarry && quarry->x && distance(role->at, quarry->at()) < 4 ? quarry : nullptr;
                if (std::exchange(met[{role->id, &errand}], there) != there && there) meet(*role, errand);
            }
}

// Who has done what somebody once asked for hears that, and who is waiting to pay.
void tellDeeds(Role& role) {
    for (auto& deed : deeds)
        if (role.level >= deed.from && isDue(deed, role) && role.get<Errands>().told.insert(deed.quest).second)
            role.tell<Notice>({Text{"{0}：做到了。去见{1}。", "{0}: done. Go to {1}."}(quests[deed.quest].name, CalledName(deed.npc, "the ")).str()});
}

// Who sits by the cold pool hears the rain as long as the incense burns.
Routine burn() {
    std::map<u32, double> since;
    for (;; co_await wait(1))
        for (auto& visit : practice().visits) {
            auto* role = visit.role;
            if (!role) continue;
            tellDeeds(*role);
            auto& rain = *errandOf(listening);
            bool sits = role->map == pool && distance(role->at, atThePool) <= near && isTaken(*role, rain);
            if (!sits) since.erase(role->id);
            else if (since.try_emplace(role->id, gameTime()).second) role->tell<Notice>({Text{"雨落进潭里。坐一分钟，什么也别想。今天还能坐{0}次。", "Rain falls into the pool. Sit for a minute, and think of nothing. {0} more time{s} today."}(left(*role, rain)).str()});
            else if (gameTime() >= since[role->id] + incense) {
                since.erase(role->id);
                pay(*role, rain);
                if (left(*role, rain)) take(*role, rain);           // who stays hears it again
            }
        }
}

// As a list

QuestList::Reply list(const QuestList::Request&, Role& role) {
    Rows<QuestState> all{StoryState(role)};
    if (auto call = RiversQuest(role)) all.push_back(*call);
    auto& own = role.get<Errands>();
    for (auto& errand : errands) {
        auto taken = find(own, errand);
        bool isTaken = taken != own.taken.end();
        if (!isTaken && (role.level < errand.level || !left(role, errand))) continue;
        all.push_back({.kind = u8(quests[errand.quest].kind), .times = TimesToday(role, errand.row), .id = errand.quest, .done = isTaken ? taken->done : 0, .state = isTaken ? QuestState::taken : QuestState::open});
    }
    for (auto& deed : deeds)
        if (role.level >= deed.from && !own.once.contains(deed.quest))
            all.push_back({.kind = u8(quests[deed.quest].kind), .id = deed.quest, .done = std::min(deed.done(role), quests[deed.quest].needs), .state = QuestState::taken});
    return {all};
}

AcceptQuest::Reply accept(const AcceptQuest::Request& asked, Role& role) {
    if (auto* errand = errandOf(asked.quest)) {
        take(role, *errand);
        LeadTo(role, errand->npc);
        return {asked.quest, 0, 0};
    }
    if (asked.quest != StoryState(role).id) throw Refusal{{"没有这个任务", "There is no such quest"}};
    if (StoryRests(role)) throw Refusal{WhenStoryGoesOn(role)};
    LeadTo(role, WhomTheStoryAwaits(role));             // where one hears it
    return {asked.quest, 0, 0};
}

QuestState giveUp(const GiveUpQuest::Request& asked, Role& role) {
    auto* errand = errandOf(asked.quest);
    if (!errand || quests[asked.quest].isKept) throw Refusal{{"这个任务不能放弃", "This quest can't be given up"}};
    auto& own = role.get<Errands>();
    if (auto taken = find(own, *errand); taken != own.taken.end()) own.taken.erase(taken);
    return {.kind = asked.kind, .times = TimesToday(role, errand->row), .id = errand->quest};
}

void payOnce(const Favor& deed, Role& role) {
    role.get<Errands>().once.insert(deed.quest);
    PayQuest(role, deed.quest, 0);
}
void handIn(const HandInQuest::Request& asked, Role& role) {
    auto deed = std::ranges::find(deeds, asked.quest, &Favor::quest);
    if (deed == std::end(deeds) || !isDue(*deed, role)) throw Refusal{{"这个任务还没有完成", "This quest isn't done yet"}};
    payOnce(*deed, role);
}
}

void BeginErrand(Role& role, int quest) { begin(role, *errandOf(quest)); }

void PutErrandsFirst(Role& role, NpcTalk& said) {
    for (auto& errand : errands) {
        auto offered = std::ranges::find(said.options, errand.name.str(), &NpcTalk::Option::words);
        if (errand.npc == said.npc && offered != said.options.end() && left(role, errand)) std::rotate(said.options.begin(), offered, offered + 1);
    }
}

void OfferErrands(Role& role, int npc, NpcTalk& said) {
    auto first = [&](int quest, const NpcTalk::Option& answer, const Text& asks = {}) {        // whoever comes for that hears of nothing else before
        said = {.npc = i16(npc), .words = asks.str(), .state = 2, .options = said.options, .line = u16(asks.empty() ? quests[quest].words : 0)};
        said.options.insert(said.options.begin(), answer);
    };
    for (auto& errand : errands)
        if (auto taken = find(role.get<Errands>(), errand); errand.npc == npc && taken != role.get<Errands>().taken.end()) {
            std::erase_if(said.options, [&](auto& option) { return option.words == errand.name.str(); });
            auto* quarry = quarryOf(role, errand);
            first(errand.quest, toDo(role, errand, errand.deed), quarry ? quarry->asks : Text());
        }
    for (auto& deed : deeds)
        if (deed.npc == npc && isDue(deed, role))
            first(deed.quest, CanAnswer(role, npc, deed.answer, [&deed](Role& role) { if (isDue(deed, role)) payOnce(deed, role); }));
    auto& lessons = errands[0];
    if (npc == HeadOfSchool(role.kind) && role.level >= lessons.level)
        said.options.push_back(CanAnswer(role, npc, lessons.name, [npc](Role& role) {
            if (npc == lessons.npc) return begin(role, lessons);
            take(role, lessons);
            LeadTo(role, lessons.npc);                  // the master sends one there
        }));
}

void dailyErrands(Feature& f) {
    for (auto& errand : errands) f.offer(errand.npc, errand.name, [&errand](Role& role) { ask(role, errand); }, errand.level, errand.row);
    f.practice<QuestList>(list);
    f.practice<AcceptQuest>(accept);
    f.practice<GiveUpQuest>(giveUp);
    f.practice<HandInQuest>(handIn);
    practice().used.push_back([](Role& role, int item, int) {
        if (item == treasureMap) dig(role);
    });
    practice().run(burn());
    practice().run(arrive());
}
