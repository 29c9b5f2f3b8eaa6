// The practice world's Righteous Duel: who takes part, whom one meets, and what a season brings.
#include "honour/duel_season.hpp"

#include "battle/practice_battle.hpp"
#include "common/daily.hpp"
#include "common/hours.hpp"
#include "common/letters.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "growth/titles.hpp"
#include "honour/righteous_duel.hpp"
#include "practice/fellows.hpp"
#include "practice/role.hpp"
#include "practice/stay.hpp"
#include "world/talks.hpp"

#include <algorithm>

namespace {
constexpr int seasonLasts = 14;                         // days, from a Thursday on
constexpr u32 first = 900'008, rival = 900'004;         // Gao Hanshan; Qin Mo, who is one place ahead
int season() { return ServerDay() / seasonLasts; }

struct Duels {
    int season = 0, score = 0, streak = 0;
    int lastScore = 0, lastPlace = -1;
    bool isWaiting = false;
};

struct Standing { u32 id; std::string name; int level, school, score; };
std::vector<Standing> standings(const Role& role, int own, int days) {
    std::vector<Standing> all;
    auto add = [&](const Fellow& fellow) {
        int level = fellow.LevelBeside(role), luck = int(fellow.id * 7919 % 100);
        int score = fellow.id == first ? 320 * days : fellow.id == rival && own ? own + 5 : days * (60 + 2 * luck);
        if (level >= duelsFrom && score) all.push_back({fellow.id, fellow.name.str(), level, GetSchool(fellow.kind), score});
    };
    std::ranges::for_each(fellows(), add);
    for (int number = 0; number < 40; ++number) add(Filler(number));
    if (own) all.push_back({role.id, role.name, role.level, GetSchool(role.kind), own});
    std::ranges::stable_sort(all, std::greater(), &Standing::score);
    return all;
}
int placeOf(const std::vector<Standing>& all, u32 id) {
    auto at = std::ranges::find(all, id, &Standing::id);
    return at == all.end() ? -1 : int(at - all.begin()) + 1;
}

void payOut(Role& role, const std::vector<Standing>& all) {
    constexpr int stones[] = {0, 60'000, 40'000, 20'000}, winners[] = {0, 183, 182, 181};       // titles
    constexpr int firstTen = 2, firstFifty = 3;
    int place = placeOf(all, role.id);
    int more = place < 4 ? stones[place] : place <= 10 ? 10'000 : place <= 50 ? 4'000 : 0;
    SendLetter(role, {{"演武教头", "Drill Master"}, {"正气决赛季奖励", "Rewards of the Righteous Duel"},
        Text{"上赛季你排第{0}。奖励在信里，新的赛季已经开始。", "Last season you were number {0}. What you have won is in here, and the new season has begun."}(place), {{12237, 10}}, 0, 0, 2000 + more});
    if (place <= 50) GiveTitle(role, place < 4 ? winners[place] : place <= 10 ? firstTen : firstFifty, seasonLasts);
    if (std::ranges::find(all, GetSchool(role.kind), &Standing::school)->id == role.id) GiveTitle(role, Titles::chiefDisciple, seasonLasts);
}

Duels& current(Role& role) {
    auto& mine = role.get<Duels>();
    if (mine.season == season()) return mine;
    auto all = standings(role, mine.score, seasonLasts);
    int place = placeOf(all, role.id);
    if (mine.season && place > 0) payOut(role, all);
    mine = {.season = season(), .lastScore = mine.season == season() - 1 ? mine.score : 0, .lastPlace = mine.season == season() - 1 ? place : -1, .isWaiting = mine.isWaiting};
    return mine;
}
Routine settle() {                                      // a season that is over is paid, whether or not anybody looks
    for (;; co_await wait(30))
        for (auto& visit : practice().visits)
            if (visit.role && visit.role->get<Duels>().season) current(*visit.role);
}
int today() { return ServerDay() % seasonLasts + 1; }

DuelRanking told(const std::vector<Standing>& all, u32 id) {
    DuelRanking ranking;
    for (auto& each : all)
        if (int place = int(&each - all.data()) + 1; place <= 50) ranking.rows.push_back(AsDuelist(each.id, each.name, each.score, place, each.level, each.school));
    ranking.place = i16(placeOf(all, id));
    return ranking;
}

// A bout

void score(Role& role, DuelOver::Outcome outcome, const Standing& opponent) {
    auto& mine = current(role);
    bool won = outcome == DuelOver::victory;
    int broken = won ? int(opponent.id % 4) : 0, before = mine.score;
    mine.streak = won ? mine.streak + 1 : 0;
    int points = won ? 50 : 20;
    if (mine.streak >= 2) points += 5 * mine.streak;
    if (broken >= 2) points += 5 * broken;
    if (won && opponent.score > before) points += std::min(50, (opponent.score - before) / 20), outcome = DuelOver::victoryOverStronger;
    mine.score += points;
    if (won) CountDeed(role, Deed::duelWon);
    role.tell<DuelOver>({outcome, u8(std::min(points, 255)), u8(std::min(mine.streak, 255)), u8(broken)});
    if (TimesToday(role, Hours::righteousDuel) == MostToday(Hours::righteousDuel))
        SendLetter(role, {{"演武教头", "Drill Master"}, {"今天的五场", "Five bouts today"}, {"五场都上了台，这是你的。", "You stood there five times. This is yours."}, {}, 0, 0, 500});
}

Routine match(u32 id) {
    co_await wait(1);                                   // until the duel's screen stands
    if (auto* role = PlayedRole(id)) role->tell<MatchBegins>({1});
    co_await wait(8 + Any(12));
    auto* role = PlayedRole(id);
    if (!role || !std::exchange(current(*role).isWaiting, false)) co_return;
    auto all = standings(*role, current(*role).score, today());
    std::erase_if(all, [&](auto& each) { return !FindFellow(each.id) || each.id == first; });
    std::ranges::stable_sort(all, {}, [&](auto& each) { return std::abs(each.level - role->level); });
    auto opponent = all[size_t(Any(std::min(5, int(all.size()))))];
    Did(*role, Hours::righteousDuel, 4);
    BeginPracticeBattle(*role, {0, {i32(opponent.id)}, 100}, [opponent](Role& role) { score(role, DuelOver::victory, opponent); },
        [opponent](Role& role) { score(role, DuelOver::defeat, opponent); });
}
}

bool IsDuelOpen() { return IsOpen(Hours::righteousDuel, 10); }
void MountStage(Role& role) {
    current(role).isWaiting = true;
    role.tell<MeetNpc>({.npc = drillMaster, .words = "#Biwu"});
    practice().run(match(role.id).asLongAs(ItStays(role)));
}

void duelSeason(Feature& f) {
    f.practice<GetBiwu>([](auto&, Role& role) {
        auto& mine = current(role);
        auto ends = std::chrono::sys_seconds(std::chrono::days((season() + 1) * seasonLasts)) - std::chrono::hours(8);
        int players = int(std::ranges::count_if(fellows(), [&](auto& fellow) { return fellow.IsOn() && fellow.LevelBeside(role) >= duelsFrom; }));
        return GetBiwu::Reply{mine.score, u8(std::max(0, MostToday(Hours::righteousDuel) - TimesToday(role, Hours::righteousDuel))), ends, u16(IsDuelOpen() ? players : 0)};
    });
    f.practice<GetNewRank>([](auto&, Role& role) { return told(standings(role, current(role).score, today()), role.id); });
    f.practice<GetOldRank>([](auto&, Role& role) { return told(standings(role, current(role).lastScore, seasonLasts), role.id); });
    f.practice<LeaveDuelQueue>([](auto&, Role& role) {
        if (!std::exchange(current(role).isWaiting, false)) throw Refusal{{"匹配已经结束", "Matching is over"}};
        return LeaveDuelQueue::Reply{};
    });
    practice().run(settle());
}
