// A child at home: what it says when one comes to it, and what one does with it there and then.
#include "common/unasked.hpp"
#include "core/date.hpp"
#include "core/prefs.hpp"
#include "data/check.hpp"
#include "data/table.hpp"
#include "game/feature.hpp"
#include "home/kids.hpp"
#include "player.hpp"
#include "ui/dialogs.hpp"

#include <algorithm>

namespace {
struct Line { int id; std::string when; Text words; };
Table<Line> lines{"Childhood", {"ID", "When", "Words"}};

std::vector<Text> sayings(const std::string& when) {
    std::vector<Text> all;
    for (auto& line : lines.all())
        if (line.when == when) all.push_back(line.words);
    return all;
}
const Check neverSpeechless{[] {
    std::string fault;
    std::vector<std::string> all{"done", "missed", "grown"};
    for (int days = 0; days <= daysToComeOfAge; ++days) all.push_back(std::to_string(days));
    for (auto& when : all)
        if (sayings(when).empty()) fault += "Childhood says nothing for " + when + ". ";
    return fault;
}};

struct Doing { Text name; Routine (*act)(HomeKid); };
const Doing together[] = {
    {{"学习", "Study"}, [](HomeKid kid) { return SpendTheDay(kid, KidOrder::learn); }},
    {{"锻炼", "Exercise"}, [](HomeKid kid) { return SpendTheDay(kid, KidOrder::practise); }},
    {{"玩耍", "Play"}, [](HomeKid kid) { return SpendTheDay(kid, KidOrder::play); }},
};
}

Pref<int> LastDayWith(const std::string& child) { return {prefs().store, "DayWith" + child + "of" + std::to_string(home().RoleId), 0}; }

// Whoever enters the game is told that a small one waits. The server only tells of children where they are.
namespace {
struct Waiting {
    std::string whose = "Of" + std::to_string(home().RoleId);
    Pref<std::string> uuid{prefs().store, "Child" + whose, ""}, name{prefs().store, "ChildsName" + whose, ""};
};
void whoWaits() {
    Waiting child;
    if (!child.uuid.get().empty() && LastDayWith(child.uuid).get() < ServerDay())
        Mention(Text{"{0}在家等你", "{0} waiting at home"}(child.name.get()), Urgency::tonight);
}
}
void NobodyWaits() { Waiting().uuid = ""; }

Routine MeetChild(std::string uuid) {
    auto now = co_await net().ask<KidOrder>({KidOrder::check, 0, uuid});
    auto& kid = now.kid;
    Waiting child;
    child.uuid = kid.faction ? "" : uuid, child.name = kid.name().str();
    auto last = LastDayWith(uuid);
    if (!last.get()) last = ServerDay() - 1;            // it has only just come
    int away = ServerDay() - last.get();
    bool isOver = !kid.daysLeft, isDone = !away;
    std::vector<Doing> doings;
    if (kid.faction) doings.push_back({{"携带出游", "Follow"}, FollowOrRest});
    else if (isOver) doings.push_back({{"举办成年礼", "Come of age"}, ComeOfAge});
    else if (!isDone) doings.assign(std::begin(together), std::end(together));
    if (!kid.faction) doings.push_back({{"喂养", "Feed"}, FeedKid});
    if (kid.givenName.empty()) doings.push_back({{"起名字", "Give a name"}, RenameKid});

    auto words = sayings(kid.faction ? "grown" : isOver ? "0" : isDone ? "done" : away > 1 ? "missed"
                                     : std::to_string(std::min(int(kid.daysLeft), daysToComeOfAge)));
    Talk talk{words[size_t(ServerDay()) % words.size()]};
    for (auto& doing : doings) talk.options.push_back({doing.name});
    talk.options.push_back({{"查看子女信息", "About the child"}});
    auto chosen = size_t(co_await CreateDialog(talk));
    if (chosen < doings.size()) co_await doings[chosen].act(kid);
    else open("Kid", uuid);
}

void kidsDays(Feature& f) { f.atEntry(whoWaits); }
