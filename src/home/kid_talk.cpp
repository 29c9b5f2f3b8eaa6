// A child at home: what it says when one comes to it, and what one does with it there and then.
#include "common/unasked.hpp"
#include "core/date.hpp"
#include "core/prefs.hpp"
#include "data/table.hpp"
#include "game/feature.hpp"
#include "home/kids.hpp"
#include "player.hpp"
#include "ui/dialogs.hpp"

#include <algorithm>

namespace {
struct Line { int id; std::string when; Text words; };
Table<Line> lines{"Childhood", {"ID", "When", "Words"}};

Text saying(const std::string& when) {                  // another one each day
    std::vector<Text> all;
    for (auto& line : lines.all())
        if (line.when == when) all.push_back(line.words);
    return all.empty() ? Text() : all[size_t(ServerDay()) % all.size()];
}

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
    Pref<std::string> uuid{prefs().store, "ChildOf" + std::to_string(home().RoleId), ""}, name{prefs().store, "ChildsNameOf" + std::to_string(home().RoleId), ""};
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

    Talk talk{saying(kid.faction ? "grown" : isOver ? "0" : isDone ? "done" : away > 1 ? "missed" : std::to_string(kid.daysLeft))};
    for (auto& doing : doings) talk.options.push_back({doing.name});
    talk.options.push_back({{"查看子女信息", "The children"}});
    auto chosen = size_t(co_await CreateDialog(talk));
    if (chosen < doings.size()) co_await doings[chosen].act(kid);
    else open("Kid", uuid);
}

void kidsDays(Feature& f) { f.atEntry(whoWaits); }
