// The trading house: what other players sell, and what one sells oneself.
#include "economy/trading_house.hpp"

#include "common/gate.hpp"
#include "common/pickers.hpp"
#include "common/purchase.hpp"
#include "core/audio.hpp"
#include "core/date.hpp"
#include "core/speech.hpp"
#include "core/tell.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "ui/dialogs.hpp"

namespace {
using std::chrono::seconds, std::chrono::sys_seconds;
using Listing = Listings::Listing;

struct Sale { std::string uuid; int item, count; i64 price; sys_seconds ends; };
struct Market {                                         // as the player knows it
    std::vector<Listing> listings;
    std::vector<Sale> sales;
    sys_seconds refreshed;
    int limit = 0, today = 0;                           // how many things one may bring a day, and has brought
};
const std::string screenName = "JiaoYiHang";

const Purchase::Wording trading{
    {"购买{1}个{2}共花费{0}，确定购买吗？", "Buy {1} {2}{s} for {0}?"},
    {"从交易行收购{1}个{2}", "Bought {1} {2}{s} at the trading house"},
};

// What the server tells

// A kind's goods are replaced once the new ones are there, so that nobody stands before an empty list.
Answer<bool> list(Listings::Kind kind, Wait wait = Wait::quiet) {
    return net().ask<Listings>({u8(kind)}, [=](auto& told) {
        std::erase_if(home<Market>().listings, [&](auto& known) { return known.kind() == kind && !std::ranges::count(told.listings, known.uuid, &Listing::uuid); });
    }, wait);
}

void OnGetExchangeList(const Listings::Reply& told) {
    auto& known = home<Market>().listings;
    for (auto& listing : told.listings) {
        auto same = std::ranges::find(known, listing.uuid, &Listing::uuid);
        same == known.end() ? known.push_back(listing) : void(*same = listing);
    }
}

void OnRefreshExchange(const MarketRefresh::Reply& told) {
    home<Market>().limit = told.limit;
    home<Market>().refreshed = std::min(sys_seconds(told.since), RightNow());              // nobody waits longer because his clock is slow
    SetBalance(Currency::immortalStones, told.stones);
    if (!screens().find(screenName)) return;
    PlayAudio("Sound/Game/shuaxinwupinchenggong");
    for (auto kind : {Listings::props, Listings::drugs, Listings::foods}) list(kind);
}

void OnGetMySellList(const OwnSales::Reply& told) {
    auto& market = home<Market>();
    market.limit = told.limit;
    market.today = told.today;
    market.sales.clear();
    for (auto& [uuid, item, since, count, price] : told.sales) market.sales.push_back({uuid, item, count, price, serverTime(since).value_or(RightNow()) + saleLasts});
}

void OnGetBuy(const BuyListing::Reply& told) {
    home<Bag>().SetBagItemNum({{told.stack, told.item, told.free, told.limited}});
    SetBalance(Currency::coins, told.coins);
}

// Looking round

Text untilFree() {
    auto left = std::clamp<seconds>(home<Market>().refreshed + refreshRest - RightNow(), seconds(0), refreshRest);
    return Text{"距离下次刷新{0}分钟:刷新交易行", "See other goods, free in {0} minute{s}"}(left / std::chrono::minutes(1));
}

Routine OnRefreshButtonClick() {
    bool isFree = home<Market>().refreshed + refreshRest <= RightNow();
    if (!isFree) co_await UseItemPasswordSure({"刷新会消耗50仙石，确定刷新吗？", "See other goods for 50 Immortal Stones?"});
    co_await net().ask<MarketRefresh>({isFree ? MarketRefresh::free : MarketRefresh::paid});
}

Routine buy(Listing listing) {
    auto priceNow = [uuid = listing.uuid] {
        auto& all = home<Market>().listings;
        auto found = std::ranges::find(all, uuid, &Listing::uuid);
        return found == all.end() ? -1 : found->price;
    };
    Purchase purchase{items[listing.item].name, Currency::coins, listing.price, listing.count, priceNow, trading};
    int count = co_await Quantity(purchase);
    if (count > listing.count) co_await Refuse(Text{"该物品数量只有{0}个，请输入正确的数量", "There are only {0}"}(listing.count));
    co_await Agree(purchase, count, purchase.question(count));
    auto bought = net().ask<BuyListing>({listing.uuid, count});
    list(listing.kind());                               // whatever comes of it: somebody else may have been quicker
    co_await bought;
    Tell("Voice/Wine/goumaichenggong", phrases[trading.done].text);
    purchase.Record(count);
}

// Selling

Text remaining(const Sale& sale) {
    i64 left = (sale.ends - RightNow()).count();
    if (left <= 0) return {"已过期", "Expired"};
    auto [unit, words] = left >= 3600 ? std::pair(3600, Text{"剩余{0}小时", "{0} hour{s} left"})
                       : left >= 60   ? std::pair(60, Text{"剩余{0}分钟", "{0} minute{s} left"})
                                      : std::pair(1, Text{"剩余{0}秒", "{0} second{s} left"});
    return words(left / unit);
}

Routine takeBack(Sale sale) {
    co_await UseItemPasswordSure(Text{"是否确定取回<color=yellow>{0}</color>个<color=yellow>{1}</color>？",
        "Take back <color=yellow>{0}</color> <color=yellow>{1}{s}</color>?"}(sale.count, items[sale.item].name));
    auto taken = net().ask<TakeBack>({sale.uuid});
    net().ask<OwnSales>({}, Wait::quiet);               // it may have been sold
    co_await taken;
    AddSystemChat(Text{"从交易行取回{0}个{1}", "Took back {0} {1}{s}"}(sale.count, items[sale.item].name));
    Msg({"取回成功", "You have it back"});
}

Routine OnExpandButtonClick() {
    if (home<Market>().limit >= highestLimit)
        co_await Refuse({"每日寄售物品数量上限最多只能增加到20", "20 a day is the most"});
    co_await UseItemPasswordSure({"是否花费50仙石使每日寄售物品数量上限+1", "Offer one more a day for 50 Immortal Stones?"});
    auto now = co_await net().ask<RaiseLimit>();
    Msg(Text{"扩展成功，当前每日寄售物品数量上限为{0}", "You can offer {0} a day now"}(now.limit));
}

class HomeExchangeLayer : public GameBase {
public:
    HomeExchangeLayer() {
        finishSound = "Sound/Game/shuaxinwupinchenggong";
        auto& stalls = elements.Plain({"逛摊", "Look through the stalls"}).Detail({"购买各种种类物品，物品是由玩家寄售的", "See what others sell."});
        LookRound(stalls);
        own = &elements.Plain({"摆摊", "Manage your stalls"}).Detail({"你想要寄售的物品寄存在交易行", "What you offer stands here"});
        Sell(own->Button({"我要寄售", "I want to sell"}, {}).Detail({"打开寄售物品面板", "Offer something of your own."}).Before([this] { return OnINeedSellButtonClick(); }));
        own->List({"正在出售物品", "What you offer"}, []() -> auto& { return home<Market>().sales; }, &Sale::uuid,
            [](auto& sale) { return Text{"{0}，单价{1}，数量{2}，{3}", "{2} {0}{s}, {1} each, {3}"}(items[sale.item].name, sale.price, sale.count, remaining(sale)); },
            takeBack).Before(Fetch<OwnSales>);
        own->Button([] {
            return Text{"今日已寄售物品数量{0}，每日可寄售物品数量{1}，点击增加每日可寄售物品数量",
                "{0} of {1} offered today, click for more"}(home<Market>().today, home<Market>().limit);
        }, OnExpandButtonClick);
    }

private:
    ScreenElement *own, *offer = nullptr;               // one's stall, and what one is about to sell there
    std::optional<BagRow> chosen;
    Entry count{.text = "1", .limit = 3, .digits = true}, price{.text = "100", .limit = 9, .digits = true};

    void LookRound(ScreenElement& stalls) {
        auto& kinds = stalls.Plain({"物品类型列表共三项", "Kinds of goods"});
        const std::pair<Listings::Kind, Text> all[] = {{Listings::props, {"物品", "Items"}}, {Listings::drugs, {"药品", "Medicine"}}, {Listings::foods, {"食品", "Food"}}};
        for (auto& [kind, name] : all) {
            auto lying = [kind] {
                auto listings = home<Market>().listings;
                std::erase_if(listings, [kind](auto& listing) { return listing.kind() != kind; });
                return listings;
            };
            kinds.List(name, lying, &Listing::uuid,
                [](auto& listing) { return Text{"{0}，单价{1}，数量{2}", "{0}, {1} each, {2} left"}(items[listing.item].name, listing.price, listing.count); }, buy);
        }
        stalls.Button(untilFree, OnRefreshButtonClick).Detail({"刷新交易行最新玩家寄售的物品", "Other goods of other players."});
        stalls.Button([] { return Text{"当前仙币{0}，如需兑换请上滑", "You have {0} Immortal Coins. Up exchanges more"}(Balance(Currency::coins)); }, [] { open("Exchange"); });
    }

    void Sell(ScreenElement& panel) {
        offer = &panel;
        panel.Button([this] { return OnSale(); }, [this] { return OnINeedPropButtonClick(); }).Detail({"选择你想要寄售的物品", "Choose what you want to sell."});
        panel.Input({"寄售数量", "How Many"}, count);
        panel.Input({"物品单价", "Price of Each"}, price);
        panel.Plain([this] { return Text{"单价上限{0}", "At most {0} each"}(chosen ? HighestPrice(chosen->ItemID) : 0); });
        panel.Plain([] {
            return Text{"今日还可寄售物品数量：{0}", "You can offer {0} more today"}(home<Market>().limit - home<Market>().today);
        });
        panel.Button({"确定寄售", "Offer It"}, [this] { return OnINeedSureButtonClick(); }).Detail({"确定可将物品寄售于交易行", "It stands here until somebody buys it."});
    }

    Text OnSale() const {
        if (!chosen) return {"选择寄售物品", "Choose an Item"};
        return Text{"寄售{0}，有{1}个", "Sell {0}, you have {1}"}(items[chosen->ItemID].name, free());
    }
    int free() const {                                  // copies of the chosen thing that can be sold, now
        auto* stack = home<Bag>().FindItemByUUID(chosen->ItemUUID);
        return stack ? stack->ItemNum : 0;
    }
    Routine OnINeedSellButtonClick() {
        if (home<Market>().today >= home<Market>().limit) co_await Refuse({"今日寄售物品数量已达上限", "You have offered as many as you can today"});
        offer->forget();
        chosen.reset();
        count.text = "1", price.text = "100";
    }
    Routine OnINeedPropButtonClick() {
        auto isFree = [](auto& stack) { return stack.ItemNum > 0; };
        co_await LearnBag();
        if (home<Bag>().BagItemsByCondition(isFree).empty())
            co_await Refuse({"背包中无可寄售物品。注意：只有非绑定状态下的物品才可寄售", "Nothing in your bag can be offered. What is bound can't be sold"});
        chosen = co_await CreateSelectTool(isFree, true);
        price.text = std::to_string(HighestPrice(chosen->ItemID));
        PlayTextSound(OnSale());
    }
    Text refusal(int many, i64 each) const {
        if (many < 1 || many > free())
            return Text{"数量不足，只有{0}个，请输入正确的数量", "You only have {0}"}(free());
        if (home<Market>().today + many > home<Market>().limit) return {"寄售数量超过上限", "That is more than you can offer today"};
        if (each < lowestPrice) return {"价格最小为100，请输入正确的价格", "Ask for 100 at least"};
        if (each > HighestPrice(chosen->ItemID)) return {"寄售单价不能超过单价上限，请输入正确的价格", "That is more than anybody may ask"};
        return {};
    }
    Routine OnINeedSureButtonClick() {
        if (!chosen) co_await Refuse({"请选择物品", "Choose an item"});
        BagRow thing = *chosen;
        int many = wholeNumber(count.text).value_or(0), each = wholeNumber(price.text).value_or(0);
        co_await RefuseIf(refusal(many, each));
        co_await UseItemPasswordSure(Text{"寄售<color=yellow>{0}</color>个<color=yellow>{1}</color>，每个<color=yellow>{2}</color>仙币，确定寄售吗？",
            "Offer <color=yellow>{0}</color> <color=yellow>{1}{s}</color> for <color=yellow>{2}</color> coins each?"}(many, items[thing.ItemID].name, each));
        co_await net().ask<Consign>({i32(home().RoleId), thing.ItemUUID, thing.ItemID, many, each});
        co_await attempt(net().ask<OwnSales>());
        focus.JumpToLayer(*own);
        Msg({"寄售成功", "Offered"});
    }
};

RoutineFor<std::unique_ptr<HomeExchangeLayer>> enter() {
    auto market = net().ask<MarketRefresh>({MarketRefresh::opening});
    auto sales = net().ask<OwnSales>();
    co_await attempt(std::move(market));
    co_await attempt(std::move(sales));
    std::vector<Answer<bool>> lists;
    for (auto kind : {Listings::props, Listings::drugs, Listings::foods}) lists.push_back(list(kind, Wait::shown));
    for (auto& arrived : lists) co_await attempt(std::move(arrived));
    co_return std::make_unique<HomeExchangeLayer>();
}
}

void tradingHouse(Feature& f) {
    f.screen(screenName, enter);
    f.on<MarketRefresh>(OnRefreshExchange);
    f.on<Listings>(OnGetExchangeList);
    f.on<OwnSales>(OnGetMySellList);
    f.on<BuyListing>(OnGetBuy);
    f.on<Consign>([](auto& told) { home<Bag>().SetBagItemNum({{told.stack, 0, told.free, told.limited}}); });
    f.on<TakeBack>([](auto& told) { home<Bag>().SetBagItemNum({{told.stack, told.item, told.free, told.limited}}); });
    f.on<RaiseLimit>([](auto& told) {
        home<Market>().limit = told.limit;
        SetBalance(Currency::immortalStones, told.stones);
    });
}
