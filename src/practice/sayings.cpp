#include "practice/sayings.hpp"

#include "core/date.hpp"
#include "data/table.hpp"
#include "practice/role.hpp"

#include <algorithm>

namespace {
constexpr int week = 7, fresh = 1, missed = 5;          // days: nobody repeats himself · an event is talked about · after which somebody has been missed
constexpr int between = 3;                              // and between two parts of what somebody tells of himself

struct Saying {
    int id;
    Run<i32> who;                                       // the last figures of their ids; 0: whoever only fills a list; below: all who talk but him
    std::string at, when;
    Text words;
};
Table<Saying> sayings{"Saying", {"ID", "Who", "At", "When", "Words"}};

struct Told {                                           // to a role
    struct Happened { int day = 0; std::vector<u32> with = {}; };
    std::map<int, int> days = {};                       // when each sentence was heard last
    std::map<Event, Happened> events = {};
    int there = 0;                                      // the last day on which it played
};

// What the column When can ask for.
struct Hours { std::string_view name; double from, to; std::initializer_list<int> weekdays = {}; };
const Hours hours[] = {{"morning", 5, 10}, {"evening", 18, 22}, {"night", 22, 5}, {"wednesday", 0, 24, {3}}, {"friday", 0, 24, {5}}, {"saturday", 0, 24, {6}}};
constexpr std::pair<std::string_view, Event> events[] = {
    {"dungeon", Event::dungeon}, {"defeat", Event::defeat}, {"level", Event::level}, {"child", Event::child}, {"back", Event::back}, {"battle", Event::battle},
    {"tired", Event::tired}, {"sad", Event::sad}, {"tomorrow", Event::tomorrow}};
bool isTold(Event event) { return event >= Event::tired; }

bool isSo(const std::string& when, const Role& role, const Fellow& who) {
    if (when.empty()) return true;
    if (auto hour = std::ranges::find(hours, when, &Hours::name); hour != std::end(hours)) return isHour(hour->from, hour->to, hour->weekdays);
    auto event = std::ranges::find(events, when, &std::pair<std::string_view, Event>::first);
    auto& all = role.get<Told>().events;
    auto happened = event == std::end(events) ? all.end() : all.find(event->second);
    if (happened == all.end()) return false;
    int since = ServerDay() - happened->second.day;
    if (isTold(happened->first) ? since < 1 || since > missed : since > fresh) return false;
    auto& with = happened->second.with;
    return with.empty() || std::ranges::count(with, who.id);
}
i32 numberOf(const Fellow& who) {
    size_t place = who.id - fellows().front().id + 1;
    return place <= fellows().size() ? i32(place) : 0;
}
bool isForAll(const Saying& saying) { return saying.who[0] < 0; }
bool isFrom(const Saying& saying, const Fellow& who) {
    return isForAll(saying) ? Talks(who) && !std::ranges::count(saying.who, -numberOf(who)) : std::ranges::count(saying.who, numberOf(who)) > 0;
}

int keyOf(const Saying& saying, const Fellow& who) { return isForAll(saying) ? saying.id * 100 + numberOf(who) : saying.id; }
int heard(const Role& role, const Saying& saying, const Fellow& who) {      // on which day; 0: never
    auto& days = role.get<Told>().days;
    auto day = days.find(keyOf(saying, who));
    return day == days.end() ? 0 : day->second;
}
const Saying* next(const Role& role, const Fellow& who, std::string_view moment) {
    auto rank = [&](const Saying& saying) {             // what is only true now comes first, and what only he says; the next time in another order
        int day = heard(role, saying, who), shuffled = day ? saying.id * (ServerDay() % 97 + 3) % 101 : 0;
        return std::tuple(day, saying.when.empty(), isForAll(saying), shuffled);
    };
    const Saying* best = nullptr;
    for (auto& saying : sayings.all())
        if (saying.at == moment && isFrom(saying, who) && isSo(saying.when, role, who) && (!best || rank(saying) < rank(*best))) best = &saying;
    return best;
}
bool isNew(const Role& role, const Saying* saying, const Fellow& who) { return saying && ServerDay() >= heard(role, *saying, who) + week; }
const Saying* takesUp(const Role& role, const Fellow& who) {         // what has happened: one thing of a kind in a week
    std::map<std::string_view, int> last;
    auto isHis = [&](auto& saying) { return saying.at == "alone" && isFrom(saying, who); };
    for (auto& saying : sayings.all())
        if (isHis(saying)) last[saying.when] = std::max(last[saying.when], heard(role, saying, who));
    const Saying* best = nullptr;
    for (auto& saying : sayings.all())
        if (isHis(saying) && ServerDay() >= last[saying.when] + week && isSo(saying.when, role, who) &&
            (!best || heard(role, saying, who) < heard(role, *best, who))) best = &saying;
    return best;
}
const Saying* goesOn(const Role& role, const Fellow& who) {         // with what he tells of himself, once they know each other
    constexpr int known = friendly + 1;
    if (Closeness(role, who.id) < known) return nullptr;
    for (auto& saying : sayings.all()) {
        if (saying.at != "tale" || !isFrom(saying, who)) continue;
        int day = heard(role, saying, who);
        if (!day) return &saying;
        if (ServerDay() < day + between) return nullptr;
    }
    return nullptr;
}
Text say(Role& role, const Saying& saying, const Fellow& who) {
    role.get<Told>().days[keyOf(saying, who)] = ServerDay();
    return saying.words(role.name, role.level);
}
}

Text AnswerOf(Role& role, const Fellow& who, std::string_view moment) {
    auto* saying = next(role, who, moment);
    if (auto* nod = next(role, who, "nod"); moment == "answer" && !isNew(role, saying, who) && isNew(role, nod, who)) saying = nod;         // he only listens
    return saying ? say(role, *saying, who) : Text();
}
Text RemarkOf(Role& role, const Fellow& who, std::string_view moment, std::optional<Chatter> turn) {
    auto* saying = next(role, who, moment);
    return isNew(role, saying, who) && (!turn || IsTurn(role, *turn)) ? say(role, *saying, who) : Text();
}
Text NewsOf(Role& role, const Fellow& who, std::optional<Chatter> turn) {
    auto* saying = takesUp(role, who);
    if (!saying) saying = goesOn(role, who);
    return saying && (!turn || IsTurn(role, *turn)) ? say(role, *saying, who) : Text();
}

bool Talks(const Fellow& who) {
    return std::ranges::any_of(sayings.all(), [number = numberOf(who)](auto& saying) { return std::ranges::count(saying.who, number) && saying.at == "world"; });
}

void Remember(Role& role, Event event, const std::vector<u32>& with) { role.get<Told>().events[event] = {ServerDay(), with}; }
void Forget(Role& role, Event event) { role.get<Told>().events.erase(event); }

void NoteThatItIsThere(Role& role) {
    int& there = role.get<Told>().there;
    if (int before = std::exchange(there, ServerDay()); before && there > before + missed) Remember(role, Event::back);
}
