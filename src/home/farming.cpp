// How crops grow in the practice world, also while nobody plays, and who may have them.
#include "common/gain.hpp"
#include "common/messages.hpp"
#include "core/chance.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "home/farm.hpp"
#include "home/homes.hpp"
#include "items/bag.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"
#include "social/friends.hpp"

#include <algorithm>

namespace {
using Field = Homestead::Field;
using std::chrono::minutes;

struct Growing { int item, minutes; };                  // until a seed is ripe, or by which a potion hurries it
Table<Growing> growing{"Item", {"ItemId", "EffectValue"}};
constexpr int toCrop = 30;                              // seed n becomes crop n + 30
constexpr int forSowing = 1, forBlessing = 5, forWatering = 2, forPicking = 10;        // experience; each hour of growth adds to a harvest
constexpr int forGleaning = 2, picksADay = 10;          // at friends' homes

int stateOf(const Field& field) { return !field.seed ? LandInfoItem::idle : RightNow() < field.ripens ? LandInfoItem::growing : LandInfoItem::ripe; }

Field& fieldOf(Homestead& home, int land) {
    if (land < 0 || land >= int(home.fields.size())) throw Refusal{{"此田园还未建设。", "This field isn't dug yet."}};
    return home.fields[size_t(land)];
}
const HomeBagInfoItem& heldBy(Role& role, const std::string& uuid, FarmType type) {
    auto* stack = role.get<Bag>().FindItemByUUID(uuid);
    if (!stack || FarmTypeOf(stack->ItemID) != type) throw Refusal{{"物品数量不足", "You don't have that many"}};
    return *stack;
}
Left told(const HomeBagInfoItem& stack) { return {stack.ItemUUID, stack.ItemNum, stack.ItemLimitNum}; }

void sow(Field& field, int seed) {
    field = {.seed = seed, .last = seed, .ripens = RightNow() + minutes(growing[seed].minutes)};
}
void clear(Field& field) { field = {.last = field.last}; }

void each(Homestead& home, auto& changed, auto act) {   // act: has the field changed?
    for (int land = 0; land < int(home.fields.size()); ++land)
        if (act(home.fields[size_t(land)])) changed.push_back(Told(home, land));
}

// Sowing

LandPlant::Reply plant(const LandPlant::Request& asked, Role& role) {
    auto& home = WhereItLives(role);
    auto& field = fieldOf(home, asked.land);
    if (field.seed) throw Refusal{{"这块田里已经种着东西", "Something grows there already"}};
    int seed = heldBy(role, asked.seed, FarmType::seed).ItemID;
    auto left = role.get<Bag>().Take(asked.seed, 1);
    sow(field, seed);
    return {told(left), Told(home, asked.land), Earn(role, forSowing)};
}

AllLandPlant::Reply plantAll(const AllLandPlant::Request& asked, Role& role) {
    auto& home = WhereItLives(role);
    auto& bag = role.get<Bag>();
    AllLandPlant::Reply sown{{}, asked.seed, {}, {}, {}};
    std::map<int, HomeBagInfoItem> spent;
    bool isIdle = false;
    auto sownBefore = std::ranges::find_if(home.fields, &Field::last);          // a new field is sown like this one
    if (!asked.seed && sownBefore == home.fields.end()) throw Refusal{{"这里还没有种过东西", "Nothing has grown here yet"}};
    each(home, sown.plots, [&](Field& field) {
        if (field.seed) return false;
        isIdle = true;
        int seed = asked.seed ? asked.seed : field.last ? field.last : sownBefore->last;
        if (FarmTypeOf(seed) != FarmType::seed || !bag.GetBagItemNum(seed)) return false;
        spent[seed] = bag.Spend(seed, 1).back();
        sow(field, seed);
        return true;
    });
    if (!isIdle) throw Refusal{{"没有空闲的田园", "No field is idle"}};
    if (sown.plots.empty()) throw Refusal{asked.seed ? Text{"物品数量不足", "You don't have that many"} : Text{"上次的种子已经用完了", "There are no seeds left of what grew here last"}};
    for (auto& [seed, left] : spent) sown.costs.push_back({left.ItemUUID, seed, left.ItemNum, left.ItemLimitNum});
    sown.seeds = told(spent.begin()->second);
    sown.exp = Earn(role, forSowing * int(sown.plots.size()));
    return sown;
}

// Blessing and watering

int bless(Field& field) {
    bool isNew = stateOf(field) == LandInfoItem::growing && !field.isBlessed;
    field.isBlessed |= isNew;
    return isNew ? forBlessing : 0;
}
int blessed(int exp) {
    if (!exp) throw Refusal{{"没有可以祝福的作物，每株只能祝福一次", "There is nothing to bless. Each crop can be blessed once"}};
    return exp;
}
AllLandWater::Reply blessAll(const AllLandWater::Request&, Role& role) {
    int exp = 0;
    for (auto& field : WhereItLives(role).fields) exp += bless(field);
    return {Earn(role, blessed(exp))};
}

void water(Field& field, int potion) { field.ripens = std::max(field.ripens - minutes(growing[potion].minutes), RightNow()); }

LandFeed::Reply feed(const LandFeed::Request& asked, Role& role) {
    auto& home = WhereItLives(role);
    auto& field = fieldOf(home, asked.land);
    if (stateOf(field) != LandInfoItem::growing) throw Refusal{{"这块田里没有成长中的作物", "Nothing is growing there"}};
    int potion = heldBy(role, asked.potion, FarmType::potion).ItemID;
    auto left = role.get<Bag>().Take(asked.potion, 1);
    auto before = field.ripens;
    water(field, potion);
    int saved = int(std::chrono::ceil<minutes>(before - field.ripens).count());
    return {told(left), Told(home, asked.land), Earn(role, forWatering), saved};
}

AllLandFeed::Reply feedAll(const AllLandFeed::Request& asked, Role& role) {
    auto& home = WhereItLives(role);
    HomeBagInfoItem left = heldBy(role, asked.potion, FarmType::potion);
    AllLandFeed::Reply fed{};
    each(home, fed.plots, [&](Field& field) {
        if (!left.all() || stateOf(field) != LandInfoItem::growing) return false;
        left = role.get<Bag>().Take(asked.potion, 1);
        water(field, left.ItemID);
        return true;
    });
    if (fed.plots.empty()) throw Refusal{{"没有成长中的作物", "Nothing is growing"}};
    fed.potions = told(left);
    fed.exp = Earn(role, forWatering * int(fed.plots.size()));
    return fed;
}

// Picking and clearing

Picked give(Role& role, int crop, int count) {
    auto now = role.get<Bag>().Give(crop, count);
    return {now.ItemUUID, crop, now.ItemNum, now.ItemLimitNum, 3, 1, items[crop].shownPrice, 0};
}
struct Harvest { int crop, count, exp; };
Harvest harvest(Field& field) {                         // whoever has been there before has left one
    Harvest got{field.seed + toCrop, field.isPicked ? 1 : 1 + Any(2), forPicking + growing[field.seed].minutes / 12};
    clear(field);
    return got;
}

LandPick::Reply pick(const LandPick::Request& asked, Role& role) {
    auto& home = WhereItLives(role);
    auto& field = fieldOf(home, asked.land);
    if (stateOf(field) != LandInfoItem::ripe) throw Refusal{{"还没有成熟", "It isn't ripe yet"}};
    auto got = harvest(field);
    return {Told(home, asked.land), Earn(role, got.exp), {give(role, got.crop, got.count)}, got.crop, got.count, 0, 0};
}

AllLandPick::Reply pickAll(const AllLandPick::Request&, Role& role) {
    auto& home = WhereItLives(role);
    AllLandPick::Reply picked{};
    int exp = 0;
    each(home, picked.plots, [&](Field& field) {
        if (stateOf(field) != LandInfoItem::ripe) return false;
        auto got = harvest(field);
        exp += got.exp;
        picked.stacks.push_back(give(role, got.crop, got.count));
        picked.got.push_back({got.crop, got.count});
        return true;
    });
    picked.exp = Earn(role, exp);
    return picked;
}

LandWeed::Reply weed(const LandWeed::Request& asked, Role& role) {
    auto& home = WhereItLives(role);
    clear(fieldOf(home, asked.land));
    return {Told(home, asked.land), Earn(role, 0)};
}
AllLandWeed::Reply weedAll(const AllLandWeed::Request&, Role& role) {
    auto& home = WhereItLives(role);
    AllLandWeed::Reply cleared{};
    each(home, cleared.plots, [](Field& field) {
        bool isSown = field.seed;
        clear(field);
        return isSown;
    });
    cleared.exp = Earn(role, 0);
    return cleared;
}

// Room for more

struct Next { int level = 0, price = 0; };
Next nextField(const Homestead& home) {
    int number = int(home.fields.size()) + 1;
    return number > mostFields ? Next() : Next{number - 3, 400 * number * number};
}
LandList::Reply list(const LandList::Request&, Role& role) {
    auto& home = WhereItLives(role);
    auto next = nextField(home);
    LandList::Reply all{mostFields, next.level, next.price, {}, home.level, home.exp};
    each(home, all.plots, [](auto&) { return true; });
    return all;
}
OpenNewLand::Reply build(const OpenNewLand::Request& asked, Role& role) {
    auto& home = WhereItLives(role);
    auto [level, price] = nextField(home);
    int land = int(home.fields.size());
    if (!price || asked.land != land) throw Refusal{{"这里不能扩建", "No field can be built there"}};
    if (home.level < level) throw Refusal{{"解锁需要的家园等级不足", "Your home's level is too low"}};
    Pay(role, Currency::coins, price);
    home.fields.emplace_back();
    auto next = nextField(home);
    return {Balance(Currency::coins, role), mostFields, next.level, next.price, Told(home, land)};
}

// At friends' homes

LandWaterFriend::Reply blessFriends(const LandWaterFriend::Request& asked, Role& role) {
    if (!AreFriends(role, u32(asked.owner))) throw Refusal{{"只能祝福好友的田园", "You can only bless the fields of friends"}};
    int exp = blessed(bless(fieldOf(HomeOf(role, u32(asked.owner)), asked.land)));
    ComeCloser(role, u32(asked.owner), Closer::visit);
    return {Earn(role, exp)};
}
void tellField(u32 owner, const Plot& now) { TellInHome<LandSyn>(owner, {i32(owner), {{now.land, u8(now.status), now.seed, now.matureLeftTime}}}); }
LandPickFriend::Reply pickFriends(const LandPickFriend::Request& asked, Role& role) {
    if (!AreFriends(role, u32(asked.owner))) throw Refusal{{"只能采摘好友的田园", "You can only pick from the fields of friends"}};
    auto& home = HomeOf(role, u32(asked.owner));
    auto& field = fieldOf(home, asked.land);
    if (!field.seed || field.isPicked) throw Refusal{{"这里已经没有多余的了", "There is nothing to spare here"}};
    int& picks = role.get<Limits>().today("picks");
    if (picks == picksADay) throw Refusal{{"篮子满了，明天再来", "Your basket is full for today"}};
    ++picks;
    field.isPicked = true;
    int crop = field.seed + toCrop;
    Plot now = Told(home, asked.land);
    tellField(u32(asked.owner), now);
    return {now, Earn(role, forGleaning), {give(role, crop, 1)}, crop, 1, 0, 0};
}
}

Plot Told(const Homestead& home, int land) {
    auto& field = home.fields[size_t(land)];
    int state = stateOf(field), left = state == LandInfoItem::growing ? int((field.ripens - RightNow()).count()) : 0;
    return {land, state, field.seed, left};
}

HomeExp Earn(Role& role, int exp) {
    auto& home = WhereItLives(role);
    for (home.exp += exp; home.exp >= home.NextExp(); ++home.level) home.exp -= home.NextExp();
    return {home.level, home.exp, home.NextExp(), exp};
}

// Friends come by as well. Once a day one of them takes something that is ripe, and leaves a seed for it.
namespace {
void comeBy(Role& role) {
    int& visits = role.get<Limits>().today("hungry guests");
    auto& home = role.get<Homestead>();
    auto isLeft = [](auto& field) { return field.seed && !field.isPicked && RightNow() > field.ripens + minutes(10); };
    auto field = std::ranges::find_if(home.fields, isLeft);
    std::vector<const Fellow*> friends;
    for (auto& fellow : fellows())
        if (fellow.IsOn() && AreFriends(role, fellow.id)) friends.push_back(&fellow);
    if (visits || field == home.fields.end() || friends.empty()) return;
    auto* guest = friends[size_t(Any(int(friends.size())))];
    ++visits;
    field->isPicked = true;
    tellField(role.id, Told(home, int(field - home.fields.begin())));
    TellGains(role, {role.get<Bag>().Give(field->seed, 1)});
    role.tell<Notice>({Text{"{0}路过你家，摘走一个{1}，留下一颗种子。", "{0} came by your home, picked one {1} and left a seed for it."}(guest->name, items[field->seed + toCrop].name).str()});
}
Routine guests() {
    for (;; co_await wait(60))
        for (auto& visit : practice().visits)
            if (visit.role) comeBy(*visit.role);
}
}

void farming(Feature& f) {
    f.practice<LandList>(list);
    f.practice<OpenNewLand>(build);
    f.practice<LandPlant>(plant);
    f.practice<AllLandPlant>(plantAll);
    f.practice<LandWater>([](auto& asked, Role& role) { return LandWater::Reply{Earn(role, blessed(bless(fieldOf(WhereItLives(role), asked.land))))}; });
    f.practice<AllLandWater>(blessAll);
    f.practice<LandFeed>(feed);
    f.practice<AllLandFeed>(feedAll);
    f.practice<LandPick>(pick);
    f.practice<AllLandPick>(pickAll);
    f.practice<LandWeed>(weed);
    f.practice<AllLandWeed>(weedAll);
    f.practice<LandWaterFriend>(blessFriends);
    f.practice<LandPickFriend>(pickFriends);
    practice().run(guests());
}
