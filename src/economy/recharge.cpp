// Buying immortal stones: how many, what they cost, and four ways to pay. Nothing is paid here by itself.
#include "economy/recharge.hpp"

#include "core/chance.hpp"
#include "core/conductor.hpp"
#include "core/digest.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "guild/gang.hpp"
#include "net/json_page.hpp"
#include "player.hpp"
#include "ui/input_sure.hpp"

namespace {
// The page on which an order is paid: in the browser, or the practice world's own.
void openPage(const std::string& path, const std::string& order, const std::string& more = "") {
    std::string address = http().address("web", path + escaped(order) + more);
    address.empty() ? void(open("PracticePayment", order)) : OpenAddress(address);
}
void OnCreateXianStoneOrder(const RechargeOrder::Reply& order) {
    const char* language = Text::english ? "en" : prefs().IsUseTraditional ? "zh-TW" : "zh-CN";
    if (order.mode == RechargeOrder::alipay) openPage("recharge?OutTradeNo=", order.number);
    else if (order.mode == RechargeOrder::paypal) openPage("orders/Recharge/paypal/pay?outTradeNo=", order.number, std::string("&lang=") + language);
    else Msg({"不支持的支付方式", "This way to pay isn't supported"});
}

void OnRechargeOk(const RechargeOk::Reply& now) {
    home<Purse>().Xianshi = now.stones;
    Msg(Text{"充值{0}仙石成功，请在邮件领取仙石", "You bought {0} Immortal Stone{s}, which will come by mail"}(now.bought), {.isGain = true});
}

// The balance that the account has with the makers

struct Paid { std::string error; };                     // said in either case
struct NotPaid { std::string why; };
void from_json(const nlohmann::json& json, Paid& paid) { paid.error = json.value("error", ""); }
void from_json(const nlohmann::json& json, NotPaid& paid) { json.at("Message").get_to(paid.why); }

Routine payByBalance(i64 stones, std::string digest) {
    constexpr int firstOrder = 1'000'000, orders = 8'999'999;
    auto page = co_await http().post("web", balancePage,
        {{"GameId", "3"}, {"ItemId", "36"}, {"InsurePass", digest}, {"UserId", std::to_string(home().UserID)},
            {"SenderOrderId", "dmye" + std::to_string(firstOrder + Any(orders))}, {"Amount", Yuan(stones, 2)}, {"RoleId", std::to_string(home().RoleId)},
            {"ZoneId", std::to_string(home().ZoneId)}, {"ServerId", std::to_string(home().ServerId)}, {"ChannelId", "300"}, {"FactionId", home<OwnGang>().id}},
        {.secret = true});
    if (page) {
        auto paid = fromJson<Paid>(page);
        co_return Msg(page ? Text(paid.error) : page.error);
    }
    page.error = {};
    auto refusal = fromJson<NotPaid>(page);
    Msg(page && !refusal.why.empty() ? Text(refusal.why) : Text{"网络连接失败", "The connection failed"});
}

class RechargeLayer : public GameBase {
public:
    RechargeLayer() {
        for (int stones : {100, 200, 500, 1000})
            elements.Button(Text{"购买{0}仙石", "Buy {0} Immortal Stones"}(stones), [this, stones] {
                number.text = std::to_string(stones);
                focus.JumpToLayer(elements, field);
            });
        elements.Input({"购买仙石数量", "How Many Immortal Stones"}, number);
        elements.Plain([this] { return Text{"需要支付{0}元", "{0} yuan"}(Yuan(count(), 1)); });
        elements.Button({"微信支付", "WeChat Pay"}, [this] { return byApp(count()); });
        elements.Button({"支付宝支付", "Alipay"}, [this] { return order(count()); });
        elements.Button({"PayPal支付", "PayPal"}, [] { net().ask<RechargeOrder>({1, RechargeOrder::paypal}); });
        elements.Button({"平台余额支付", "Platform Balance Pay"}, [this] { return fromBalance(count()); });
        elements.Button({"平台余额支付说明", "About the Platform Balance"}, explain);
        number.ended = [this] { focus.JumpToLayer(elements, field + 1); };
    }

private:
    static constexpr int field = 4;
    Entry number{.limit = 10, .digits = true};

    i32 count() const { return std::max(0, wholeNumber<i32>(number.text).value_or(0)); }
    static Routine reasonable(i32 stones) {
        if (stones < 1) co_await Refuse({"请输入合理的仙石数量", "That isn't an amount of Immortal Stones"});
    }
    static Routine byApp(i32 stones) {
        co_await reasonable(stones);
        Msg({"微信支付需要微信应用，这里不能使用，没有产生订单", "WeChat Pay needs its own app, which can't be used here. Nothing was ordered"});
    }
    static Routine order(i32 stones) {
        co_await reasonable(stones);
        co_await CreateMakeSure(Text{
            "你本次购买的仙石数量为{0}，需要人民币{1}元。由于充值不仅涉及仙石的变化，还影响到了各种充值活动与福利，充值后数据不可逆，所以充值时请认真核对，一旦充值成功将无法退款。",
            "{0} Immortal Stones for {1} yuan. A purchase can't be taken back or refunded, and counts for events and rewards. Is that right?"}(stones, Yuan(stones)));
        net().ask<RechargeOrder>({stones, RechargeOrder::alipay});
    }
    static Routine fromBalance(i32 stones) {
        co_await reasonable(stones);
        Text tip = Text{"购买{0}仙石需要{1}平台余额，请输入银行密码确认充值。（关注微信公众号“driftmoor-service”，通过底部菜单的更多服务-余额充值可充值到账号余额，使用此账号登录平台游戏后可使用平台余额支付充值到游戏角色）",
            "{0} Immortal Stones for {1} of your platform balance. Confirm with your bank password. To top up the balance, open More Services, then Balance Recharge, in the WeChat account driftmoor-service."}(stones, Yuan(stones, 1));
        std::string password = co_await CreateInputSure({tip, {"银行密码", "Bank Password"}, {.limit = 36, .hidden = true}});
        game().routines.start(payByBalance(stones, EncryptData(password)));         // its answer is heard on any screen
    }
    static Routine explain() {
        std::string site = http().address("web", "recharge-balance");
        co_await CreateDialog({Text{
            "关注微信公众号“driftmoor-service”，通过底部菜单的更多服务-余额充值可充值到账号余额，使用此账号登录平台游戏后可使用平台余额支付充值到游戏角色。也可以通过浏览器直接打开充值网页使用支付宝充值到账号余额。{0}",
            "In the WeChat account driftmoor-service, open More Services, then Balance Recharge. The balance pays in all games of this platform where you log in with this account. Alipay tops it up on a web page. {0}"}(site),
            {{{"打开支付宝充值界面", "Open Alipay Recharge Page"}}}});
        site.empty() ? Msg({"练习世界的余额不用充值", "In the practice world the balance needs no topping up"}) : OpenAddress(site);
    }
};
}

std::string Yuan(i64 stones, int decimals) {
    std::string whole = std::to_string(stones / 10), tenth = std::to_string(stones % 10);
    return !decimals && tenth == "0" ? whole : whole + "." + tenth + (decimals == 2 ? "0" : "");
}

void recharge(Feature& f) {
    f.screen<RechargeLayer>("Recharge");
    f.on<RechargeOrder>(OnCreateXianStoneOrder);
    f.on<RechargeOk>(OnRechargeOk);
}
