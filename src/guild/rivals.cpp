#include "guild/rivals.hpp"

#include "common/hours.hpp"
#include "core/date.hpp"
#include "core/settings.hpp"
#include "guild/clan.hpp"
#include "practice/fellows.hpp"

#include <algorithm>

BattlePeriod BattlePeriod::Of(int battle) {
    using namespace std::chrono;
    auto today = floor<days>(ServerNow());
    if (settings().on("always_open")) return {today - std::chrono::hours(8), today + std::chrono::hours(16)};
    auto sunday = today - (weekday(today) - Sunday);
    auto [from, to] = OnceAWeek(battle == mirrorFate ? Hours::mirrorFate : Hours::iceAndFire);
    sys_seconds begins = sunday + (minutes(from) + days(1)) % days(7) - std::chrono::hours(8);
    return {begins, begins + minutes(to - from)};
}
bool BattlePeriod::IsOver() const { return RightNow() > ends; }
bool BattlePeriod::IsNow() const { return begins <= RightNow() && !IsOver(); }
int BattlePeriod::Passed(int minutes) const { return std::max(0, int((std::min(RightNow(), ends) - begins) / std::chrono::minutes(minutes))); }

const KnownGang& RivalOf(const Clan& clan) { return gangs[clan.gang == int(Gang::azure) ? 0 : 1]; }

Text Outcome(int ours, int theirs) {
    if (ours == theirs) return {"打平了。", "It's a draw."};
    return ours > theirs ? Text{"我们赢了。", "We have won."} : Text{"我们输了。", "We have lost."};
}
