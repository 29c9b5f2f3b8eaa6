// The bag as a screen: what lies in it, what can be done with it, and the role's money.
#include "common/figures.hpp"
#include "common/gain.hpp"
#include "common/gate.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "game/feature.hpp"
#include "items/bag.hpp"
#include "items/use.hpp"
#include "player.hpp"
#include "ui/dialogs.hpp"

namespace {
struct ThrowItem {                                      // sold for spirit stones, or thrown away where it has no price
    static constexpr int id = 1231;
    struct Request { std::string uuid; i32 count; std::string password; };
    struct Reply { std::string uuid; i32 free, limited, stones; };             // what is left of it · all one has now, 0 if that is as before
};

// By the tab that the table of items gives.
const Text tabs[] = {
    {"可使用道具", "Usable Items"},
    {"药食品列表共{0}项", "Food and medicine, {0} item{s}"},
    {"材料列表共{0}项", "Material list, {0} item{s}"},
    {"命魂列表共{0}项", "Soul list, {0} item{s}"},
};

std::vector<BagRow> things(int tab) {
    return home<Bag>().BagItemsByCondition([tab](auto& stack) { return items[stack.ItemID].tab == tab; });
}

Text say(const BagRow& thing) { return Text{"{0},剩余{1}", "{0}, {1} left"}(thing.name(), thing.count()); }

Text about(const BagRow& thing) {
    auto& item = items[thing.ItemID];
    Text all = Text{"【{0}】", "{0}"}(thing.name());
    auto add = [&](const Text& words) { all += Text{",", ", "} + words; };
    add(item.quality ? Text{"高级品质", "High Quality"} : Text{"普通品质", "Normal Quality"});
    if (!item.about.empty()) add(item.about);
    if (item.use == 2) add({"只能在战斗中使用", "only in battles"});
    if (item.level) add(Text{"【使用等级】{0}", "from level {0} on"}(item.level));
    if (item.shownPrice > 0) add(Text{"【售价】{0}", "worth {0}"}(item.shownPrice));
    add(thing.isBound() ? Text{"【交易性质】不可交易", "can't be traded"} : Text{"【交易性质】可以交易", "can be traded"});
    if (item.interval) add(Text{"【使用间隔】{0}分钟", "once in {0} minute{s}"}(item.interval));
    return all;
}

// Selling and throwing away

i64 OnGetThrow(const ThrowItem::Reply& left) {          // gives the spirit stones that it has brought
    home<Bag>().SetBagItemNum({{left.uuid, 0, left.free, left.limited}});
    return left.stones ? left.stones - std::exchange(home<Purse>().Lingshi, left.stones) : 0;
}
Routine give(BagRow thing, int count, Text question) {
    std::string password = co_await UseItemPasswordSure(question);
    i64 got = co_await net().ask<ThrowItem>({thing.ItemUUID, count, password}, OnGetThrow);
    Msg(got ? Text{"出售成功，获得灵石{0}", "Sold for {0} Spirit Stone{s}"}(got) : Text{"丢弃成功", "Thrown away"});
}

Routine sell(BagRow thing) {
    int count = co_await HowManyOf(thing, {"请输入出售数量：", "How many will you sell?"}, {"出售数量", "Selling quantity"}, "1");
    i64 price = i64(items[thing.ItemID].price) * count;
    co_await CreateMakeSure(Text{"出售{0}个{1}物品，预计可获得灵石{2}，是否确定出售？注意：物品一经出售将无法拿回！",
        "Sell {0} {1}{s} for {2} Spirit Stones? A sale is final"}(count, thing.name(), price));
    co_await give(thing, count,
        Text{"出售{0}个{1}，预计可获得{2}灵石，是否确定出售？注意：物品一经出售将无法拿回！",
            "Really sell {0} {1}{s} for {2} Spirit Stones? A sale is final"}(count, thing.name(), price));
}

Routine discard(BagRow thing) {
    int count = thing.count();
    co_await CreateMakeSure(Text{"你确定丢弃【{0}】个【{1}】吗", "Throw away {0} {1}{s}?"}(count, thing.name()));
    co_await give(thing, count, Text{"确定丢弃{0}个{1}吗？", "Really throw away {0} {1}{s}?"}(count, thing.name()));
}

bool isSold(const BagRow& thing) { return items[thing.ItemID].price != 0; }
Text removeName(const BagRow& thing) { return isSold(thing) ? Text{"出售", "Sell"} : Text{"丢弃", "Discard"}; }
Routine remove(BagRow thing) { return isSold(thing) ? sell(thing) : discard(thing); }

// The screen

bool IsXianbiMax(const Purse& purse) { return purse.HomeCoin >= 500'000'000; }
Text limit(const Purse& purse) { return IsXianbiMax(purse) ? Text{"，已达上限", ", no more fit in"} : Text(); }

const Figure<Purse> money[] = {
    {{"仙币{0}{1}", "{0} Immortal Coins{1}"}, {&Purse::HomeCoin, limit}, {"学习技能，强化装备等会消耗仙币", "They pay for skills and equipment"}},
    {{"仙石{0}", "{0} Immortal Stones"}, {&Purse::Xianshi}, {"仙石可通过充值或活动获得，仙石可在商城仙石商店购买游戏道具", "Bought or won at events, they pay for the shop's precious things"}},
    {{"灵石{0}", "{0} Spirit Stones"}, {&Purse::Lingshi}, {"灵石可通过部分活动或系统奖励获得，灵石可在商城灵石商店购买游戏道具", "Won at events, they pay in the Spirit Stone Shop"}},
};

void exchange() {
    if (IsXianbiMax(home<Purse>())) Msg({"携带仙币已达上限，不能兑换", "You can't carry more Immortal Coins"});
    else open("Exchange");
}

class BagLayer : public GameBase {
public:
    BagLayer() {
        finishSound = "Sound/UI/baoguo";
        for (int tab = 0; tab < int(std::size(tabs)); ++tab) {
            auto thing = elements.List(tabs[tab], [tab] { return things(tab); }, &BagRow::key, say);
            thing->Anew();
            thing.Plain(about);
            thing.Button({"使用", "Use"}, UseOne).Enabled(IsUsable);
            thing.Button(SeveralName, UseSeveral).Enabled(AreSeveralUsable);
            thing.Button(removeName, remove);
        }
        AddFigures(elements, money, home<Purse>);
        elements.Button({"兑换仙币", "Get More Immortal Coins"}, exchange)
            .Detail({"可使用仙石兑换仙币", "For Immortal Stones"});
        elements.Button({"充值", "Recharge"}, [] { open("Recharge"); }).Detail({"充值可获得仙石", "Recharge to get more"});
        elements.Button({"乾坤袋", "Universe Bag"}, [] { open("StoreKq"); }).Detail({"存放家园相关道具的袋子", "What belongs to your home"});
    }
};

// What the practice world pays

ThrowItem::Reply thrown(const ThrowItem::Request& asked, Role& role) {
    auto left = role.get<Bag>().Take(asked.uuid, asked.count);
    i64 price = items[left.ItemID].price;
    Gain(role, Currency::spiritStones, price * asked.count);
    return {left.ItemUUID, left.ItemNum, left.ItemLimitNum, price ? Balance(Currency::spiritStones, role) : 0};
}
}

void bag(Feature& f) {
    f.screen<BagLayer>("Bag");
    f.practice<ThrowItem>(thrown);
}
