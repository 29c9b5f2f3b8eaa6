#include "practice/sayings.hpp"

#include "core/date.hpp"
#include "data/table.hpp"
#include "practice/role.hpp"

#include <algorithm>

namespace {
constexpr int week = 7, fresh = 1, missed = 5;          // days: nobody repeats himself · an event is talked about · after which somebody has been missed

struct Saying {
    int id;
    Run<i32> who;                                       // the last figures of their ids; 0: whoever only fills a list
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
    {"dungeon", Event::dungeon}, {"defeat", Event::defeat}, {"level", Event::level}, {"child", Event::child}, {"back", Event::back}};

bool isSo(const std::string& when, const Role& role, const Fellow& who) {
    if (when.empty()) return true;
    if (auto hour = std::ranges::find(hours, when, &Hours::name); hour != std::end(hours)) return isHour(hour->from, hour->to, hour->weekdays);
    auto event = std::ranges::find(events, when, &std::pair<std::string_view, Event>::first);
    auto& all = role.get<Told>().events;
    auto happened = event == std::end(events) ? all.end() : all.find(event->second);
    if (happened == all.end() || ServerDay() > happened->second.day + fresh) return false;
    auto& with = happened->second.with;
    return with.empty() || std::ranges::count(with, who.id);
}
bool isFrom(const Saying& saying, const Fellow& who) {
    size_t number = who.id - fellows().front().id + 1;
    return std::ranges::count(saying.who, number <= fellows().size() ? i32(number) : 0) > 0;
}

int heard(const Role& role, const Saying& saying) {      // on which day; 0: never
    auto& days = role.get<Told>().days;
    auto day = days.find(saying.id);
    return day == days.end() ? 0 : day->second;
}
const Saying* next(const Role& role, const Fellow& who, std::string_view moment) {
    auto rank = [&](const Saying& saying) { return std::pair(heard(role, saying), saying.when.empty()); };       // what is only true now comes first
    const Saying* best = nullptr;
    for (auto& saying : sayings.all())
        if (saying.at == moment && isFrom(saying, who) && isSo(saying.when, role, who) && (!best || rank(saying) < rank(*best))) best = &saying;
    return best;
}
Text say(Role& role, const Saying& saying) {
    role.get<Told>().days[saying.id] = ServerDay();
    return saying.words(role.name, role.level);
}
}

Text AnswerOf(Role& role, const Fellow& who, std::string_view moment) {
    auto* saying = next(role, who, moment);
    return saying ? say(role, *saying) : Text();
}
Text RemarkOf(Role& role, const Fellow& who, std::string_view moment, std::optional<Chatter> turn) {
    auto* saying = next(role, who, moment);
    bool isNew = saying && ServerDay() >= heard(role, *saying) + week;
    return isNew && (!turn || IsTurn(role, *turn)) ? say(role, *saying) : Text();
}

bool Talks(const Fellow& who) {
    return std::ranges::any_of(sayings.all(), [&](auto& saying) { return saying.at == "world" && isFrom(saying, who); });
}

void Remember(Role& role, Event event, const std::vector<u32>& with) { role.get<Told>().events[event] = {ServerDay(), with}; }

void NoteThatItIsThere(Role& role) {
    int& there = role.get<Told>().there;
    if (int before = std::exchange(there, ServerDay()); before && there > before + missed) Remember(role, Event::back);
}
