// The practice world's cash desk. It takes no money, and sells so few stones that they keep their worth.
#include "common/letters.hpp"
#include "core/speech.hpp"
#include "economy/presents.hpp"
#include "economy/purse.hpp"
#include "economy/recharge.hpp"
#include "game/feature.hpp"
#include "growth/titles.hpp"
#include "net/json_page.hpp"

namespace {
constexpr int mostAWeek = 100;

struct Orders {                                         // of a role, by number
    int last = 0;
    std::map<std::string, int> open = {};
};

void check(Role& role, i64 stones) {                    // an account has one purse, however many roles
    int left = mostAWeek;
    for (auto& [id, other] : practice().roles)
        if (id == role.id || (role.account && other.account == role.account)) left = std::max(0, left - other.get<Limits>().thisWeek("recharge"));
    if (stones < 1 || stones > left)
        throw Refusal{Text{"练习世界每周最多充值{0}仙石，这周还可以充值{1}", "The practice world sells {0} Immortal Stones a week at most. You can still buy {1}"}(mostAWeek, left)};
}
void pay(Role& role, int stones) {
    check(role, stones);
    constexpr int lamplighter = 211;                    // a title for the first time
    role.get<Limits>().thisWeek("recharge") += stones;
    if (!HasTitle(role, lamplighter)) GiveTitle(role, lamplighter);
    SendLetter(role, {accountant, {"充值", "Recharge"}, {"你的仙石，点过了。", "Your immortal stones, all counted."}, {}, 0, stones});
    role.tell<RechargeOk>({stones, Balance(Currency::immortalStones, role)});
}

RechargeOrder::Reply order(const RechargeOrder::Request& asked, Role& role) {
    check(role, asked.stones);
    auto& [last, open] = role.get<Orders>();
    std::string number = std::to_string(role.id) + "-" + std::to_string(++last);
    open[number] = asked.stones;                        // one of them is paid
    return {asked.mode, number};
}

struct Ordered { Role& role; int stones; };
std::optional<Ordered> find(const std::string& number) {
    for (auto& [id, role] : practice().roles)
        if (auto& open = role.get<Orders>().open; open.contains(number)) return Ordered{role, open[number]};
    return {};
}

// The page that a browser would show
RoutineFor<std::unique_ptr<GameBase>> paymentPage(std::string number) {
    auto found = find(number);
    if (!found) co_await Refuse({"没有这份订单", "There is no such order"});
    Text words = Text{"练习世界的付款页。这里不动用真钱，也不算进充值奖励。{0}，标价{1}元。", "The practice world's payment page. No real money moves here, and it counts for no recharge rewards. {0}, marked {1} yuan."}(Money(Currency::immortalStones, found->stones), Yuan(found->stones));
    auto confirm = [number] {
        screens().Top()->leave();
        auto order = find(number);
        if (!order) return;
        order->role.get<Orders>().open.clear();
        pay(order->role, order->stones);
    };
    co_return std::make_unique<ElementsLayer>([=](auto& elements) {
        elements.Plain(words);
        elements.Button({"确认付款", "Confirm Payment"}, confirm);
        elements.Button({"取消", "Cancel"}, [] { screens().Top()->leave(); });
    });
}

std::string payFromBalance(std::map<std::string, std::string>& fields) {
    auto answer = [](bool isPaid, const Text& words) { return nlohmann::json{{"issucceed", isPaid}, {"error", words.str()}}.dump(); };
    auto role = practice().roles.find(wholeNumber<u32>(fields["RoleId"]).value_or(0));
    if (role == practice().roles.end() || std::to_string(role->second.account) != fields["UserId"]) return answer(false, {"没有这个角色", "There is no such role"});
    u32 account = role->second.account;
    auto& known = (account ? practice().accounts.at(account) : practice().guests).bankPassword.text;
    if (known.empty()) known = fields["InsurePass"];
    if (known != fields["InsurePass"]) return answer(false, {"银行密码错误", "Wrong bank password"});
    std::string amount = fields["Amount"];              // "10.50"
    std::erase(amount, '.');
    try {
        pay(role->second, wholeNumber(amount).value_or(0) / 10);
    } catch (const Refusal& no) {
        return answer(false, no.why);
    }
    return answer(true, {"练习世界的余额支付成功，没有动用真钱", "Paid from the practice world's balance. No real money has moved"});
}
}

void payments(Feature& f) {
    f.screen("PracticePayment", paymentPage);
    f.practice<RechargeOrder>(order);
    f.page(balancePage, payFromBalance);
}
