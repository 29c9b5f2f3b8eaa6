#include "common/claims.hpp"

#include "common/reward.hpp"
#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "game/feature.hpp"

namespace {
struct GetRechargeReward {
    static constexpr int id = 1815;
    struct Request { i32 reward; };
    struct Reply {};
};

void pay(const GetRechargeReward::Request& asked, Role& role) {
    auto& claims = practice().claims;
    auto claim = claims.find(asked.reward);
    if (claim == claims.end()) throw Refusal{{"没有这项奖励", "There is no such reward"}};
    claim->second(role);
}
}

Routine ClaimReward(int id, Text success) {
    OneReport all;
    Answer<bool> paid;
    net().ask<GetRechargeReward>({id}, [paid](auto&, const ReplyFrame& frame) {
        if (frame.description.empty()) paid.give(true);
        else Refuse(ParseServerString(frame.description));        // that is a no as well
    });
    co_await paid;
    Report().line(success).tell();
}

void claims(Feature& f) { f.practice<GetRechargeReward>(pay); }
