// The auction: what is put up, and how one bids for it, by hand or up to a ceiling.
#include "economy/auction.hpp"

#include "common/gate.hpp"
#include "common/unasked.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "social/chat.hpp"

namespace {
using Lot = AuctionLots::Lot;
struct Auction { Run<Lot> lots; };

constexpr int most = 5;                                 // steps at once, by hand

Text stones(i64 many) { return Money(Currency::immortalStones, many); }

Text nameOf(const Lot& lot) {
    Text name = items[lot.item].name;
    return lot.isBidding ? name + Text{",你正在竞拍该商品", ", you are bidding on this item"} : name;
}

Text say(const Lot& lot) {
    auto since = serverTime(lot.since).value_or(RightNow());
    Text words = Text{"{0},当前价格{1},开始拍卖时间:{2}", "{0}, current price {1}, start time: {2}"}(
        nameOf(lot), stones(lot.price(lot.steps)), SaidTime(since));
    if (lot.isBidding && lot.ceiling) words += Text{",您设置的最高自动竞价为{0}", ". Your bid rises by itself, up to {0}"}(lot.ceiling);
    return words;
}

// Only the practice world tells at once who is outbid. The lots do in any case, with the price that holds now.
void OnGetInfo(const AuctionLots::Reply& told) {
    auto before = std::exchange(home<Auction>().lots, told.lots);
    for (auto& lot : told.lots) {
        auto own = std::ranges::find(before, lot.uuid, &Lot::uuid);
        if (own == before.end() || !own->isBidding || lot.isBidding) continue;
        auto isOutbid = [uuid = lot.uuid] {
            auto& lots = home<Auction>().lots;
            auto now = std::ranges::find(lots, uuid, &Lot::uuid);
            return now != lots.end() && !now->isBidding;
        };
        Mention(Text{"有人为{0}出价{1}，比你高", "Somebody bids {1} for the {0}, more than you"}(items[lot.item].name, stones(lot.price(lot.steps))), {}, isOutbid);
    }
}

void OnBid(const BidAnswer& told) {
    for (auto& lot : home<Auction>().lots)
        if (lot.uuid == told.lot) lot.steps = told.steps, lot.isBidding = told.isBidding, lot.ceiling = told.ceiling;
    AddSystemChat(Text{"拍卖成功,扣除{0}", "Your bid stands. You paid {0}"}(stones(Balance(Currency::immortalStones) - told.stones)));
    SetBalance(Currency::immortalStones, told.stones);
    Msg({"出价成功", "Your bid stands"});
}

class AuctionLayer : public GameBase {
public:
    AuctionLayer() {
        elements.entersOnlyList = false;
        auto lot = elements.List({"拍卖", "Auction"}, []() -> auto& { return home<Auction>().lots; }, &Lot::uuid, say);
        lot.Before([this](const Lot& lot) { return begin(lot); });
        typed.ended = [this] { OnAutoMultChange(); };
        lot.Plain([](const Lot& lot) { return Text{"{0}:{1}", "{0}: {1}"}(items[lot.item].name, items[lot.item].about); });
        lot.Toggle({"自动加价", "Raise My Bid Automatically"}, [this] { return isAuto; }, [this](auto&, bool on) { isAuto = on, byHand = 0, typed.text = "0"; });
        lot.Plain([](const Lot& lot) { return Text{"基本加价:{0}", "Smallest raise: {0}"}(stones(lot.step())); });
        auto steps = lot.Plain([this] { return Text{"加价倍数:{0},点击调整", "Times the smallest raise: {0}, click to change"}(chosen()); });
        steps.Input({"修改自动加价倍数", "Raise by how many steps"}, typed).When([this] { return isAuto; });
        steps.Button({"减少加价倍数", "Fewer steps"}, [this] { SetAddMult(-1); }).When([this] { return !isAuto; });
        steps.Button({"增加加价倍数", "More steps"}, [this] { SetAddMult(1); }).When([this] { return !isAuto; });
        lot.Plain([this] { return final(); });
        lot.Plain([] { return Text{"当前仙石:{0}", "You have {0} Immortal Stone{s}"}(Balance(Currency::immortalStones)); });
        lot.Button({"出价", "Bid"}, [this] { return bid(shown); });
        lots = lot.operator->();
        operations[Back] = [this] {                     // to the lots, for which others have bid meanwhile
            if (&focus.Level() == lots->opens) net().ask<AuctionLots>({}, Wait::quiet);
            usual(Back);
        };
    }

private:
    bool isAuto = false;
    int byHand = 0;
    Entry typed{.text = "0", .limit = 5, .digits = true};

    ScreenElement* lots;
    Lot shown = {};                                     // as it was when the player came to it: he bids what he has heard

    Routine begin(Lot lot) {                            // each one anew
        shown = lot;
        byHand = 0, typed.text = "0";
        co_return;
    }
    void OnAutoMultChange() const {
        auto all = steps();
        PlayTextSound(all ? Text{"加价倍数{0},当前出价{1}", "Raised {0} time{s}, you bid {1}"}(chosen(), stones(shown.price(*all))) : final());
    }
    int chosen() const { return isAuto ? std::atoi(typed.text.c_str()) : byHand; }         // steps above the highest bid
    std::optional<i64> steps() const {
        i64 all = shown.steps + chosen();
        return all <= 65535 ? std::optional(all) : std::nullopt;
    }
    Text final() const {
        auto all = steps();
        return all ? Text{"最终出价:{0}", "Your bid: {0}"}(stones(shown.price(*all))) : Text{"加价倍数过大", "That is too many steps"};
    }
    void SetAddMult(int by) {
        if (byHand + by > most) return PlayTextSound({"当前已经是最大加价", "That is the most"});
        if (byHand + by < 0) return PlayTextSound({"当前已经是最小加价", "That is the least"});
        byHand += by;
        Text words = by > 0 ? Text{"加价倍数加一,当前出价{0}", "Raised once more, you bid {0}"}
                            : Text{"加价倍数减一,当前出价{0}", "Raised once less, you bid {0}"};
        PlayTextSound(words(stones(shown.price(shown.steps + byHand))));
    }
    // What is bid is the price spoken last. Whatever comes of it, the player is back at the lots as they are then.
    Routine bid(Lot lot) {
        auto all = steps();
        if (!all) co_await Refuse(final());
        bool goesOn = isAuto;
        co_await UseItemPasswordSure();
        if (goesOn) net().ask<AutoBid>({lot.uuid, u16(*all)}, [](auto&) {});
        else net().ask<Bid>({lot.uuid, u16(*all)}, [](auto&) {});
        co_await attempt(net().ask<AuctionLots>());
        focus.JumpToLayer(*lots);
    }
};
}

void auction(Feature& f) {
    f.on<AuctionLots>(OnGetInfo);
    f.on<Bid>(OnBid);
    f.on<AutoBid>(OnBid);
    f.screen("AuctionLayer", []() -> RoutineFor<std::unique_ptr<AuctionLayer>> {
        co_await net().ask<AuctionLots>();
        co_return std::make_unique<AuctionLayer>();
    });
}
