// The money tree: it is shaken twice a day, the second time for immortal stones.
#include "common/gain.hpp"
#include "common/gate.hpp"
#include "core/audio.hpp"
#include "core/chance.hpp"
#include "core/conductor.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "guild/clan.hpp"
#include "guild/land.hpp"
#include "player.hpp"
#include "practice/limits.hpp"

namespace {
struct Shakes {
    static constexpr int id = 2970;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { u16 times; i32 coinsForSecond, stonesForSecond; };
};
struct ShakeTree {
    static constexpr int id = 2971;
    struct Request { static constexpr Keys<0> keys{}; };
    struct Reply { i32 coins, immortalStones; };
};
constexpr int secondShake = 10, shakesADay = 2;         // immortal stones

void shakeIt() {
    net().ask<ShakeTree>({}, [book = Booking()](auto& now) {
        PlayAudio("Sound/Game/yaoqianshu");
        Msg(Text{"恭喜你摇到{0}仙币", "You shake down {0} Immortal Coins"}(now.coins), {.isGain = true});
        book(Currency::coins, now.coins);
        book(Currency::immortalStones, -now.immortalStones);
        book(Currency::contribution, 2 * i64(now.immortalStones));
    });
}
Routine shakeAgain(int stones) {
    co_await UseItemPasswordSure(Text{"你确定要花费{0}仙石摇一摇吗?", "Shake the tree for {0} Immortal Stone{s}?"}(stones));
    shakeIt();
}
Routine TalkToTree() {
    auto tree = co_await net().ask<Shakes>();
    std::vector<Response> responses;
    if (tree.times == 0) responses.push_back({{"摇一摇(免费)", "Shake it for free"}, shakeIt});
    if (tree.times == 1) responses.push_back({Text{"摇一摇({0}仙石)", "Shake it for {0} Immortal Stones"}(tree.stonesForSecond), [=] { return shakeAgain(tree.stonesForSecond); }});
    responses.push_back({understood});
    Say(Text{"帮派成员可以在此摇一摇获得一定数量仙币，每天最多可以摇2次，首次免费，第二次需要花费{0}仙石并额外获得20帮贡。今日已摇{1}次。",
            "Shake it twice a day for Immortal Coins: once for free, once for {0} Immortal Stones, which also brings 20 gang contribution. {1} time{s} today."}(tree.stonesForSecond, tree.times),
        std::move(responses));
}

ShakeTree::Reply shake(const ShakeTree::Request&, Role& role) {
    ClanOf(role);
    int& times = role.get<Limits>().today("money tree");
    if (times >= shakesADay) throw Refusal{{"今天树上没有钱了", "No more money grows on it today"}};
    int stones = times ? secondShake : 0, coins = (150 + Any(101)) * role.level;
    Pay(role, Currency::immortalStones, stones);
    ++times;
    Gain(role, Currency::coins, coins);
    if (stones) EarnContribution(role, 2 * stones);
    return {coins, stones};
}
}

void moneyTreeOfTheGang(Feature& f) {
    f.door("GangTalk6", TalkToTree);
    f.practice<Shakes>([](auto&, Role& role) { return Shakes::Reply{u16(role.get<Limits>().today("money tree")), 0, secondShake}; });
    f.practice<ShakeTree>(shake);
}
