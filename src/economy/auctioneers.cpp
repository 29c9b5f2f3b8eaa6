// The practice world's auction: what is put up, and who bids against the player. Everybody gives up at some point.
#include "common/gain.hpp"
#include "common/hours.hpp"
#include "common/letters.hpp"
#include "common/messages.hpp"
#include "core/chance.hpp"
#include "core/clock.hpp"
#include "core/date.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "economy/auction.hpp"
#include "game/feature.hpp"

namespace {
using std::chrono::seconds, std::chrono::sys_seconds;
using Currency::immortalStones;
bool isOpen() { return IsOpen(Hours::auction); }

struct AuctionHouse {
    struct Lot {
        std::string uuid;
        int item, base, steps, ceiling;                 // ceiling: how many steps the player's automatic bids may reach
        bool isPlayers;                                 // the highest bid; without one there are no steps either
        int gives;                                      // up to which price somebody else wants it
        sys_seconds since, moved;                       // moved: when somebody has bid last

        AuctionLots::Lot told() const {
            AuctionLots::Lot lot{uuid, 0, u16(item), u32(base), u16(steps), serverTime(since), isPlayers, 0};
            if (ceiling) lot.ceiling = u32(lot.price(ceiling));
            return lot;
        }
        i64 price(int steps) const { return told().price(steps); }
    };
    std::vector<Lot> lots = {};
    int last = 0;
};
using Lot = AuctionHouse::Lot;

constexpr int shown = 6;
constexpr auto thinks = seconds(20), falls = seconds(90);          // until a rival answers, and until the hammer falls
const int precious[] = {12412, 12413, 12420, 12421, 13227, 20100, 13451, 13454, 13460, 12411, 14141, 14143, 14148, 14150, 14153, 14155, 12305};

void putUp(AuctionHouse& house) {
    while (house.lots.size() < shown) {
        int item = precious[Any(int(std::size(precious)))];
        if (std::ranges::count(house.lots, item, &Lot::item)) continue;
        i64 worth = PriceOf(item, immortalStones);
        house.lots.push_back({"A" + std::to_string(++house.last), item, int(std::max<i64>(2, worth * 6 / 10)), Any(2), 0, false, int(worth * (80 + Any(61)) / 100), RightNow(), RightNow()});
    }
}

AuctionLots::Reply lots(const AuctionLots::Request&, Role& role) {
    if (!isOpen()) throw Refusal{Text{"拍卖行{0}开放", "The auction house is open {0}"}(HoursOf(Hours::auction))};
    putUp(role.get<AuctionHouse>());
    AuctionLots::Reply reply;
    for (auto& lot : role.get<AuctionHouse>().lots) reply.lots.push_back(lot.told());
    return reply;
}

// Bids

BidAnswer bid(const std::string& uuid, int steps, bool goesOn, Role& role) {
    auto& all = role.get<AuctionHouse>().lots;
    auto lot = std::ranges::find(all, uuid, &Lot::uuid);
    if (!isOpen() || lot == all.end()) throw Refusal{{"这件拍品已经成交", "This has been sold"}};
    if (lot->isPlayers && (!goesOn || steps < lot->steps)) throw Refusal{{"目前就是你出价最高", "Yours is the highest bid already"}};
    if (!lot->isPlayers) {
        int least = lot->steps ? lot->steps + 1 : 0;
        if (steps < least) throw Refusal{{"出价要高于当前价格", "Bid more than the current price"}};
        int reached = goesOn ? least : steps;
        Pay(role, immortalStones, lot->price(reached));
        lot->steps = reached, lot->isPlayers = true, lot->moved = RightNow();
    }
    lot->ceiling = goesOn ? steps : 0;
    auto told = lot->told();
    return {uuid, told.steps, Balance(immortalStones, role), true, told.ceiling};
}

void raise(Role& role, Lot& lot) {                      // the rival does, and the player's ceiling answers at once
    while (lot.price(lot.steps + 1) <= lot.gives) {
        i64 paid = lot.price(lot.steps);
        bool goesOn = lot.steps + 2 <= lot.ceiling && lot.price(lot.steps + 2) - paid <= Balance(immortalStones, role);
        if (!goesOn) {
            ++lot.steps, lot.ceiling = 0, lot.isPlayers = false, lot.moved = RightNow();
            Gain(role, Currency::immortalStones, paid);
            return role.tell<Notice>({Text{"{0}有人出价更高，你的{1}退回来了。", "Somebody bids more for the {0}: you have your {1} back."}(
                items[lot.item].name, Money(immortalStones, paid)).str()});
        }
        lot.steps += 2;
        Pay(role, immortalStones, lot.price(lot.steps) - paid);
    }
}

void goOn(Role& role, Lot& lot) {
    if (!lot.isPlayers || RightNow() < lot.moved + thinks) return;
    i64 before = Balance(immortalStones, role);
    raise(role, lot);
    if (Balance(immortalStones, role) != before) TellStones(role);
    if (!lot.isPlayers || (isOpen() && RightNow() < lot.moved + falls)) return;
    role.tell<PlaySound>({"Sound/Game/goumaichenggong"});
    role.tell<Notice>({Text{"落槌了，{0}归你，东西在信里。", "The hammer falls: the {0} is yours. It comes by mail."}(items[lot.item].name).str()});
    SendLetter(role, {{"拍卖行", "Auction House"}, {"拍卖成功", "Sold to you"},
        Text{"{0}归你了，成交价{1}。", "The {0} is yours for {1}."}(items[lot.item].name, Money(immortalStones, lot.price(lot.steps))), {{lot.item, 1}}});
    lot.item = 0;
}

Routine live() {
    for (;; co_await wait(5))
        for (auto& visit : practice().visits) {
            if (!visit.role || !visit.role->map) continue;
            auto& all = visit.role->get<AuctionHouse>().lots;
            for (auto& lot : all) goOn(*visit.role, lot);
            std::erase_if(all, [](auto& lot) { return !lot.item || (!isOpen() && !lot.isPlayers); });
        }
}
}

void auctioneers(Feature& f) {
    f.practice<AuctionLots>(lots);
    f.practice<Bid>([](auto& asked, Role& role) { return bid(asked.lot, asked.steps, false, role); });
    f.practice<AutoBid>([](auto& asked, Role& role) { return bid(asked.lot, asked.steps, true, role); });
    practice().run(live());
}
