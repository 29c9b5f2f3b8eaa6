// The screens of the farm: all fields at once, and one of them.
#include "common/gate.hpp"
#include "common/pickers.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "home/farm.hpp"
#include "home/farm_messages.hpp"
#include "home/yard.hpp"
#include "items/bag.hpp"
#include "player.hpp"

#include <algorithm>

namespace {
// Something for the fields, from the storehouse
Answer<HomeBagInfoItem> select(FarmType type) {
    bool isSeed = type == FarmType::seed;
    auto say = [isSeed](const HomeBagInfoItem& stack) {
        auto& item = items[stack.ItemID];
        Text price = isSeed ? Text{"出售单价{0}仙币", "sells for {0} Immortal Coins"}(item.shownPrice) : Text{"不可出售", "not for sale"};
        return Text{"{0}，数量{1}，{2}，{3}，{4}", "{0}, {1} left, {2}, {3}, {4}"}(stack.name(), stack.all(), item.about, price,
            isSeed ? Text{"点击种植", "click to plant"} : Text{"点击施水", "click to water"});
    };
    return Pick({"选择道具", "Choose an Item"}, [type] { return Stored(type, home<Bag>()); }, &HomeBagInfoItem::ItemUUID, say);
}

// All fields

struct Spot { int land; bool isNext; };                 // where a field is, or could be

std::vector<Spot> spots() {
    auto& farm = home<Farm>();
    constexpr int most = 1000;                          // whatever a server says
    int built = int(farm.LandInfoList.size());
    std::vector<Spot> all;
    for (int land = 0; land < std::max(built, std::min(farm.TotalLandNum, most)); ++land) all.push_back({land, land == built});
    return all;
}

Text stateOf(const LandInfoItem& land) {
    static const Text states[] = {{"空闲", "Idle"}, {"成长中", "Growing"}, {"已成熟", "Ripe"}};
    int state = land.Status();
    return state >= 0 && state < int(std::size(states)) ? states[state] : Text();
}

Text say(const Spot& spot) {
    if (auto* land = home<Farm>().FindLandByID(spot.land)) return Text{"田园{0}，{1}", "Field {0}, {1}"}(spot.land + 1, stateOf(*land));
    if (!spot.isNext) return Text{"田园{0}未建设", "Field {0}, not dug yet"}(spot.land + 1);
    return Text{"田园{0}未建设，{1}级可扩建", "Field {0}, can be dug at home level {1}"}(spot.land + 1, home<Farm>().NextNewLandOpenLV);
}

Routine build(int land) {
    auto& farm = home<Farm>();
    if (home().HomeLevel < farm.NextNewLandOpenLV)
        co_await Refuse({"解锁需要的家园等级不足", "Your home's level is too low to unlock it"});
    int price = farm.NextNewLandOpenHomeCoin;
    co_await CreateMakeSure(Text{"解锁需要{0}仙币，是否确定解锁？", "Dig it for {0} Immortal Coins?"}(price));
    if (home<Purse>().HomeCoin < price) co_await Refuse({"仙币不足", "Not enough Immortal Coins"});
    co_await net().ask<OpenNewLand>({land});
}
void press(const Spot& spot) {
    if (home<Farm>().FindLandByID(spot.land)) open("FieldDetail", spot.land);
    else if (spot.isNext) runHere(build(spot.land));
}

Text summary() {
    auto& lands = home<Farm>().LandInfoList;
    auto count = [&](int state) { return std::ranges::count(lands, state, &LandInfoItem::Status); };
    return Text{"田园列表，已建设{0}，空闲{1}，可采摘{2}", "Fields, {0} in all, {1} free, {2} ripe"}(
        lands.size(), count(LandInfoItem::idle), count(LandInfoItem::ripe));
}

Routine plantAll() {
    int choice = co_await CreateMakeSelect({"请选择一键种植的方式", "Choose how to plant all fields"},
        {{{"按上次种子种植", "The same as last time"}}, {{"选择种子种植", "Choose a seed"}}});
    int seed = 0;
    if (choice) seed = (co_await select(FarmType::seed)).ItemID;
    co_await net().ask<AllLandPlant>({seed});
}
Routine feedAll() {
    HomeBagInfoItem potion = co_await select(FarmType::potion);
    co_await net().ask<AllLandFeed>({potion.ItemUUID});
}
Routine weedAll() {
    co_await UseItemPasswordSure({"你确定要铲除所有种植作物吗？", "Clear all fields? What grows there is lost"});
    co_await net().ask<AllLandWeed>();
}

class JiaYuanManagerLayer : public GameBase {
public:
    explicit JiaYuanManagerLayer(const LandList::Reply&) {
        list = &elements.List(summary, spots, &Spot::land, say, press);
        list->control = [] { return Text(); };          // it says how many there are by itself
        elements.Button({"一键种植", "Plant All"}, plantAll);
        elements.Button({"一键祝福", "Bless All"}, [] { net().ask<AllLandWater>({}, [](auto&) {}); });
        elements.Button({"一键采摘", "Pick All"}, [] { net().ask<AllLandPick>({}, [](auto&) {}); });
        elements.Button({"一键施水", "Water All"}, feedAll);
        elements.Button({"一键铲除", "Remove All"}, weedAll);
        elements.Plain([] { return Text{"家园等级{0}", "Home Level {0}"}(home().HomeLevel); });
        elements.Plain([] { return Text{"当前经验{0}升级所需经验{1}", "{0} experience, the next level takes {1}"}(home().HomeExp, home().HomeLevelUpExp); })
            .When([] { return home().HomeLevelUpExp > 0; });           // until it has been told
    }
    void ReturnManagerLayerHandle(int land) { focus.JumpToLayer(*list, land, false); }

private:
    ScreenElement* list;
};

// One field: what can be done there follows from its state, and from whose it is.

struct Deed {
    Text name;
    bool isForGuests, ends;                             // friends may do it as well · the field closes with it
    bool (*isPossible)(int state, bool isMine);
    Routine (*act)(int land);
};

Routine plant(int land) {
    HomeBagInfoItem seed = co_await select(FarmType::seed);
    co_await net().ask<LandPlant>({seed.ItemUUID, land});
}
Routine bless(int land) {
    if (home<Farm>().IsMyField()) co_await net().ask<LandWater>({land});
    else co_await net().ask<LandWaterFriend>({land, i32(home<Farm>().FriendHomeId)});
}
Routine feed(int land) {
    HomeBagInfoItem potion = co_await select(FarmType::potion);
    co_await net().ask<LandFeed>({potion.ItemUUID, land});
}
Routine pick(int land) {
    if (home<Farm>().IsMyField()) co_await net().ask<LandPick>({land});
    else {
        PlayDogAudio();
        co_await net().ask<LandPickFriend>({land, i32(home<Farm>().FriendHomeId)});
    }
}
Routine weed(int land) {
    co_await UseItemPasswordSure({"是否要铲除你的种植？", "Dig it up? It will be lost"});
    co_await net().ask<LandWeed>({land});
}

const Deed deeds[] = {
    {{"种植", "Plant"}, false, false, [](int state, bool isMine) { return !state && isMine; }, plant},
    {{"祝福", "Bless"}, true, false, [](int state, bool) { return state == LandInfoItem::growing; }, bless},
    {{"施水", "Water"}, false, true, [](int state, bool isMine) { return state == LandInfoItem::growing && isMine; }, feed},
    {{"采摘", "Pick"}, true, false, [](int state, bool isMine) { return state == LandInfoItem::ripe || (state && !isMine); }, pick},
    {{"铲除", "Remove"}, false, false, [](int state, bool isMine) { return state && isMine; }, weed},
};

Text about(int number) {
    auto* land = home<Farm>().FindLandByID(number);
    if (!land) return Text{"田园{0}未建设", "Field {0}, not dug yet"}(number + 1);
    Text words = Text{"{0}号田园{1}", "Field {0}, {1}"}(number + 1, stateOf(*land));
    if (land->SeedID) words += Text{"，种植了{0}", ", planted {0}"}(items[land->SeedID].name);
    if (land->Status() == LandInfoItem::growing) words += Text{"，距离成熟还需时间{0}", ", ripe in {0}"}(TimeLeft(land->MatureLeftTime()));
    return words;
}

class FieldDetailLayer : public GameBase {
public:
    explicit FieldDetailLayer(int land) : land(land) {
        elements.Plain([this] { return about(this->land); });
        for (auto& deed : deeds)
            elements.Button(deed.name, [this, &deed] { return once(deed); })
                .When([&deed] { return home<Farm>().IsMyField() || (deed.isForGuests && home<Farm>().IsMyFriendHome()); })
                .Enabled([this, &deed] {
                    auto* now = home<Farm>().FindLandByID(this->land);
                    return now && deed.isPossible(now->Status(), home<Farm>().IsMyField());
                });
        operations[TwoFingersLeft] = operations[TwoFingersLeftII] = [this] { LandHandle(-1); };
        operations[TwoFingersRight] = operations[TwoFingersRightII] = [this] { LandHandle(+1); };
    }

private:
    int land;

    void LandHandle(int by) {                           // to its neighbour in the list below
        auto* all = screens().GetSceneLayerController<JiaYuanManagerLayer>();
        if (!all) return;
        land = std::clamp(land + by, 0, std::max(0, int(home<Farm>().LandInfoList.size()) - 1));
        all->ReturnManagerLayerHandle(land);
        PlayAudio("Sound/System/right_select");
        focus.JumpToLayer(elements, 0);
    }
    Routine once(const Deed& deed) {
        co_await deed.act(land);
        if (deed.ends) leave();
    }
};
}

void farmScreens(Feature& f) {
    f.screen<JiaYuanManagerLayer, LandList>("ManagerKq");
    f.screen<FieldDetailLayer>("FieldDetail");
}
