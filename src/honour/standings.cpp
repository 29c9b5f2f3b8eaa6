// The practice world's rankings: the fellows at the levels that they have beside the role, others who fill the lists, and the role.
#include "battle/training.hpp"
#include "common/messages.hpp"
#include "common/strength.hpp"
#include "common/letters.hpp"
#include "common/people.hpp"
#include "companions/partners.hpp"
#include "companions/pets.hpp"
#include "companions/stable.hpp"
#include "core/date.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "games/examination.hpp"
#include "growth/meridians.hpp"
#include "growth/skills.hpp"
#include "growth/souls.hpp"
#include "growth/titles.hpp"
#include "growth/war_spirits.hpp"
#include "guild/clan.hpp"
#include "guild/gangs.hpp"
#include "home/homestead.hpp"
#include "honour/rankings.hpp"
#include "items/gear.hpp"
#include "practice/fellows.hpp"
#include "practice/role.hpp"
#include "practice/sayings.hpp"
#include "social/bonds.hpp"

#include <cmath>
#include <numeric>

namespace {
struct PetAdventures { int fights = 0, encounters = 0; };
struct Figures { int first = 0, second = 0; };

int sum(const auto& all, auto of) {
    return std::accumulate(all.begin(), all.end(), 0, [&](int sum, auto& one) { return sum + int(of(one)); });
}

std::vector<Figures> ifAny(int first, int second = 0) { return first ? std::vector<Figures>{{first, second}} : std::vector<Figures>{}; }

struct Standing {
    std::vector<Figures> (*own)(Role& role);            // none: it has nothing to be ranked by yet
    Figures (*others)(int level, int luck);             // luck: 0 to 99, another each day
    int from = 1;                                       // the level from which others have any
    bool bySecond = false;                              // what they are sorted by
    bool isWeekly = false;                              // decided on Sundays, and then the first is the first
};
const std::vector<EquipmentInfo>& gear(Role& role) { return role.get<Gear>().worn[ownGear]; }
constexpr int kindsOfPets = 9, kindsOfMounts = 5, kindsOfPartners = 6;

// Experience, realm, power, pets, partners, mounts, examination, training, refining, inlays, war spirits, souls, meridians, what was
// done for the gang, trial, home.
const Standing standings[rankLists] = {
    {[](Role& role) { return std::vector<Figures>{{role.level, role.exp}}; }, [](int level, int luck) { return Figures{level, luck * level * 3}; }},
    {[](Role& role) { return ifAny(role.get<Souls>().UpLv, Balance(Currency::merit, role)); },
        [](int level, int luck) {
            int realm = std::min((level - 60) / 10, int(realms.all().size()));
            return Figures{realm, realms[realm].merits / 100 * luck};
        }, 70},
    {[](Role& role) { return std::vector<Figures>{{role.level, StrengthOf(role).Power}}; },
        [](int level, int luck) { return Figures{level, (60 + 30 * level) * (90 + luck / 5) / 100}; }, 1, true},
    {[](Role& role) {
         std::vector<Figures> all;
         for (auto& pet : role.get<Pets>().PetList) all.push_back({pet.id, StrengthOf(pet).Power});
         return all;
     },
        [](int level, int luck) { return Figures{1 + luck % kindsOfPets, (40 + 20 * level) * (90 + luck / 5) / 100}; }, 1, true},
    {[](Role& role) {
         std::vector<Figures> all;
         for (auto& ally : AlliesOf(role)) all.push_back({ally.id, ally.can.Power});
         return all;
     },
        [](int level, int luck) { return Figures{1 + luck % kindsOfPartners, (50 + 25 * level) * (90 + luck / 5) / 100}; }, 24, true},
    {[](Role& role) {
         auto& horses = role.get<Stable>().HorseList;
         auto best = std::ranges::max_element(horses, {}, &HomeHorse::level);
         return best == horses.end() ? std::vector<Figures>{} : std::vector<Figures>{{best->id, best->level}};
     },
        [](int level, int luck) { return Figures{1 + luck % kindsOfMounts, std::max(1, (level - 12) * (50 + luck / 2) / 100)}; }, 14, true},
    {[](Role& role) { return ifAny(role.get<Examination>().right, role.get<Examination>().score); },
        [](int, int luck) {
            int right = 6 + luck / 7;
            return Figures{right, 9 * right + int(170 * std::pow(double(luck) / 99, 12))};          // the best are far apart
        }, 20, true, true},
    {[](Role& role) {
         auto& trainings = role.get<Skills>().PracticeList;
         return ifAny(sum(trainings, [](auto& one) { return LevelOfTraining(one.id); }), sum(trainings, [](auto& one) { return one.practiceExp; }));
     },
        [](int level, int luck) { return Figures{level * (60 + luck / 2) / 100, luck * 40}; }, 10},
    {[](Role& role) { return ifAny(sum(gear(role), [](auto& piece) { return piece.refineLv; })); },
        [](int level, int luck) { return Figures{level * (50 + luck) / 100}; }, 10},
    {[](Role& role) { return ifAny(sum(gear(role), [](auto& piece) { return piece.setLevel; })); },
        [](int level, int luck) { return Figures{level * (40 + luck) / 100}; }, 20},
    {[](Role& role) {
         auto& spirits = role.get<WarSpirits>().all;
         return ifAny(sum(spirits, [](auto& one) { return one.lv; }), sum(spirits, [](auto& one) { return one.star; }));
     },
        [](int level, int luck) { return Figures{(level - 50) * (50 + luck / 2) / 50, 4 + luck % 12}; }, 55},
    {[](Role& role) { return ifAny(sum(role.get<Souls>().soulGridList, [](int item) { return item ? 1 + (item - Souls::first) / Souls::kinds : 0; })); },
        [](int level, int luck) { return Figures{(level - 65) / 5 + luck % 5}; }, 70},
    {[](Role& role) { return ifAny(role.get<Meridians>().level); },
        [](int level, int luck) { return Figures{level - 79 + luck % 6}; }, 80},
    {[](Role& role) { return ifAny(role.get<Clan>().self.total); },
        [](int level, int luck) { return Figures{level * (20 + luck)}; }, 20},
    {[](Role& role) { return ifAny(role.get<Training>().victories); },
        [](int level, int luck) { return Figures{std::max(1, level * (20 + luck / 2) / 100)}; }, 30},
    {[](Role& role) { return std::vector<Figures>{{role.get<Homestead>().level}}; }, [](int level, int luck) { return Figures{1 + level * (50 + luck / 2) / 800}; }, 10},
    {}, {}, {}, {},                                     // below
};

void sort(std::vector<Ranked>& rows, bool bySecond) {
    std::ranges::stable_sort(rows, std::greater(), [=](auto& row) { return bySecond ? std::pair(row.data2, row.data1) : std::pair(row.data1, row.data2); });
}
Run<Ranked, u8> sorted(std::vector<Ranked> rows, bool bySecond = false) {
    sort(rows, bySecond);
    Run<Ranked, u8> all;
    all.assign(rows.begin(), rows.begin() + std::min<std::ptrdiff_t>(50, std::ssize(rows)));
    return all;
}

constexpr int forTheGang = 13;
constexpr int others = 60;                              // who fill the lists below the fellows
std::vector<Fellow> everybody() {
    std::vector<Fellow> all(fellows().begin(), fellows().end());
    for (int number = 0; number < others; ++number) all.push_back(Filler(number));
    return all;
}

// Qin Mo is always one place ahead of the role's best. Only at the last level he can be caught.
constexpr u32 rival = 900'004;
void overtake(std::vector<Ranked>& rows, const Role& role, const Standing& standing) {
    auto mine = std::ranges::find(rows, i32(role.id), &Ranked::role), his = std::ranges::find(rows, i32(rival), &Ranked::role);
    if (mine == rows.end() || his == rows.end() || standing.isWeekly || (&standing == standings && role.level == HighestLevel(role))) return;
    his->data1 = mine->data1, his->data2 = mine->data2;
    ++(standing.bySecond || his->data2 ? his->data2 : his->data1);
}

int lastSunday() { return ServerDay() - (ServerDay() + 4) % 7; }

Run<Ranked, u8> roles(Role& role, int type) {
    auto& standing = standings[type];
    int day = standing.isWeekly ? lastSunday() : ServerDay();
    std::vector<Ranked> rows;
    for (auto [first, second] : standing.own(role)) rows.push_back({role.name, role.get<Clan>().name.str(), first, second, i32(role.id)});
    for (auto& fellow : everybody()) {
        int level = fellow.LevelBeside(role), luck = int((fellow.id * 37 + u32(type) * 11 + u32(day) * 3) % 100);
        if (level < standing.from) continue;
        auto [first, second] = standing.others(level, luck);
        auto* mate = role.get<Clan>().Find(fellow.id);  // of whom the gang's own screen tells the same
        if (mate && type == forTheGang) first = mate->total;
        rows.push_back({fellow.name.str(), mate ? role.get<Clan>().name.str() : gangNames[int(fellow.gang)].str(), first, second, i32(fellow.id)});
    }
    sort(rows, standing.bySecond);
    overtake(rows, role, standing);
    return sorted(std::move(rows), standing.bySecond);
}

Run<Ranked, u8> couples(Role& role) {
    std::vector<Ranked> rows;
    auto& bonds = role.get<Bonds>();
    if (bonds.SpouseRoleId) {
        bool isHusband = role.kind % 2;
        rows.push_back({isHusband ? role.name : bonds.SpouseName, isHusband ? bonds.SpouseName : role.name, 100 * Closeness(role, bonds.SpouseRoleId), 0, 0});
    }
    std::vector<Fellow> men, women;
    for (int number = 0; number < others; ++number) (Filler(number).kind % 2 ? men : women).push_back(Filler(number));
    for (size_t i = 0; i < std::min(men.size(), women.size()); ++i)
        rows.push_back({men[i].name.str(), women[i].name.str(), 150 + int((men[i].id * 53 + u32(ServerDay()) * 7) % 900), 0, 0});
    return sorted(std::move(rows));
}
Run<Ranked, u8> swornFriends(Role& role) {
    static const Text names[] = {{"江湖三友", "Three of the River"}, {"听雨七人", "Seven in the Rain"}, {"月下双剑", "Two Blades by Moonlight"}, {"风里来", "Come with the Wind"}, {"四海一壶", "One Pot for All Seas"}};
    std::vector<Ranked> rows;
    if (auto& title = role.get<Bonds>().JieyiTitle; !title.empty()) rows.push_back({SwornName(title), "", 2, 300, 0});
    for (int i = 0; i < int(std::size(names)); ++i) rows.push_back({names[i].str(), "", 2 + i, 200 + (i * 317 + ServerDay() * 5) % 800, 0});
    return sorted(std::move(rows), true);
}
Run<Ranked, u8> adventures(Role& role) {
    std::vector<Ranked> rows;
    if (auto& own = role.get<PetAdventures>(); own.encounters) rows.push_back({role.name, "", own.fights, own.encounters, 0});
    for (auto& fellow : fellows())
        if (int level = fellow.LevelBeside(role); level >= 30) rows.push_back({fellow.name.str(), "", level / 10, level, 0});
    return sorted(std::move(rows));
}

Run<Ranked, u8> clans(Role& role) {
    std::vector<Ranked> rows;
    auto& own = role.get<Clan>();
    if (own.gang >= Clan::founded) rows.push_back({own.name.str(), "", own.level, i32(own.funds), i32(role.id)});
    for (int number = 1; auto& gang : gangs) {
        bool isOwn = own.gang == number;
        int level = isOwn ? own.level : gang.LevelBeside(role);
        auto master = std::ranges::find_if(fellows(), [&](auto& fellow) { return int(fellow.gang) == number && fellow.post == Post::master; });
        u32 who = master == fellows().end() ? Filler(gang.firstFiller).id : master->id;
        rows.push_back({gang.name.str(), "", level, isOwn ? i32(own.funds) : 15'000 * level + 997 * (ServerDay() % 50), i32(who)});
        ++number;
    }
    return sorted(std::move(rows));
}

// Whoever has answered all questions of the palace examination reads how good that was.
void place(Role& role) {
    constexpr int examination = 6, first = 154, third = 153;               // titles
    auto& mine = role.get<Examination>();
    if (!mine.isOver() || std::exchange(mine.isPlaced, true)) return;
    auto all = roles(role, examination);
    auto at = std::ranges::find(all, i32(role.id), &Ranked::role) - all.begin() + 1;
    Text words = at > std::ssize(all) ? Text{"榜上没有你的名字。下个周日，再来考一次。", "Your name isn't on the list. Come again next Sunday."}
                                      : Text{"殿试放榜，你排第{0}。", "The list of the palace examination is out: you are number {0}."}(at);
    SendLetter(role, {{"考官", "Examiner"}, {"殿试放榜", "Palace Examination"}, words});
    if (at == 1 || at == 3) GiveTitle(role, at == 1 ? first : third);
}
Routine placeAll() {
    for (;; co_await wait(30))
        for (auto& visit : practice().visits)
            if (visit.role) place(*visit.role);
}

// A new level also tells whom one has passed, and where that leads.
void tellRise(Role& role) {
    auto all = everybody();
    auto passed = std::ranges::find_if(fellows(), [&](auto& who) { return who.grows.daily && who.LevelBeside(role) == role.level - 1; });
    auto ahead = std::ranges::count_if(all, [&](auto& who) { return who.LevelBeside(role) > role.level; });
    if (passed != fellows().end())
        role.tell<Notice>({Text{"你超过了{0}，等级排到第{1}。", "You have passed {0}. By level you're number {1}."}(passed->name, ahead + 1).str()});
    auto& always = *FindFellow(rival);
    if (auto words = role.level == HighestLevel(role) ? RemarkOf(role, always, "caught") : Text(); !words.empty()) Whisper(role, always, words);
}

GetRankList::Reply tell(const GetRankList::Request& asked, Role& role) {
    switch (asked.type) {
        case 16: return {asked.type, couples(role)};
        case 17: return {asked.type, swornFriends(role)};
        case 18: return {asked.type, adventures(role)};
        case 19: return {asked.type, clans(role)};
        default: return {asked.type, asked.type < 16 ? roles(role, asked.type) : Run<Ranked, u8>()};
    }
}
}

void CountAdventure(Role& role, bool isFight) {
    if (!role.get<Pets>().FindBattlePet()) return;
    auto& own = role.get<PetAdventures>();
    ++own.encounters, own.fights += isFight;
}

void standing(Feature& f) {
    f.practice<GetRankList>(tell);
    practice().grown.push_back(tellRise);
    practice().run(placeAll());
}
