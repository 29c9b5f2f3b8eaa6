#include "common/purchase.hpp"

#include "common/gate.hpp"
#include "core/speech.hpp"
#include "social/chat.hpp"
#include "ui/input_sure.hpp"

// {0} is what it costs, {1} how many, {2} the thing.
const Purchase::Wording Purchase::buying{
    {"价格{0}", "Price {0}"},
    {"请输入购买数量：", "How many will you buy?"},
    {"购买数量", "How Many"},
    {"购买{1}个{2}需要{0}，确定要购买吗？", "Buy {1} {2}{s} for {0}?"},
    {"花费了{0}，购买{1}个{2}", "You bought {1} {2}{s} for {0}"}, 739,
};
const Purchase::Wording Purchase::exchanging{
    {"需要{0}", "costs {0}"},
    {"请输入兑换数量：", "How many will you get?"},
    {"兑换数量", "How Many"},
    {"兑换{1}个{2}需要{0}，确定要兑换吗？", "Exchange {0} for {1} {2}{s}?"},
    {"花费了{0}，兑换{1}个{2}", "You exchanged {0} for {1} {2}{s}"}, 740,
};

namespace {
Text changed(const Purchase& purchase) {
    bool isAsNamed = !purchase.priceNow || purchase.priceNow() == purchase.price;
    return isAsNamed ? Text() : Text{"价格已变动", "The price has changed"};
}
}

Text Purchase::question(int count) const { return words.question(Money(currency, price * count), count, thing); }

RoutineFor<int> Quantity(Purchase purchase) {
    auto& [thing, currency, price, left, priceNow, words] = purchase;
    int offered = left == Purchase::unlimited ? 0 : left;
    if (currency == Currency::contribution && price > 0) offered = int(std::clamp<i64>(Balance(currency) / price, 1, std::max(1, left)));
    int count = co_await CreateNumberSure(words.howMany, words.field, 0, "1", offered);
    co_await RefuseIf(TooLittle(currency, price * count));
    co_return count;
}

Routine Agree(Purchase purchase, int count, Text question) {
    co_await UseItemPasswordSure(question);
    co_await RefuseIf(changed(purchase));
    co_await RefuseIf(TooLittle(purchase.currency, purchase.price * count));
}

RoutineFor<int> HowMany(Purchase purchase) {
    int count = co_await Quantity(purchase);
    co_await Agree(purchase, count, purchase.question(count));
    co_return count;
}

void Purchase::Record(int count) const { AddSystemChat(words.record(Money(currency, price * count), count, thing)); }
