#include "common/daily.hpp"

#include "common/messages.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "data/table.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"
#include "practice/role.hpp"
#include "world/states.hpp"

namespace {
struct Often { int id, most; };
Table<Often> rows{"Schedule", {"ID", "AwardLimit"}};
struct DailyExp { int level, exp; };
Table<DailyExp> experienceOfADay{"PlayerLv", {"PlayerLv", "DailyExp"}};
constexpr int aMinute = 2, energyADay = 50;

struct Activeness { DailySums points; };
struct Discounts { int last = 0; };                     // the server's day
}

void Did(Role& role, Hours::Row row, int minutes) {
    ++TimesToday(role, row);
    ActivityToday(role) += minutes * aMinute;
}
int& TimesToday(Role& role, Hours::Row row) { return role.get<Limits>().today("schedule " + std::to_string(row)); }
int& ActivityToday(Role& role) { return role.get<Activeness>().points.Today(); }
int ActivitySince(const Role& role, int day) { return role.get<Activeness>().points.Since(day); }
int MostToday(Hours::Row row) { return rows[row].most; }

int DoubledQuests(const Role& role) {
    constexpr int byTurns[] = {0, 1, 6};                // lessons, exorcism, bounties
    int day = DaysOpen(role) - 1;
    return day % 7 < 5 ? -1 : byTurns[day / 7 % 3];
}

void HasSignedInToday(Role& role) {
    constexpr int sure = 10, lasts = 600;               // days without one · minutes
    int& last = role.get<Discounts>().last;
    if (ServerDay() - last <= Any(sure)) return;
    last = ServerDay();
    GiveState(role, States::discounted, lasts);
}

namespace {
long long experienceLeft(Role& role) {
    constexpr int mostDays = 2;                         // that fit into one
    return std::max(0, mostDays * experienceOfADay[role.level].exp - role.get<Limits>().today("experience"));
}
}

long long EarnsToday(Role& role, long long exp) {
    exp = std::min(exp, experienceLeft(role));
    role.get<Limits>().today("experience") += int(exp);
    return exp;
}
void TellIfThatWasAll(Role& role, long long earned) {
    if (!earned || experienceLeft(role)) return;
    role.tell<Notice>({Text{"日常任务和副本今天不再给经验了", "Daily quests and dungeons bring no more experience today"}.str()});
}

int EnergyLeft(Role& role) { return energyADay - role.get<Limits>().today("energy spent"); }
bool SpendsEnergy(Role& role) {
    constexpr int aFight = 5;
    if (EnergyLeft(role) < aFight) return false;
    AddEnergy(role, -aFight);
    if (EnergyLeft(role) < aFight)
        role.tell<Notice>({Text{"今天的精力用完了，野外经验不再加倍", "Your energy is used up: the wilds bring no more double experience today"}.str()});
    return true;
}
void AddEnergy(Role& role, int by) { role.get<Limits>().today("energy spent") -= by; }
