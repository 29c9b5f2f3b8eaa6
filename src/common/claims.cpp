#include "common/claims.hpp"

#include "core/speech.hpp"
#include "data/server_text.hpp"
#include "game/feature.hpp"

namespace {
struct GetRechargeReward {
    static constexpr int id = 1815;
    struct Request { i32 reward; };
    struct Reply {};
};

const Text labels[] = {{"，未达成", ", Not Reached"}, {"，可领取", ", Claim"}, {"，已领取", ", Claimed"}};
Text say(const Claim& claim) { return claim.words + labels[claim.state]; }

void pay(const GetRechargeReward::Request& asked, Role& role) {
    auto& claims = practice().claims;
    auto claim = claims.find(asked.reward);
    if (claim == claims.end()) throw Refusal{{"没有这项奖励", "There is no such reward"}};
    claim->second(role);
}
}

Routine ClaimReward(int id, Text success) {
    Answer<bool> paid;
    net().ask<GetRechargeReward>({id}, [paid](auto&, const ReplyFrame& frame) {
        if (frame.description.empty()) paid.give(true);
        else Msg(ParseServerString(frame.description));         // that is a no as well
    });
    co_await paid;
    Msg(success);
}

ScreenElement& ClaimList(ScreenElement& to, Words words, std::function<std::vector<Claim>()> rows, std::function<void(int id)> claimed) {
    auto claim = [](Claim claim, std::function<void(int id)> claimed) -> Routine {
        if (claim.state != Claim::open) co_return PlayTextSound(say(claim));
        co_await ClaimReward(claim.id);
        claimed(claim.id);
    };
    return to.List(std::move(words), std::move(rows), &Claim::id, say, [=](auto& pressed) { return claim(pressed, claimed); });
}

void claims(Feature& f) { f.practice<GetRechargeReward>(pay); }
