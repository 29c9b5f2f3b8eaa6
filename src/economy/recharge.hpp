#pragma once
#include "net/message.hpp"

// Immortal stones for real money: ten for a yuan. An order is paid on a page outside the game, and the server tells when it was.
struct RechargeOrder {
    static constexpr int id = 1804;
    struct Request { i32 stones; std::string mode; static constexpr Keys keys{"XianStone", "PayMode"}; };
    struct Reply {
        std::string mode, number;                       // of a mode that no page is for, there is no number
        void wire(auto& io) {
            io(mode);
            if (mode == alipay || mode == paypal) io(number);
        }
    };
    static constexpr const char *alipay = "alipay_web", *paypal = "paypal";
};
struct RechargeOk {
    static constexpr int id = 1809;
    struct Reply { i32 bought, stones; };               // stones: that the player has now
};
constexpr const char* balancePage = "orders/Recharge/pay-by-balance";

std::string Yuan(i64 stones, int decimals = 0);         // what they cost, exactly: "10.5", "10.50"; as short as it can be with 0
