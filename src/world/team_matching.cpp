#include "world/team_matching.hpp"

#include "core/date.hpp"
#include "core/settings.hpp"
#include "core/speech.hpp"
#include "data/table.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "ui/dialogs.hpp"
#include "world/team.hpp"
#include "world/team_messages.hpp"

#include <algorithm>

namespace {
struct Target {
    int id;
    Text name;
    int most, level;                                    // most: members
    std::string days, begins, ends;                     // "1:3:5", 0 is Sunday · "12:00;20:00", by pairs; empty: always
};
Table<Target> targets{"TeamAuto", {"ID", "Name", "MaxNumber", "MinLv", "WeekToken", "BeginTime", "EndTime"}};

struct Matching {                                       // as the server has it, and what the player has chosen
    int tempTargetId = 0;
    bool isMatching = false, isTempCaptain = false;
};

std::optional<std::chrono::sys_seconds> timeOf(const std::string& text) {              // a date with its hour, or an hour of today
    std::string today = serverTime(RightNow()).substr(0, 11);
    auto time = serverTime(text);
    return time ? time : serverTime(today + text);
}

std::vector<Target> openNow() {
    std::vector<Target> open;
    std::ranges::copy_if(targets.all(), std::back_inserter(open), CheckTimeTargetTime, &Target::id);
    return open;
}

bool isInTeam() { return !home<Team>().TeamMemberList.empty(); }
bool mayMatch() { return !isInTeam() || IsCaptain(); }
bool mayChoose() { return mayMatch() && !home<Matching>().isMatching; }
bool mayLead() { return !isInTeam() && !home<Matching>().isMatching; }

Text chosen(bool isChosen) { return isChosen ? Text{"已选择", "Selected"} : Text{"未选择", "Not selected"}; }
Text say(const Target& to) {
    return Text{"{0}，等级最低{1}级，{2}{3}", "{0}, from level {1} on, {2}{3}"}(to.name, to.level, chosen(to.id == home<Matching>().tempTargetId), mayChoose() ? Text() : Text{"不可点击", ", not clickable"});
}
void choose(const Target& to) {
    if (!mayChoose()) return PlayTextSound(say(to));
    int& now = home<Matching>().tempTargetId;
    now = now == to.id ? 0 : to.id;
    PlayTextSound(chosen(now));
}

Routine OnMatchButtonClick() {
    auto& my = home<Matching>();
    if (my.isMatching) {
        co_await net().ask<CancelMatch>();
        my.isMatching = false;
        Msg({"已取消匹配", "The search is over"});
    } else {
        if (!my.tempTargetId) co_await Refuse({"请选择目的地", "Choose a destination"});
        if (int(home<Team>().TeamMemberList.size()) > targets[my.tempTargetId].most)
            co_await Refuse({"队伍人数大于筛选目标最大人数限制", "Your team is too large for that"});
        co_await net().ask<MatchTeam>({u8(my.tempTargetId), u8(my.isTempCaptain ? 1 : 2)});
        my.isMatching = true;
        Msg({"已开始匹配", "Looking for company"});
    }
    co_await net().ask<MatchSelect>({}, Wait::quiet);
}

void know(const MatchSelect::Reply& told) {
    auto& my = home<Matching>();
    auto open = openNow();
    auto isOpen = [&](int target) { return std::ranges::count(open, target, &Target::id) > 0; };
    if (told.target) my.tempTargetId = isOpen(told.target) ? told.target : 0;              // what isn't in the list can't be chosen
    else if (!isOpen(my.tempTargetId)) my.tempTargetId = open.empty() ? 0 : open[0].id;
    if (told.target) my.isTempCaptain = told.job == 1;
    my.isMatching = told.isMatching == 1;
}
}

bool CheckTimeTargetTime(int target) {
    if (settings().on("always_open")) return true;
    auto& [id, name, most, level, days, begins, ends] = targets[target];
    int today = int(std::chrono::weekday(std::chrono::floor<std::chrono::days>(ServerNow())).c_encoding());
    if (!days.empty() && std::ranges::none_of(split(days, ":"), [=](auto& day) { return wholeNumber(day) == today; })) return false;
    if (begins.empty() || ends.empty()) return true;
    auto from = split(begins, ";"), to = split(ends, ";");
    for (size_t i = 0; i < std::min(from.size(), to.size()); ++i) {
        auto begin = timeOf(from[i]), end = timeOf(to[i]);
        if (!begin || !end || (*begin <= platform().now() && platform().now() <= *end)) return true;
    }
    return false;
}

void AddMatching(ScreenElement& to) {
    to.List({"组队筛选", "Find company"}, [open = openNow()]() -> auto& { return open; }, &Target::id, say, choose)
        .Detail({"筛选副本任务进行组队操作", "Finds others for a dungeon or quest"});
    to.Toggle({"我要当队长", "I'd like to be captain"}, [] { return home<Matching>().isTempCaptain; }, [](bool on) { home<Matching>().isTempCaptain = on; })
        .Enabled(mayLead).Detail({"组队匹配时自己为队长", "You lead whoever is found"});
    to.Button([] { return home<Matching>().isMatching ? Text{"取消匹配", "Stop Looking"} : Text{"开始匹配", "Look for Company"}; }, OnMatchButtonClick)
        .When(mayMatch).Detail({"根据你筛选的要求进行组队", "Finds others with the same aim"});
}

void teamMatching(Feature& f) { f.on<MatchSelect>(know); }
