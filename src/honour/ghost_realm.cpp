// The ghost realm as one hears it: its rules, the way in, the titles of explorers, and what creeps and knocks there.
#include "common/ghost_realm.hpp"

#include "common/ambience.hpp"
#include "common/hours.hpp"
#include "common/reward.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/shops.hpp"
#include "game/feature.hpp"
#include "honour/explorers.hpp"
#include "player.hpp"
#include "quests/dungeon.hpp"
#include "ui/dialogs.hpp"
#include "world/ghosts.hpp"
#include "world/world.hpp"

namespace {
const Text rules[] = {
    {"活动规则：\n1、鬼境{0}开放，50级以上的角色花费一定仙币可以进入，每天只能进入一次。",
        "The rules:\n1. The Ghost Realm is open {0}. From level 50 on you can enter once a day, for some Immortal Coins."},
    {"2、鬼境分为5层，不同等级的角色进入不同的层：一层50到69级，二层70到89级，三层90到109级，四层110到129级，五层130级以上。",
        "2. It has 5 floors, and your level decides which is yours: 50 to 69 the first, 70 to 89 the second, 90 to 109 the third, 110 to 129 the fourth, from 130 on the fifth."},
    {"3、场景里散布着宝箱和游魂。和宝箱对话就能打开它，获得冒险积分。开了10个以后积分减少，开了20个以后只有少量积分。前10个宝箱有机会开出道具。靠近游魂会进入战斗，打败它获得少量积分。",
        "3. Chests stand about, and ghosts roam. Talk to a chest to open it for points: the first 10 bring most, and sometimes an item, after 20 there is hardly anything. A ghost that comes near fights you; beaten, it brings a few points."},
    {"4、可以主动挑战其他玩家。胜方获得败方积分的20%，至少100分；平局双方积分不变。每次活动最多从其他玩家那里夺得1500分。",
        "4. You can challenge other players. The winner takes 20% of the loser's points, 100 at least; a draw changes nothing. Others can bring you 1500 points a visit at most."},
    {"5、战斗结束后，发起挑战的一方90秒内不能再挑战，战败的一方150秒内不会被挑战。",
        "5. After a fight, whoever began it waits 90 seconds before the next; whoever lost is safe for 150."},
    {"6、中途离开鬼境后不能再次进入。", "6. Whoever leaves can't come back that day."},
    {"7、鬼境关闭后不再获得任何奖励。", "7. Once the realm is shut, nothing more can be won."},
    {"8、活动结束后按冒险积分发放奖励：冒险勋章、仙币、总冒险积分、角色经验等。每次活动最多获得100枚冒险勋章。",
        "8. In the end your points become adventure medals, 100 at most, Immortal Coins and experience, and add to your total."},
    {"9、冒险勋章可以在勋章商店购买物品。", "9. The medal shop takes adventure medals."},
    {"10、总冒险积分达到一定数值，可以领取对应的称号。", "10. Your total of points earns titles."},
    {"11、在活动场景里不能传送到其他场景。", "11. You can't teleport out of the realm."},
};

struct Explorer { int title = 0; };                     // the adventure title held; 0: none
int nextTitle() { return std::max(home<Explorer>().title + 1, firstExplorerTitle); }

i64 fee() { return i64(home().RoleLv) * 1000; }
Routine SignUp() {
    co_await CreateMakeSure(Text{"本次报名需要花费{0}仙币，是否确定报名？", "Sign up for {0} Immortal Coins?"}(fee()));
    co_await net().ask<SignUpForRealm>();
}

class GhostLayer : public GameBase {
public:
    GhostLayer() {
        auto& adventure = elements.Button({"鬼境探险", "Ghost Realm Adventure"}, {}).Anew();
        adventure.Button({"进入鬼境", "Enter Ghost Realm"}, [this] { return enter(); });
        for (auto& rule : rules) adventure.Plain(rule(HoursOf(Hours::ghostRealm)));
        adventure.Button({"报名", "Sign Up"}, SignUp);
        auto& shop = elements.Button({"勋章商店", "Medal Shop"}, {}).Anew();
        AddShop(shop, medalShop);
        shop.Plain([] { return Text{"冒险勋章：{0}", "{0} adventure medal{s}"}(Balance(Currency::medals)); });
        titles(elements.Button({"领取称号", "Claim Title"}, {}).Anew());
    }

private:
    Routine enter() {
        co_await CreateMakeSure(Text{"进入鬼境需要花费{0}仙币，是否确定进入？", "Enter for {0} Immortal Coins?"}(fee()));
        net().ask<EnterRealm>({}, [](auto&) {});
        close();
    }
    static void titles(ScreenElement& page) {
        page.Plain(Text{"称号介绍：\n每一个冒险者当冒险积分达到{0}分时，可领取冒险称号，领取称号后，当总冒险积分达到对应分数时，可将称号升级，升级后属性加成更多。",
            "Titles:\nWith {0} adventure points in all you win your first one. More points raise it, and what it adds to your figures."}(explorerTitles[firstExplorerTitle].points));
        page.Plain([] { return nextTitle() > lastExplorerTitle ? Text{"已领取最高级冒险称号", "You have the highest adventure title"} : explorerTitles[nextTitle()].about; });
        page.Button([] { return nextTitle() == firstExplorerTitle ? Text{"领取", "Claim"} : Text{"升级", "Upgrade"}; }, []() -> Routine { co_await net().ask<ClaimExplorerTitle>(); });
        page.Plain([] { return Text{"总冒险积分：{0}", "{0} adventure point{s} in all"}(home<Explored>().total); });
        page.Plain([] { return Text{"当前冒险积分：{0}", "{0} adventure point{s} today"}(home<Explored>().score); });
    }
};

RoutineFor<std::unique_ptr<GhostLayer>> enter() {
    auto goods = net().ask<ShopList>({medalShop});
    co_await net().ask<GetExplorer>();
    co_await attempt(std::move(goods));
    co_return std::make_unique<GhostLayer>();
}

void signedUp(const SignUpForRealm::Reply& now) {
    i64 before = Balance(Currency::coins);
    SetBalance(Currency::coins, now.coins);
    Report().line(Text{"鬼境探险报名成功，花费了{0}仙币", "You are in, for {0} Immortal Coins"}(std::abs(before - now.coins))).tell();
}

void know(const GetExplorer::Reply& now) {
    SetBalance(Currency::medals, now.medals);
    home<Explored>() = {now.score, now.total};
    home<Explorer>().title = now.title;
}

void claimed(const ClaimExplorerTitle::Reply& now) {
    int title = home<Explorer>().title = i16(now.title);
    Text words = title == firstExplorerTitle ? Text{"领取成功，当前拥有称号<color=yellow>{0}</color>", "You bear the title <color=yellow>{0}</color> now"}
                                             : Text{"升级成功，当前拥有称号<color=yellow>{0}</color>", "You bear the title <color=yellow>{0}</color> now"};
    Msg(words(TitleName(title)));
}

// What one hears there

Routine knock() {                                       // the chests, so that they can be found by ear
    for (std::map<int, Ambient> chests;; co_await nextTick()) {
        std::erase_if(chests, [](auto& chest) { return !world().map.find(chest.first); });
        for (auto& npc : world().map.people)
            if (npc.kind == chestKind) chests.try_emplace(npc.id, "Sound/Surround/chest", Sound{.at = npc.area.at}, 4, 8);
        for (auto& [id, chest] : chests) chest.tick();
    }
}

std::optional<Area> guarded(const Npc& npc) {           // a ghost stays in its yard
    auto* yard = npc.kind == ghostKind ? world().map.region(npc.area.at) : nullptr;
    return yard ? std::optional(yard->area) : std::nullopt;
}

void arrive() {
    if (auto* door = screens().find("Ghost")) door->close();            // one hears where one arrives
    world().routines.start(knock());
    world().routines.start(Haunt(guarded));
}
}

void ghostRealm(Feature& f) {
    f.screen("Ghost", enter);
    f.atEntry<GetExplorer>();
    f.on<SignUpForRealm>(signedUp);
    f.on<GetExplorer>(know);
    f.on<ClaimExplorerTitle>(claimed);
    for (int map = GhostRealm::first; map <= GhostRealm::last; ++map) f.door("OnMap" + std::to_string(map), [] { arrive(); });
}
