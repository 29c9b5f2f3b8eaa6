#include "common/gain.hpp"
#include "common/gate.hpp"
#include "data/server_text.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "player.hpp"

// One kind of money for another. Whatever costs something has this form.
namespace {
struct ExchangeOffers {
    static constexpr int id = 1206;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Offer { i32 id, kind, gets, pays; };
    struct Reply { Rows<Offer> offers; };
};
using Offer = ExchangeOffers::Offer;
struct Exchange {
    static constexpr int id = 1207;
    struct Request { i32 offer; static constexpr Keys keys{"ExchangeID"}; };
    struct Reply { i32 coins, stones; };
};

Table<Named> descriptions{"Exchange", {"ID", "ExchangeDec"}};

struct Kind {
    Currency pays, gets;
    Text question;
};
const Kind kinds[] = {
    {Currency::coins, Currency::gold, {"是否确定花费{0}仙币兑换{1}金币", "Exchange {0} Immortal Coins for {1} Gold?"}},
    {Currency::gold, Currency::coins, {"是否确定花费{0}金币兑换{1}仙币", "Exchange {0} Gold for {1} Immortal Coins?"}},
    {Currency::immortalStones, Currency::coins, {"是否确定花费{0}仙石兑换{1}仙币", "Exchange {0} Immortal Stones for {1} Immortal Coins?"}},
};

Text question(const Offer& offer) {
    if (offer.kind < 1 || offer.kind > int(std::size(kinds))) return descriptions[offer.id].name;
    return kinds[offer.kind - 1].question(InShort(offer.pays), InShort(offer.gets));
}

Routine exchange(Offer offer) {
    co_await UseItemPasswordSure(question(offer));
    co_await net().ask<Exchange>({offer.id});
}

class ExchangeLayer : public GameBase {
public:
    explicit ExchangeLayer(ExchangeOffers::Reply reply) : offers(std::move(reply.offers)) {
        elements.List({"兑换", "Exchange"}, [this]() -> auto& { return offers; }, &Offer::id,
                      [](auto& offer) { return descriptions[offer.id].name; }, exchange);
        elements.Plain([] { return Text{"你拥有的仙石{0}", "You have {0} Immortal Stones"}(home<Purse>().Xianshi); });
        elements.Plain([] { return Text{"你拥有的仙币{0}", "You have {0} Immortal Coins"}(home<Purse>().HomeCoin); });
    }

private:
    Rows<Offer> offers;
};

// The practice world's offers, as the table describes them. It sells no gold, which buys nothing there.
const Rows<Offer> offered = {
    {3, 2, 10'000, 10'000}, {4, 2, 100'000, 100'000},
    {5, 3, 10'000, 10},     {6, 3, 100'000, 100},
};

Exchange::Reply exchanged(const Exchange::Request& asked, Role& role) {
    auto offer = std::ranges::find(offered, asked.offer, &Offer::id);
    if (offer == offered.end()) throw Refusal{{"没有这项兑换", "There is no such offer"}};
    auto& [pays, gets, question] = kinds[offer->kind - 1];
    Pay(role, pays, offer->pays);
    Gain(role, gets, offer->gets);
    role.tell<SetResource>({-1, -1, -1, Balance(Currency::gold, role)});
    return {Balance(Currency::coins, role), Balance(Currency::immortalStones, role)};
}
}

void currencyExchange(Feature& f) {
    f.screen<ExchangeLayer, ExchangeOffers>("Exchange");
    f.offer(606, {"兑换货币", "Exchange money"}, "Exchange");
    f.on<Exchange>([](auto& now) {
        home<Purse>().HomeCoin = now.coins;
        home<Purse>().Xianshi = now.stones;
        Msg(Phrase::exchanged);
    });
    f.practice<ExchangeOffers>([](auto&, Role&) { return ExchangeOffers::Reply{offered}; });
    f.practice<Exchange>(exchanged);
}
