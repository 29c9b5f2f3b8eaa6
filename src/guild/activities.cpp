// What a gang does together: when it is, and for those who may, when it is to be.
#include "guild/activities.hpp"

#include "common/hours.hpp"
#include "common/messages.hpp"
#include "core/date.hpp"
#include "core/settings.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "guild/comrades.hpp"
#include "guild/rivals.hpp"
#include "player.hpp"
#include "practice/limits.hpp"
#include "social/messages.hpp"

#include <algorithm>

namespace {
using std::chrono::days, std::chrono::hours, std::chrono::sys_seconds;

std::vector<int> numbers(const std::string& list) {
    std::vector<int> all;
    for (auto& part : split(list, ";"))
        if (auto number = wholeNumber(part)) all.push_back(*number);
    return all;
}
std::vector<int> weekdaysOf(int activity) {
    auto all = numbers(gangActivities[activity].weekdays);
    if (!all.empty() && all[0] == 8) return {1, 2, 3, 4, 5, 6, 7};
    std::erase_if(all, [](int day) { return day < 1 || day > 7; });
    return all;
}

Text weekdayName(int day) {
    const Text names[] = {{"星期一", "Monday"}, {"星期二", "Tuesday"}, {"星期三", "Wednesday"}, {"星期四", "Thursday"}, {"星期五", "Friday"}, {"星期六", "Saturday"}, {"星期日", "Sunday"}};
    return day >= 1 && day <= 7 ? names[day - 1] : Text();
}

const Text tooLow{"帮派等级不足", "Your gang's level is too low"};

// What it is

struct About { GangEvent activity; Text words; bool isStewards; };      // else the advisor tells of it
const About told[] = {
    {celebration, {"开启普天同庆后48小时内，所有入帮超过7天的帮派成员完成驱魔任务可以获得双倍经验加成。每周可开启1次，开启需要消耗帮派资金{0}。",
        "For two days after it begins, exorcism brings double experience to whoever has been in the gang for 7 days. Once a week, for {0} gang funds."}, true},
    {bandits, {"帮派4级开放此活动，开启后24小时内，帮派成员可击杀强盗，每个成员最多5次，每周可开启1次，开启需要消耗帮派资金{0}。",
        "From gang level 4 on. Bandits come for a day, and each member can fight 5 of them. Once a week, for {0} gang funds."}, false},
    {blessing, {"帮派5级开放此活动，开启后24小时内帮派成员可以进入洞天福地打坐修炼，打坐修炼可以增加人物经验，每个玩家最多只能修炼1个小时。每周可开启1次，开启需要消耗帮派资金{0}。",
        "From gang level 5 on. For a day, members gain experience by sitting in the Blessed Land, an hour each. Once a week, for {0} gang funds."}, true},
    {demon, {"帮派6级开放此活动，开启镇妖星后24小时内帮派成员可以击杀妖星，每人1次机会，奖励与击杀血量有关，建议组队，每周可开启1次，开启需要消耗帮派资金{0}。",
        "From gang level 6 on. For a day, each member can fight the Demon Star once, better in a team. The more it is hurt, the higher the reward. Once a week, for {0} gang funds."}, false},
};

Text when(int activity) {
    auto opens = home<GangLand>().activities[activity].opens;
    if (IsRunning(activity, opens)) return {"活动正在进行。", " It is on now."};
    return opens > RightNow() ? Text{"将在{0}开始活动。", " It begins on {0}."}(SaidTime(opens)) : Text();
}

bool MaySet(Job job, int activity) { return job == Job::master || (job == Job::vice && !gangActivities[activity].leadersOnly); }

struct Slot { int weekday, hour; };                     // by the server's clock
Routine set(int activity, Slot slot) {
    co_await net().ask<SetActivity>({activity, u8(slot.hour), u8(slot.weekday)});
    Msg(slot.hour == SetActivity::automatic ? Text{"已切换自动设定", "Changed"} : Text{"开启活动成功", "It is arranged"});
}

// When it can open, by the minute of the player's own week, which begins with Monday.
constexpr int day = 24 * 60, week = 7 * day;
std::map<int, Slot> slotsOf(int activity) {
    std::map<int, Slot> all;
    for (int weekday : weekdaysOf(activity))
        for (int hour : numbers(gangActivities[activity].hours)) all[((weekday - 1) * day + hour * 60 + AheadOfServer() + week) % week] = {weekday, hour};
    return all;
}

void chooseDay(GangEvent activity);
void chooseHour(GangEvent activity, int weekday) {
    std::vector<Response> responses;
    for (auto& [minute, slot] : slotsOf(activity))
        if (minute / day + 1 == weekday) responses.push_back({ClockTime(minute % day, 0), [=] { return set(activity, slot); }});
    responses.push_back({back, [=] { chooseDay(activity); }});
    Say({"请选择在几时开启。", "At which hour shall it open?"}, std::move(responses));
}
void chooseDay(GangEvent activity) {
    if (activity != celebration && home<OwnGang>().level < gangActivities[activity].gangLevel) return Msg(tooLow);
    std::vector<Response> responses;
    for (int before = 0; auto& [minute, slot] : slotsOf(activity)) {
        int weekday = minute / day + 1;
        if (std::exchange(before, weekday) == weekday) continue;
        responses.push_back({weekdayName(weekday), [=] { activity == celebration ? game().routines.start(set(activity, slot)) : chooseHour(activity, weekday); }});
    }
    responses.push_back({back, [=] { TalkAbout(activity); }});
    Say({activity == celebration ? "请选择在本周几开启。" : "请选择在每周几开启。", "On which day of the week?"}, std::move(responses));
}

// What stands in the schedule, and from which gang level on: the activity's, or its own.
const struct { int row, activity, level = 0; } events[] = {{Hours::celebration, celebration}, {Hours::blessing, blessing}, {Hours::bandits, bandits},
    {Hours::mirrorFate, 0, 2}, {Hours::iceAndFire, 0, 3}, {Hours::territories, 0, 3}, {Hours::demon, demon}};
int levelFor(int row) {
    auto event = std::ranges::find(events, row, [](auto& each) { return each.row; });
    if (event == std::end(events)) return 0;
    return event->activity ? gangActivities[event->activity].gangLevel : event->level;
}

// The practice world

sys_seconds occurrence(int weekday, int hour, int lasts) {         // the one that goes on, or else the next
    auto today = std::chrono::floor<days>(ServerNow());
    int day = int(std::chrono::weekday(today).iso_encoding());
    sys_seconds opens = today + days((weekday - day + 7) % 7) + hours(hour) - hours(8);
    for (; opens - days(7) + hours(lasts) > RightNow();) opens -= days(7);
    return opens;
}

bool isArranged(const Clan& clan, const GangActivity& row) {            // it goes on, or is yet to come
    auto opening = clan.activities.find(row.id);
    return opening != clan.activities.end() && RightNow() < opening->second.opens + hours(row.lasts);
}
bool canAfford(const Clan& clan, const GangActivity& row) { return clan.level >= row.gangLevel && clan.funds >= row.price && !clan.isFrozen; }

void setAutomatically(Clan& clan, int activity) {
    auto& row = gangActivities[activity];
    auto& opening = clan.activities[activity];
    if (isArranged(clan, row) || !canAfford(clan, row)) return;
    opening.opens = occurrence(weekdaysOf(activity)[0], numbers(row.hours)[0], row.lasts);
    clan.funds -= row.price;
}

Clan& arranged(Role& role) {                            // other masters see to it
    auto& clan = ClanOf(role);
    for (auto& row : gangActivities.all())
        if (clan.self.job != Job::master || clan.activities[row.id].isAutomatic) setAutomatically(clan, row.id);
    return clan;
}

ActivityList::Reply all(const ActivityList::Request&, Role& role) {
    auto& clan = arranged(role);
    ActivityList::Reply reply{Balance(Currency::contribution, role), {}};
    for (auto& row : gangActivities.all()) {
        auto opens = settings().on("always_open") ? RightNow() - hours(1) : clan.activities[row.id].opens;
        if (opens < RightNow() && !Runs(role, row.id)) opens = {};
        reply.activities.push_back({u16(row.id), u8(1 - role.get<Limits>().thisWeek("gang activity " + std::to_string(row.id))), opens});
    }
    return reply;
}

SetActivity::Reply setActivity(const SetActivity::Request& asked, Role& role) {
    auto& clan = ClanOf(role);
    if (!gangActivities.has(asked.activity)) throw Refusal{{"没有这个活动", "There is no such activity"}};
    auto& row = gangActivities[asked.activity];
    if (!MaySet(clan.self.job, asked.activity)) throw Refusal{notAllowed};
    if (clan.level < row.gangLevel) throw Refusal{tooLow};
    if (clan.isFrozen) throw Refusal{{"维护费用不足，帮派活动冻结了", "The upkeep couldn't be paid, and the gang's activities are frozen"}};
    if (asked.hour == SetActivity::automatic) {
        auto& opening = clan.activities[asked.activity];
        opening.isAutomatic = !opening.isAutomatic;
        if (opening.isAutomatic) setAutomatically(clan, asked.activity);
        Text now = !opening.isAutomatic ? Text{"不再自动开启。", "It no longer opens by itself."}
                   : isArranged(clan, row) ? Text{"每周自动开启。", "It opens by itself each week."}
                                           : Text{"帮派资金满{0}就自动开启。", "It opens by itself once there are {0} gang funds."}(row.price);
        role.tell<Notice>({now.str()});
        return {u16(asked.activity), 0, opening.opens, i32(clan.funds)};
    }
    bool isOffered = std::ranges::count(weekdaysOf(asked.activity), asked.weekday) && std::ranges::count(numbers(row.hours), asked.hour);
    if (!isOffered) throw Refusal{{"这个时间不能开启", "It can't be opened then"}};
    if (isArranged(clan, row)) throw Refusal{{"活动已经安排好了", "The activity is arranged already"}};
    int& times = role.get<Limits>().thisWeek("gang activity " + std::to_string(asked.activity));
    if (times) throw Refusal{{"每周只能开启1次", "It can only be opened once a week"}};
    clan.Pay(row.price);
    ++times;
    auto opens = clan.activities[asked.activity].opens = occurrence(asked.weekday, asked.hour, row.lasts);
    return {u16(asked.activity), 0, opens, i32(clan.funds)};
}

// Who has been on the gang's land hears what begins there, and everybody of the dragon, with those who come along.
const Text begins[] = {
    {"帮派庆祝两天，驱魔经验翻倍。", "Your gang celebrates: exorcism pays double for two days."},
    {"强盗闯进了帮派大院。", "Bandits have broken into your gang's courtyard."},
    {"帮派的瀑布边开了洞天福地。", "The Blessed Land has opened by your gang's waterfall."},
    {"黑龙落在了帮派的屋顶上，{0}在大院等你。", "The Black Dragon has landed on your gang's roof. You'll find {0} in the courtyard."},
};
// And whoever is in a gang, when it fights against another one, and how that has ended.
const struct { int row; bool (*isOn)(); Text begins, ends; std::pair<int, int> (*scores)(Role&); } battles[] = {
    {Hours::mirrorFate, [] { return BattlePeriod::Of(mirrorFate).IsNow(); }, {"镜中缘开始了，帮派师爷那里有五十面镜子。", "Mirror Fate begins: the Gang Advisor has fifty mirrors."},
        {"镜中缘结束了，{0}比{1}，{2}", "Mirror Fate is over, {0} to {1}. {2}"}, MirrorScores},
    {Hours::iceAndFire, [] { return BattlePeriod::Of(iceAndFire).IsNow(); }, {"冰火战歌开始了，{0}在帮派师爷那里等你。", "The Ice-Fire Battle begins. You'll find {0} at the Gang Advisor's."},
        {"冰火战歌结束了，{0}比{1}，{2}", "The Ice-Fire Battle is over, {0} to {1}. {2}"}, FieldScores},
    {Hours::territories, [] { return IsOpen(Hours::territories); }, {"领地争夺开始了，帮派师爷送队长们出发。", "The fight for the territories begins. The Gang Advisor sends the captains."},
        {"领地争夺结束了，我们占{0}块，别人占{1}块。", "The territories are divided: {0} for us, {1} for others."}, [](Role& role) {
            int ours = 0;
            for (int map = 7; map <= 10; ++map) ours += HoldsTerritory(role, map);
            return std::pair(ours, 4 - ours);
        }},
};
void tellBattles(Role& role, std::vector<bool>& running) {
    bool isNew = running.empty();
    running.resize(std::size(battles));
    for (size_t i = 0; i < std::size(battles); ++i) {
        auto& [row, isOn, begins, ends, scores] = battles[i];
        bool runs = isOn(), ran = running[i];
        running[i] = runs;
        if (runs == ran || isNew || ClanOf(role).level < levelFor(row) || role.map == MapId::resourceArea) continue;         // one hears it there
        auto [ours, theirs] = scores(role);
        role.tell<BroadcastSound>({});
        role.tell<Notice>({(runs ? begins(NamesOf(ComradesOf(role))) : ends(ours, theirs, Outcome(ours, theirs))).str()});
    }
}

// Whoever leads a gang has to call the dragon himself, and hears that once, in the hours before it could come.
void remindOfDragon(Role& role, const Clan& clan) {
    constexpr int saturday = 6, early = 3;
    auto& row = gangActivities[demon];
    int comes = numbers(row.hours)[0];
    if (clan.self.job != Job::master || !canAfford(clan, row) || isArranged(clan, row) || Runs(role, demon)) return;
    if (!isHour(comes - early, comes, {saturday}) || role.get<Limits>().today("dragon could come")++) return;
    role.tell<Notice>({Text{"今天{0}能把黑龙引来，花{1}帮派资金。找帮派师爷安排。", "The Black Dragon can be lured here at {0}, for {1} gang funds. The Gang Advisor arranges it."}(ClockTime(comes * 60, AheadOfServer()), row.price).str()});
}

Routine keepTime() {
    std::map<u32, std::vector<bool>> fought;            // by role
    std::map<std::pair<u32, int>, bool> running;        // by role and activity
    for (;; co_await wait(5))
        for (auto& visit : practice().visits) {
            auto* role = visit.role;
            if (!role || !role->get<Clan>().gang) continue;
            auto& clan = arranged(*role);
            clan.isKnown |= role->map == MapId::guildLand;
            tellBattles(*role, fought[role->id]);
            remindOfDragon(*role, clan);
            for (auto& row : gangActivities.all()) {
                bool runs = Runs(*role, row.id), isNew = !running.contains({role->id, row.id}), ran = std::exchange(running[{role->id, row.id}], runs);
                if (runs == ran && !isNew) continue;
                if (!isNew) role->tell<ActivityChange>({u16(row.id), runs});
                if (runs && !isNew && (clan.isKnown || row.id == demon) && row.id <= int(std::size(begins))) role->tell<Notice>({begins[row.id - 1](NamesOf(ComradesOf(*role))).str()});
            }
        }
}
}

void CheckLevelFor(int row, const Clan& clan) {
    if (clan.level < levelFor(row) && !settings().on("always_open")) throw Refusal{tooLow};
}
Text OpensAtGangLevel(int level) {
    Text all;
    for (auto& event : events)
        if (levelFor(event.row) == level) all += (all.empty() ? Text() : Text{"、", ", "}) + schedule[event.row].name;
    return all;
}

bool IsRunning(int activity, sys_seconds opens) { return opens < RightNow() && RightNow() < opens + hours(gangActivities[activity].lasts); }

void TalkAbout(GangEvent activity) {
    auto& about = *std::ranges::find(told, activity, &About::activity);
    std::vector<Response> responses;
    if (MaySet(home<OwnGang>().job, activity)) {
        responses.push_back({{"设定开启时间", "Set opening time"}, [=] { chooseDay(activity); }});
        responses.push_back({{"切换自动设定开启时间", "By itself each week, on or off"}, [=] { return set(activity, {0, SetActivity::automatic}); }});
    }
    responses.push_back({back, about.isStewards ? TalkToSteward : TalkToAdvisor});
    Say(about.words(gangActivities[activity].price) + when(activity), std::move(responses));
}

bool Runs(Role& role, int activity) {
    if (activity == demon && HasFoughtDragon(role)) return false;           // it is gone
    return settings().on("always_open") || IsRunning(activity, ClanOf(role).activities[activity].opens);
}

void gangTimetable(Feature& f) {
    f.practice<ActivityList>(all);
    f.practice<SetActivity>(setActivity);
    practice().run(keepTime());
}
