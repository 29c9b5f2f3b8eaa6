#include "common/gate.hpp"
#include "game/feature.hpp"
#include "player.hpp"
#include "service/setting.hpp"

// Who played on a test server takes what was paid there to a new one. The server offers it while the settings are open.
namespace {
struct RechargeMoney {
    static constexpr int id = 1036;
    struct Reply { double paid, paidInOpenBeta; };
};
struct RechargeTransfer {
    static constexpr int id = 1033;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply {};
};

Text question(const RechargeMoney::Reply& money) {
    double total = money.paid + money.paidInOpenBeta, beta = money.paidInOpenBeta;
    i64 half = i64(total * 0.5), immortalStones = half * 10, spiritStones = i64((total - double(half)) * 750);
    Text parts, together;
    if (beta > 0) {
        parts = Text{"公测充值{0:F2}元，当前角色充值{1:F2}元，", "{0:F2} in the open beta and {1:F2} since, "}(beta, money.paid);
        together = {"公测金额会在第一次转移角色时一起转移，", "What was recharged in the open beta goes along with the first role. "};
    }
    return Text{
        "充值转移是专为内测服角色将充值数据转移到新区的一个功能，转移成功后，老区角色将被删除，并且不可找回，可以使用相同的账号下的角色在新区领取这部分充值数据。\n"
        "你当前的角色{0}累积充值{1:F2}元，{2}转移成功后可在新区领取{3}仙石和{4}灵石，{5}是否确定申请转移？",
        "What was recharged on the beta server can go to the new one, where any role of your account claims it. The role here is deleted for good.\n"
        "{0} has recharged {1:F2} yuan, {2}which is {3} Immortal Stones and {4} Spirit Stones over there. {5}Transfer it?"}(
        home().RoleName, total, parts, immortalStones, spiritStones, together);
}

Routine OnRechargeTransferButton(RechargeMoney::Reply money) {
    co_await UseItemPasswordSure(question(money), true);
    co_await net().ask<RechargeTransfer>();
    OnQuitAction();                                     // the role is gone
}
}

void rechargeTransfer(Feature& f) {
    f.on<RechargeMoney>([](auto& money) {
        if (auto* setting = screens().find("Setting")) setting->run(OnRechargeTransferButton(money));
    });
    f.practice<RechargeTransfer>([](auto&, Role&) {});
}
