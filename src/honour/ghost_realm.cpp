// The ghost realm as one hears it: its rules, the way in, the titles of explorers, and what creeps and knocks there.
#include "common/ghost_realm.hpp"

#include "common/ambience.hpp"
#include "common/reward.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "honour/explorers.hpp"
#include "player.hpp"
#include "quests/dungeon.hpp"
#include "ui/dialogs.hpp"
#include "world/ghosts.hpp"
#include "world/my_world.hpp"
#include "world/world.hpp"

namespace {
const Text rules[] = {
    {"活动规则：\n1、鬼境每天北京时间13点到13点30分、23点到23点30分开放，50级以上的角色花费一定仙币可以进入，每天只能进入一次。",
        "Introduction to Activity Rules:\n1. The Ghost Realm is opened daily from 13:00 to 13:30 and 23:00 to 23:30 Beijing time. Characters reaching level 50 can spend a certain amount of "
        "immortal coins to enter the Ghost Realm, which can only be entered once a day."},
    {"2、鬼境分为5层，不同等级的角色进入不同的层：一层50到69级，二层70到89级，三层90到109级，四层110到129级，五层130级以上。",
        "2. The Ghost Realm is divided into 5 levels, and characters of different levels will enter different levels. Level 1: 50 to 69 levels, Level 2: 70 to 89 levels, Level 3: 90 to 109 "
        "levels, Level 4: 110 to 129 levels, and Level 5: 130 levels and above."},
    {"3、场景里散布着宝箱和游魂。和宝箱对话就能打开它，获得冒险积分。开了10个以后积分减少，开了20个以后只有少量积分。前10个宝箱有机会开出道具。靠近游魂会进入战斗，打败它获得少量积分。",
        "3. There are treasure chests and ghostly creatures scattered in the scene. Talking to a treasure chest can unlock it, earning adventure points. After opening 10 treasure chests, the "
        "adventure points earned will decrease. After opening 20 treasure chests, only a small amount of adventure points will be earned. Opening the first 10 treasure chests has a chance to "
        "obtain items. Approaching a ghostly creature will initiate a battle. Defeating a ghostly creature can earn a small amount of adventure points."},
    {"4、可以主动挑战其他玩家。胜方获得败方积分的20%，至少100分；平局双方积分不变。每次活动最多从其他玩家那里夺得1500分。",
        "4. Players can also choose to manually initiate challenges with other players. The victorious side will receive 20% of the defeated side's resource points (at least 100 points). In the "
        "event of a draw, neither side's resources will change. Each event allows players to earn up to 1500 points by seizing resources from other players."},
    {"5、战斗结束后，发起挑战的一方90秒内不能再挑战，战败的一方150秒内不会被挑战。",
        "5. After the battle ends, the party who initiated the challenge will enter a 90-second challenge cooldown state, while the defeated party will receive a 150-second protection from "
        "challenges."},
    {"6、中途离开鬼境后不能再次进入。", "6. Once you leave the Ghost Realm midway, you will not be able to re-enter it."},
    {"7、鬼境关闭后不再获得任何奖励。", "7. After the Ghost Realm is closed, no rewards will be obtained."},
    {"8、活动结束后按冒险积分发放奖励：冒险勋章、仙币、总冒险积分、角色经验等。每次活动最多获得100枚冒险勋章。",
        "8. After the event, rewards will be given to each player based on their adventure points: adventure medals, immortal coins, total accumulated adventure points, character experience, "
        "etc. Each event can only earn a maximum of 100 adventure medals."},
    {"9、冒险勋章可以在勋章商店购买物品。", "9. Adventure medals can be used to purchase items in the medal shop."},
    {"10、总冒险积分达到一定数值，可以领取对应的称号。", "10. When the total accumulated adventure points reach a certain threshold, you can claim the corresponding title."},
    {"11、在活动场景里不能传送到其他场景。", "11. In the event scene, you cannot teleport to other scenes."},
};

struct Explorer { int title = 0; };                     // the adventure title held; 0: none
int nextTitle() { return std::max(home<Explorer>().title + 1, firstExplorerTitle); }

i64 fee() { return i64(home().RoleLv) * 1000; }
Routine SignUp() {
    co_await CreateMakeSure(Text{"本次报名需要花费{0}仙币，是否确定报名？", "Registration costs {0} immortal coins. Are you sure you want to sign up?"}(fee()));
    co_await net().ask<SignUpForRealm>();
}

class GhostLayer : public GameBase {
public:
    explicit GhostLayer(const GetExplorer::Reply&) {
        auto& adventure = elements.Plain({"鬼境探险", "Ghost Realm Adventure"});
        adventure.Plain({"进入鬼境", "Enter Ghost Realm"}, [this] { return enter(); });
        for (auto& rule : rules) adventure.Plain(rule);
        adventure.Button({"报名", "Sign Up"}, SignUp).Detail({"鬼境开门时会有人来接你", "You are fetched when it opens"});
        elements.Button({"勋章商店", "Medal Shop"}, [] { open("ShopMedals"); });
        titles(elements.Plain({"领取称号", "Claim Title"}));
    }

private:
    Routine enter() {
        co_await CreateMakeSure(Text{"进入鬼境需要花费{0}仙币，是否确定进入？", "Entering the Ghost Realm costs {0} immortal coins. Are you sure you want to enter?"}(fee()));
        co_await net().ask<EnterRealm>();
        close();
    }
    static void titles(ScreenElement& page) {
        page.Plain(Text{"称号介绍：\n每一个冒险者当冒险积分达到{0}分时，可领取冒险称号，领取称号后，当总冒险积分达到对应分数时，可将称号升级，升级后属性加成更多。",
            "Title Introduction:\nEvery adventurer can claim an adventure title when their adventure score reaches {0}. After claiming, when the total adventure score reaches the "
            "corresponding amount, the title can be upgraded for more attribute bonuses."}(explorerTitles[firstExplorerTitle].points));
        page.Plain([] { return nextTitle() > lastExplorerTitle ? Text{"已领取最高级冒险称号", "Max level adventure title claimed"} : explorerTitles[nextTitle()].about; });
        page.Button([] { return nextTitle() == firstExplorerTitle ? Text{"领取", "Claim"} : Text{"升级", "Upgrade"}; }, []() -> Routine { co_await net().ask<ClaimExplorerTitle>(); });
        page.Plain([] { return Text{"总冒险积分：{0}", "Total Adventure Score: {0}"}(home<Explored>().total); });
        page.Plain([] { return Text{"当前冒险积分：{0}", "Current Adventure Score: {0}"}(home<Explored>().score); });
    }
};

void signedUp(const SignUpForRealm::Reply& now) {
    i64 before = Balance(Currency::coins);
    SetBalance(Currency::coins, now.coins);
    Report().line(Text{"鬼境探险报名成功，花费了{0}仙币", "Registration successful, spent {0} immortal coins"}(std::abs(before - now.coins))).tell();
}

void know(const GetExplorer::Reply& now) {
    SetBalance(Currency::medals, now.medals);
    home<Explored>() = {now.score, now.total};
    home<Explorer>().title = now.title;
}

void claimed(const ClaimExplorerTitle::Reply& now) {
    int title = home<Explorer>().title = i16(now.title);
    Text words = title == firstExplorerTitle ? Text{"领取成功，当前拥有称号<color=yellow>{0}</color>", "Received successfully, currently holding the title <color=yellow>{0}</color>"}
                                             : Text{"升级成功，当前拥有称号<color=yellow>{0}</color>", "Upgraded successfully, currently holding the title <color=yellow>{0}</color>"};
    Msg(words(::titles[title].name));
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
    if (auto* door = screens().find("Ghost")) {
        door->close();                                  // one hears where one arrives
        if (auto* hub = screens().GetSceneLayerController<MyWorldLayer>()) hub->BeginAnew();
    }
    net().ask<GetExplorer>({}, [](auto&) {}, Wait::quiet);
    world().routines.start(knock());
    world().routines.start(Haunt(guarded));
}
}

void ghostRealm(Feature& f) {
    f.screen<GhostLayer, GetExplorer>("Ghost");
    f.atEntry<GetExplorer>();
    f.on<SignUpForRealm>(signedUp);
    f.on<GetExplorer>(know);
    f.on<ClaimExplorerTitle>(claimed);
    for (int map = GhostRealm::first; map <= GhostRealm::last; ++map) f.door("OnMap" + std::to_string(map), [] { arrive(); });
}
