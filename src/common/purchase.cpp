#include "common/purchase.hpp"

#include "common/gate.hpp"
#include "core/speech.hpp"
#include "social/chat.hpp"
#include "ui/input_sure.hpp"

const Purchase::Wording Purchase::buying{
    {"购买{1}个{2}需要{0}，确定要购买吗？", "Buy {1} {2}{s} for {0}?"},
    {"花费了{0}，购买{1}个{2}", "You bought {1} {2}{s} for {0}"},
};
const Purchase::Wording Purchase::exchanging{
    {"兑换{1}个{2}需要{0}，确定要兑换吗？", "Exchange {0} for {1} {2}{s}?"},
    {"花费了{0}，兑换{1}个{2}", "You exchanged {0} for {1} {2}{s}"}, true, 740,
};

namespace {
Text changed(const Purchase& purchase) {
    bool isAsNamed = !purchase.priceNow || purchase.priceNow() == purchase.price;
    return isAsNamed ? Text() : Text{"价格已变动", "The price has changed"};
}
}

Text Purchase::question(int count) const { return words.question(Money(currency, price * count), count, thing); }

RoutineFor<int> Quantity(Purchase purchase) {
    bool isExchange = purchase.words.isExchange;
    Text howMany = isExchange ? Text{"请输入兑换数量：", "How many will you get?"} : Text{"请输入购买数量：", "How many will you buy?"};
    Text name = isExchange ? Text{"兑换数量", "How Many"} : Text{"购买数量", "How Many"};
    int count = co_await CreateNumberSure(howMany, name, 0, "1", purchase.most, purchase.words.none);
    co_await RefuseIf(TooLittle(purchase.currency, purchase.price * count));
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
