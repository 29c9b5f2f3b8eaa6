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

constexpr size_t most = 31;                             // that stand in one place
const Text labels[] = {{"，未达成", ", not reached"}, {"，可领取", ", Claim"}, {"，已领取", ", Claimed"}};
Text say(const Claim& claim) { return claim.words + labels[claim.state]; }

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
        else Msg(ParseServerString(frame.description));         // that is a no as well
    });
    co_await paid;
    Report().line(success).tell();
}

void AddClaims(ScreenElement& to, std::function<std::vector<Claim>()> all, std::function<Routine(int id)> claim) {
    for (size_t i = 0; i < most; ++i) {
        auto now = [=] {
            auto claims = all();
            return i < claims.size() ? std::optional(claims[i]) : std::nullopt;
        };
        auto press = [=] {
            if (auto pressed = now(); pressed && pressed->state == Claim::open) runHere(claim(pressed->id));
            else if (pressed) PlayTextSound(say(*pressed));
        };
        to.Plain([=] { return say(now().value_or(Claim{})); }, press).When([=] { return now().has_value(); });
    }
}

void claims(Feature& f) { f.practice<GetRechargeReward>(pay); }
