// Whose homes there are in the practice world, and how one gets there.
#include "home/homes.hpp"

#include "common/gain.hpp"
#include "common/map_messages.hpp"
#include "common/moving.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "game/feature.hpp"
#include "home/children.hpp"
#include "home/farm.hpp"
#include "home/kids.hpp"
#include "items/bag.hpp"
#include "practice/fellows.hpp"
#include "social/bonds.hpp"

#include <algorithm>

namespace {
using Field = Homestead::Field;
constexpr Place atHome{45, 135};

// Fellows have homes as well, which each role finds for itself. Some are worth a visit.
struct Neighbours {
    std::map<u32, Homestead> homes = {};
};

struct Taste {
    int fellow;
    std::vector<Homestead::Object> objects;
    std::array<std::string, 2> scores = {};
    int fields = 0;                                     // 0: as many as others of his level
};
enum { lantern = 1, table, wishTree, watchdog, waterWheel, zither = 10 };             // rows of the table HomeBuilding
const Taste tastes[] = {
    {3, {{"1", wishTree, {45, 188}}, {"2", zither, {34, 100}}}, {"2E_W_QGQ0W_E_GF0G_Q_WEW0Q_G_FGQO"}},                // Su Wanqing
    {5, {{"1", watchdog, {48, 140}}}},                                                                                // Bai Xiaoman
    {6, {{"1", lantern, {30, 150}}, {"2", zither, {34, 100}}, {":3", zither, {56, 100}}}, {"1A0F0Q0O", "1GO0WO0"}},   // Gu Changfeng
    {22, {{"1", watchdog, {50, 140}}, {"2", waterWheel, {74, 112}}}, {}, 16},                                         // Meng Chunlai
    {23, {{"1", table, {56, 120}}, {"2", watchdog, {40, 140}}}},                                                      // Fang Yuanyuan
    {26, {{"1", zither, {56, 100}}}, {"3Q_E_R_E_W_Q_W0R_T_R_E_W0E_W_Q_G_QO"}},                                        // Xu Wendi
};

struct Seed { int id, minutes, level; };
Table<Seed> seeds{"Item", {"ItemId", "EffectValue", "UseLv"}};

Homestead build(const Fellow& fellow, const Role& role) {
    Homestead home{.level = 1 + fellow.LevelBeside(role) / 3, .style = int(fellow.id % 3)};
    home.fields.resize(size_t(std::clamp(home.level + 3, 4, mostFields)));
    for (auto& taste : tastes)
        if (fellow.id == fellows()[size_t(taste.fellow - 1)].id) {
            home.objects = taste.objects, home.scores = taste.scores;
            if (taste.fields) home.fields.resize(size_t(taste.fields));
        }
    return home;
}

void tend(Homestead& home) {                            // what its owner has done since: what was ripe for long is gone, and something new grows
    auto now = RightNow();
    std::vector<Seed> sown;
    std::ranges::copy_if(seeds.all(), std::back_inserter(sown), [&](auto& seed) { return FarmTypeOf(seed.id) == FarmType::seed && seed.level <= home.level; });
    for (auto& field : home.fields) {
        if (field.seed && now < field.ripens + std::chrono::hours(3)) continue;
        auto& seed = sown[size_t(Any(int(sown.size())))];
        field = {.seed = seed.id, .last = seed.id, .ripens = now + std::chrono::minutes(Any(2) ? Any(seed.minutes) : -Any(60))};
    }
}

VisitHome::Reply visitHome(const VisitHome::Request& asked, Role& role) {
    u32 own = HomeIdOf(role), owner = u32(asked.owner) == role.id ? own : u32(asked.owner);
    auto& home = HomeOf(role, owner);
    MoveTo(role, MapId::aHome, atHome);
    auto* fellow = FindFellow(owner);
    if (fellow && owner != own) {
        tend(home);
        ComeCloser(role, owner, Closer::visit);
    }
    role.visits = owner;

    Text name = fellow ? fellow->name : Text(practice().roles.at(owner).name);
    std::string called = home.name.empty() ? Text{"{0}的家", "{0}'s home"}(name).str() : home.name;
    VisitHome::Reply found{i32(owner), called, mostFields, {}, {}, {}, u8(home.style), home.scores[0], home.scores[1]};
    for (int land = 0; land < int(home.fields.size()); ++land) found.plots.push_back(Told(home, land));
    for (auto& [uuid, kind, at, setUpBy, isBound] : home.objects) found.buildings.push_back({uuid, u8(kind), sent(at), i32(setUpBy)});
    for (auto& [id, parent] : practice().roles)
        if (HomeIdOf(parent) == owner)
            for (auto& [body, inborn, drawn, at] : parent.get<Children>().all)
                if (!body.isBattle) found.kids.push_back({body.uuid, u8(body.id - childKinds), sent(at), body.givenName});
    return found;
}
}

Homestead& HomeOf(Role& role, u32 owner) {
    if (auto other = practice().roles.find(owner); other != practice().roles.end()) return other->second.get<Homestead>();
    auto* fellow = FindFellow(owner);
    if (!fellow) throw Refusal{{"没有这个人", "There is no such person"}};
    auto& homes = role.get<Neighbours>().homes;
    if (!homes.contains(owner)) homes[owner] = build(*fellow, role);
    return homes[owner];
}
u32 HomeIdOf(Role& role) {
    u32& shared = role.get<Homestead>().shared;
    if (shared != role.get<Bonds>().SpouseRoleId || !WhoIs(shared, role)) shared = 0;           // they have parted, or the spouse is gone for good
    return shared ? shared : role.id;
}
Homestead& WhereItLives(Role& role) { return HomeOf(role, HomeIdOf(role)); }

int ThingFor(int building) {
    constexpr int homeObject = 23;
    auto thing = std::ranges::find_if(items.all(), [=](auto& item) { return item.type == homeObject && item.skill == building; });
    return thing == items.all().end() ? 0 : thing->id;
}

void LiveApart(Role& role) {
    std::vector<HomeBagInfoItem> back;
    if (u32 spouse = role.get<Bonds>().SpouseRoleId; WhoIs(spouse, role))
        std::erase_if(HomeOf(role, spouse).objects, [&](auto& object) {
            if (object.owner != role.id) return false;
            back.push_back(role.get<Bag>().Give(ThingFor(object.kind), 1, object.isBound));
            return true;
        });
    if (!back.empty()) TellGains(role, back);
    for (auto& child : role.get<Children>().all) child.body.isBattle = false;
    role.tell<ParentsParted>({});
}

void homes(Feature& f) { f.practice<VisitHome>(visitHome); }
