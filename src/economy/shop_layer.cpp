// The screen of all shops: their goods, what the player can pay with, and how one buys.
#include "common/hours.hpp"
#include "common/pickers.hpp"
#include "common/untold.hpp"
#include "core/audio.hpp"
#include "core/speech.hpp"
#include "core/tell.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "economy/shops.hpp"
#include "game/feature.hpp"
#include "items/bag.hpp"
#include "player.hpp"
#include "social/chat.hpp"
#include "ui/dialogs.hpp"

#include <set>

namespace {
struct Shelf { int good, sort; };
Table<Shelf> shelves{"ItemShop.bytes"};
const Text sorts[] = {{"限时", "Limited"}, {"角色", "Role"}, {"宠物", "Pet"}, {"装备", "Equipment"}, {"坐骑", "Mount"}, {"家园", "Home"}, {"其他", "Others"}};
constexpr int others = int(std::size(sorts)) - 1;

struct OnSale {                                         // what the player knows to be sold, by shop
    std::map<int, std::vector<Good>> in;
    std::set<int> told;                                 // of which shops the server has told
};
std::vector<Good>& onSale(const Shop& shop) { return home<OnSale>().in[shop.kind]; }
std::vector<Good>& toldAnew(const Shop& shop) {
    home<OnSale>().told.insert(shop.kind);
    onSale(shop).clear();
    return onSale(shop);
}
bool isTold(const Shop& shop) { return home<OnSale>().told.contains(shop.kind); }

Text said(const Shop& shop, const Good& good) {
    Text price = shop.words.isExchange ? Text{"需要{0}", "costs {0}"} : Text{"价格{0}", "Price {0}"};
    Text limit = good.limit == Good::unlimited ? Text() : shop.limit(good.limit);
    Text words = Text{"{0}，{1}{2}，{3}", "{0}, {1}{2}, {3}"}(items[good.item].name, price(Money(good.currency, good.price)), limit, items[good.item].about);
    return shop.kind == medalShop ? words + Text{",点击可进行购买", ", click to buy"} : words;
}

// What is asked, and what has changed by then

template <class M> Answer<bool> arrival(const typename M::Request& request, Wait wait) {
    return net().ask<M>(request, [](auto&) { return true; }, wait);
}
Answer<bool> list(const Shop& shop, Wait wait = Wait::shown) {
    if (shop.kind == gangFood) return arrival<GangFoodList>({}, wait);
    if (shop.kind == gangGoods) return arrival<GangGoodsList>({}, wait);
    return arrival<ShopList>({u8(shop.kind)}, wait);
}
Answer<bool> order(const Shop& shop, const Good& good, int count, u32 toFriend) {
    auto ordered = shop.kind == gangFood    ? arrival<BuyGangFood>({u16(good.id), u8(count)}, Wait::shown)
                   : shop.kind == gangGoods ? arrival<BuyGangGood>({good.id, count}, Wait::shown)
                                            : arrival<BuyGood>({good.id, count, u8(shop.kind), i32(toFriend)}, Wait::shown);
    list(shop, Wait::quiet);                            // whatever comes of it: fewer are left, or they cost something else
    return ordered;
}

void OnReqHomeShopInfoList(const ShopList::Reply& told) {
    auto& shop = FindShop(told.shop);
    auto& goods = toldAnew(shop);
    for (auto& [id, item, limit, currency, price] : told.goods) {
        bool isOffer = shop.kind == immortalStoneShop && (item == renameCard || item == loudspeaker || item == homingCharm);
        int sort = shelves.has(id) ? std::clamp(shelves[id].sort, 0, others) : others;
        bool isUnlimited = limit == 255 && !shop.isForFarms();
        if (!isOffer || HasOwnOffers()) goods.push_back({id, item, isUnlimited ? Good::unlimited : limit, Taken(shop, currency), price, sort});
    }
    if (shop.kind == battleShop) SetBalance(Currency::battleContribution, told.points);
}

void OnGetGoodsList(const GangGoodsList::Reply& told) {
    auto& goods = toldAnew(FindShop(gangGoods));
    for (auto& [item, left, price] : told.goods) goods.push_back({item, item, left, Currency::contribution, price});
}

void OnGetDrugShop(const GangFoodList::Reply& told) {
    auto& goods = toldAnew(FindShop(gangFood));
    for (auto& [food, left] : told.foods)
        if (auto& [id, price, item] = gangFoods[food]; id) goods.push_back({id, item, left, Currency::contribution, price});
}

void tellBought(const Shop& shop, const std::vector<HomeBagInfoItem>& stacks) {
    home<Bag>().SetBagItemNum(stacks);
    Tell("Voice/Wine/goumaichenggong", phrases[shop.words.done].text);
}

void OnBuyHomeShopItem(const BuyGood::Reply& now) {
    auto& shop = FindShop(now.shop);
    SetBalance(Currency::spiritStones, now.spiritStones);
    SetBalance(Currency::immortalStones, now.immortalStones);
    SetBalance(Currency::coins, now.coins);
    SetBalance(ToldLast(shop), now.last);
    std::vector<HomeBagInfoItem> stacks;
    for (auto& stack : now.stacks) stacks.push_back({stack.uuid, stack.item, stack.free, stack.limited});
    tellBought(shop, stacks);
}

void OnGetBuy(const BuyGangGood::Reply& now) {
    SetBalance(Currency::contribution, now.contribution);
    std::vector<HomeBagInfoItem> stacks;
    for (auto& stack : now.stacks) stacks.push_back({stack.uuid, now.item, stack.free, stack.limited});
    tellBought(FindShop(gangGoods), stacks);
}

void OnBuyDrug(const BuyGangFood::Reply& now) {
    SetBalance(Currency::contribution, now.contribution);
    home<Bag>().SetBagItemNum({{now.uuid, now.item, now.free, now.limited}});
    Msg(Phrase::bought);
    PlayAudio("Sound/Game/goumaichenggong");
}

// Buying

int mostOf(const Shop& shop, const Good& good) {
    if (shop.most == Shop::affordable) return int(std::clamp<i64>(good.price > 0 ? Balance(good.currency) / good.price : 999, 1, std::clamp(good.limit, 1, 999)));
    return shop.most == Shop::left && good.limit != Good::unlimited ? good.limit : 0;
}
Purchase purchase(const Shop& shop, const Good& good) {
    auto priceNow = [&shop, id = good.id] {
        auto found = std::ranges::find(onSale(shop), id, &Good::id);
        return found == onSale(shop).end() ? -1 : found->price;
    };
    return {items[good.item].name, good.currency, good.price, mostOf(shop, good), priceNow, shop.words};
}

Routine buy(const Shop& shop, Good good) {
    Purchase wanted = purchase(shop, good);
    int count = co_await HowMany(wanted);
    if (shop.kind == gangFood && count > 255) co_await Refuse({"没有那么多了", "There aren't that many left"});          // more can't be sent
    co_await order(shop, good, count, 0);
    wanted.Record(count);
}

// Immortal stones also buy presents.
Routine buyForSomebody(const Shop& shop, Good good) {
    Purchase wanted = purchase(shop, good);
    int count = co_await Quantity(wanted);
    Text price = Money(good.currency, good.price * count);
    Text question = Text{"购买{0}个{1}需要<color=yellow>{2}</color>，可以选择购买给自己，或赠送好友。",
        "Buy {0} {1}{s} for <color=yellow>{2}</color>? It can also be a present for a friend."}(count, wanted.thing, price);
    std::vector<Option> whom{{{"确定购买", "Buy it"}}, {{"赠送好友", "For a friend"}}, {{"取消", "Cancel"}, true}};
    if (!co_await CreateMakeSelect(question, whom)) {
        co_await Agree(wanted, count, {});
        co_await order(shop, good, count, 0);
        wanted.Record(count);
    } else {
        FriendItem receiver = co_await CreateSelectFriend();
        auto ask = [&](const Text& question) { return question(price, receiver.name, count, wanted.thing); };
        co_await CreateMakeSure(ask({"您确定要花费<color=yellow>{0}</color>为好友<color=yellow>{1}</color>购买{2}个{3}吗？",
            "Buy {2} {3}{s} for your friend <color=yellow>{1}</color>? It costs <color=yellow>{0}</color>"}));
        co_await Agree(wanted, count, ask({"您真的确定要花费<color=yellow>{0}</color>为好友<color=yellow>{1}</color>购买{2}个{3}吗？",
            "Do you really want to spend <color=yellow>{0}</color> on {2} {3}{s} for your friend <color=yellow>{1}</color>?"}));
        co_await order(shop, good, count, receiver.roleId);
        AddSystemChat(Text{"花费了{0}为好友{1}购买{2}个{3}", "Spent {0} to buy {2} {3}{s} for friend {1}"}(price, receiver.name, count, wanted.thing));
    }
}

// The screen

void askIfUntold(ScreenElement& to, const Shop& shop) {
    AddUntold(to, shop.name, [&shop] { return isTold(shop); }, [&shop]() -> Routine { co_await list(shop); });
}

void AddGoods(ScreenElement& to, const Text& name, const Shop& shop, std::optional<int> sort = {}) {
    if (!sort) askIfUntold(to, shop);
    auto lying = [&shop, sort] {
        auto goods = onSale(shop);
        if (sort) std::erase_if(goods, [sort](auto& good) { return good.sort != *sort; });
        return goods;
    };
    auto& goods = to.List(name, lying, &Good::id, [&shop](auto& good) { return said(shop, good); },
                          [&shop](const Good& good) { return shop.kind == immortalStoneShop ? buyForSomebody(shop, good) : buy(shop, good); });
    if (shop.kind == treasures)
        goods.Detail(Text{"珍宝会员专属商店，每日{0}刷新优惠商品，最低享受7折优惠",
            "Treasures, for Treasure members only. Other goods each day at {0}, up to 30% off."}(MidnightThere()));
    if (sort || shop.kind == seasonShop) goods.When([lying] { return !lying().empty(); });
    else goods.When([&shop] { return isTold(shop); });
}

std::vector<const Shop*> onScreen(const std::string& screen) {
    std::vector<const Shop*> all;
    for (auto& shop : shops)
        if (shop.screen == screen) all.push_back(&shop);
    return all;
}

class ShopLayer : public GameBase {
public:
    explicit ShopLayer(const std::string& screen) {
        if (screen != "ShopKq") finishSound = "Sound/UI/Shop";
        auto all = onScreen(screen);
        for (size_t i = 0; i < all.size(); ++i) {
            auto& shop = *all[i];
            if (shop.kind == immortalStoneShop || shop.kind == spiritStoneShop) {
                auto& group = elements.Plain(shop.name);
                askIfUntold(group, shop);
                for (int sort = 0; sort <= others; ++sort) AddGoods(group, sorts[sort], shop, sort);
            } else AddGoods(elements, shop.name, shop);
            bool goesOn = i + 1 < all.size() && all[i + 1]->takes == shop.takes;
            if (!goesOn) AddBalances(shop);
        }
        if (screen == "ShopKq1") AddDoors();
    }

private:
    std::set<Currency> told;

    void AddBalances(const Shop& shop) {
        for (auto currency : shop.takes) {
            if (!told.insert(currency).second) continue;
            auto& balance = elements.Plain([currency] {
                i64 has = Balance(currency);
                return Text{"您当前拥有{0}{1}", "You have {2}"}(NameOf(currency), has, Money(currency, has));
            });
            if (shop.kind == seasonShop) balance.When([&shop] { return !onSale(shop).empty(); });
        }
    }
    void AddDoors() {
        elements.Button({"充值", "Recharge"}, [] { open("Recharge"); });
        elements.Button(Text{"拍卖行，{0}开放", "Auction House, open {0}"}(HoursOf(Hours::auction)), [] { open("AuctionLayer"); });
        elements.Button({"会员", "Membership"}, [] { open("HuiYuanExchange"); });
    }
};

RoutineFor<std::unique_ptr<ShopLayer>> enter(std::string screen) {
    std::vector<Answer<bool>> lists;
    auto all = onScreen(screen);
    std::ranges::sort(all, {}, &Shop::kind);
    for (auto* shop : all) lists.push_back(list(*shop));
    for (auto& arrived : lists) co_await attempt(std::move(arrived));
    co_return std::make_unique<ShopLayer>(screen);
}
}

void AddShop(ScreenElement& to, int kind) {
    auto& shop = FindShop(kind);
    AddGoods(to, shop.name, shop);
}

void shopScreens(Feature& f) {
    std::set<std::string> screens{""};
    for (auto& shop : shops)
        if (screens.insert(shop.screen).second) f.screen(shop.screen, [screen = shop.screen] { return enter(screen); });
    f.on<ShopList>(OnReqHomeShopInfoList);
    f.on<BuyGood>(OnBuyHomeShopItem);
    f.on<GangGoodsList>(OnGetGoodsList);
    f.on<BuyGangGood>(OnGetBuy);
    f.on<GangFoodList>(OnGetDrugShop);
    f.on<BuyGangFood>(OnBuyDrug);
}
