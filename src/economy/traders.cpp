// Who trades in the practice world's trading house: others sell there for a while, and buy from the player what isn't too dear.
#include "common/letters.hpp"
#include "common/messages.hpp"
#include "core/chance.hpp"
#include "core/clock.hpp"
#include "core/date.hpp"
#include "data/tables.hpp"
#include "economy/trading_house.hpp"
#include "game/feature.hpp"
#include "items/bag.hpp"
#include "practice/fellows.hpp"
#include "practice/limits.hpp"

namespace {
using std::chrono::seconds, std::chrono::minutes, std::chrono::sys_seconds;

struct Stalls {
    struct Listed { std::string uuid; int item, count, price, kind; sys_seconds until; };
    struct Own { std::string uuid; int item, count, price; sys_seconds since; bool isJudged; };         // somebody has said that it is too dear
    std::vector<Listed> others = {};
    std::vector<Own> own = {};
    sys_seconds refreshed = {};
    int limit = 10, last = 0;
};

// clang-format off
struct Pool { int told, shown; std::vector<int> items; };
const Pool pools[] = {
    {0, 9, {10101, 10111, 10121, 10200, 10002, 10003, 10005, 10007, 10201, 10205, 12002, 12003, 12004, 12007, 12301, 12302, 12303, 12223, 13402, 13404, 20104, 14201, 14210, 14217}},
    {2, 6, {11001, 11005, 11009, 11041, 11042, 11043, 11050, 11101, 11102, 11103, 12001, 12239}},
    {1, 5, {11201, 11202, 11203, 11204, 11205, 11206, 12005, 12006, 12414, 12415, 12416}},
};
constexpr u32 materials = 900017, medicine = 900018, mounts = 900030;          // who buys what
// clang-format on

const Fellow& buyerOf(int item) {
    int type = items[item].type;
    return *FindFellow(items[item].tab == 1 ? medicine : type >= 12 && type <= 21 ? mounts : materials);
}

void fill(Stalls& stalls) {
    stalls.refreshed = RightNow();
    stalls.others.clear();
    for (auto& [told, shown, all] : pools) {
        int first = Any(int(all.size()));
        for (int i = 0; i < shown; ++i) {
            int item = all[size_t(first + i) % all.size()], most = HighestPrice(item);
            int price = most * (60 + Any(41)) / 100 / 10 * 10, count = 1 + Any(most > 10'000 ? 3 : 10);
            stalls.others.push_back({"L" + std::to_string(++stalls.last), item, count, std::max(price, lowestPrice), told, RightNow() + minutes(5 + Any(55))});
        }
    }
}

MarketRefresh::Reply refresh(const MarketRefresh::Request& asked, Role& role) {
    auto& stalls = role.get<Stalls>();
    bool isDue = RightNow() >= stalls.refreshed + refreshRest;
    if (asked.how == MarketRefresh::paid) Pay(role, Currency::immortalStones, refreshCost);
    else if (asked.how != MarketRefresh::opening && !isDue) throw Refusal{{"还没到免费刷新的时间", "It isn't free yet"}};
    if (asked.how != MarketRefresh::opening || stalls.others.empty() || RightNow() >= stalls.refreshed + 3 * refreshRest) fill(stalls);
    return {i16(stalls.limit), stalls.refreshed, Balance(Currency::immortalStones, role)};
}

Listings::Reply listings(const Listings::Request& asked, Role& role) {
    auto& others = role.get<Stalls>().others;
    std::erase_if(others, [](auto& listed) { return listed.until < RightNow() || listed.count < 1; });       // somebody was quicker
    Listings::Reply reply;
    for (auto& [uuid, item, count, price, told, until] : others)
        if (Listings::Listing listing{uuid, item, u16(count), price, u8(told)}; listing.kind() == asked.kind) reply.listings.push_back(listing);
    return reply;
}

BuyListing::Reply bought(const BuyListing::Request& asked, Role& role) {
    auto& others = role.get<Stalls>().others;
    auto listed = std::ranges::find(others, asked.listing, &Stalls::Listed::uuid);
    if (listed == others.end() || asked.count < 1 || asked.count > listed->count) throw Refusal{{"已经被别人买走了", "Somebody else has bought it"}};
    Pay(role, Currency::coins, i64(asked.count) * listed->price);
    listed->count -= asked.count;
    auto got = role.get<Bag>().Give(listed->item, asked.count);
    return {got.ItemUUID, got.ItemID, got.ItemNum, got.ItemLimitNum, Balance(Currency::coins, role)};
}

// What the player sells

int& broughtToday(Role& role) { return role.get<Limits>().today("consigned"); }

OwnSales::Reply ownSales(Role& role) {
    auto& stalls = role.get<Stalls>();
    OwnSales::Reply reply{{}, u8(stalls.limit), u8(broughtToday(role))};
    for (auto& sale : stalls.own) reply.sales.push_back({sale.uuid, sale.item, serverTime(sale.since), sale.count, sale.price});
    return reply;
}

Consign::Reply consigned(const Consign::Request& asked, Role& role) {
    auto& stalls = role.get<Stalls>();
    auto* stack = role.get<Bag>().FindItemByUUID(asked.stack);
    if (!stack) throw Refusal{{"物品数量不足", "You don't have that many"}};
    if (asked.price < lowestPrice || asked.price > HighestPrice(stack->ItemID)) throw Refusal{{"价格不对", "Nobody may ask that price"}};
    if (broughtToday(role) + asked.count > stalls.limit) throw Refusal{{"寄售数量超过上限", "You can't offer that many."}};
    auto left = role.get<Bag>().TakeFree(asked.stack, asked.count);
    broughtToday(role) += asked.count;
    stalls.own.push_back({"S" + std::to_string(++stalls.last), left.ItemID, asked.count, asked.price, RightNow(), false});
    return {stalls.own.back().uuid, serverTime(RightNow()), left.ItemUUID, left.ItemNum, left.ItemLimitNum};
}

TakeBack::Reply takenBack(const TakeBack::Request& asked, Role& role) {
    auto& own = role.get<Stalls>().own;
    auto sale = std::ranges::find(own, asked.sale, &Stalls::Own::uuid);
    if (sale == own.end()) throw Refusal{{"已经卖出去了", "It has been sold"}};
    auto got = role.get<Bag>().Give(sale->item, sale->count);
    auto day = [](auto time) { return std::chrono::floor<std::chrono::days>(time + std::chrono::hours(8)); };
    if (day(sale->since) == day(RightNow())) broughtToday(role) -= sale->count;
    own.erase(sale);
    return {got.ItemUUID, got.ItemID, got.ItemNum, got.ItemLimitNum, u8(broughtToday(role))};
}

RaiseLimit::Reply raised(const RaiseLimit::Request&, Role& role) {
    auto& stalls = role.get<Stalls>();
    if (stalls.limit >= highestLimit) throw Refusal{{"不能再增加了", "It can't be raised further"}};
    Pay(role, Currency::immortalStones, limitCost);
    return {i16(++stalls.limit), Balance(Currency::immortalStones, role)};
}

// They come after two minutes, pay what a thing is worth, and spend so much a day for each of the role's levels.
constexpr auto comes = minutes(2);
constexpr int spendsByLevel = 1'000;

bool visitStall(Role& role, Stalls::Own& sale) {        // true: something has changed
    if (RightNow() < sale.since + comes || RightNow() >= sale.since + saleLasts) return false;
    auto& buyer = buyerOf(sale.item);
    Text thing = items[sale.item].name;
    int worth = int(PriceOf(sale.item, Currency::coins));
    if (sale.price > worth) {
        if (!std::exchange(sale.isJudged, true))
            role.tell<Notice>({Text{"{0}说：{1}太贵了。{2}仙币，我就买。", "{0} says: Your {1} is too dear. For {2} coins I'd take it."}(buyer.name, thing, worth).str()});
        return false;
    }
    int& spent = role.get<Limits>().today("others bought");
    int count = std::min(sale.count, std::max(0, spendsByLevel * role.level - spent) / sale.price);
    if (!count) return false;
    sale.count -= count;
    spent += count * sale.price;
    SendLetter(role, {buyer.name, {"货卖出去了", "Sold"},
        Text{"你的{0}我买了{1}个，{2}仙币给你。", "I bought {1} {0}{s} of yours. Here are {2} coins."}(thing, count, count * sale.price), {}, count * sale.price});
    return true;
}

Routine live() {
    for (;; co_await wait(5))
        for (auto& visit : practice().visits) {
            if (!visit.role || !visit.role->map) continue;
            auto& own = visit.role->get<Stalls>().own;
            for (auto& sale : own) visitStall(*visit.role, sale);
            std::erase_if(own, [](auto& sale) { return !sale.count; });
        }
}
}

void traders(Feature& f) {
    f.practice<MarketRefresh>(refresh);
    f.practice<Listings>(listings);
    f.practice<BuyListing>(bought);
    f.practice<OwnSales>([](auto&, Role& role) { return ownSales(role); });
    f.practice<Consign>(consigned);
    f.practice<TakeBack>(takenBack);
    f.practice<RaiseLimit>(raised);
    f.offer(606, {"逛交易行", "Look round the trading house"}, "JiaoYiHang", 16);
    practice().run(live());
}
