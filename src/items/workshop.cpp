// The steps that everybody's gear can take.
#include "items/workshop.hpp"

#include "common/gate.hpp"
#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "data/tables.hpp"
#include "growth/talents.hpp"

namespace {
constexpr int spirit = 10101, givenSpirit = 10100;      // gifts go first
}

const Wording peoplesWords{
    .forged = {"锻造成功，装备{0}{1}级已经升级为{2}{3}级。", "Forged into {2}, level {3}"},
    .refined = {"精炼成功，精炼等级加1，加成效果增加{0}%，{1}当前精炼等级{3}级", "It worked: {1} has refine level {3} now, which adds {0}%"},
};
const Wording animalsWords{
    .forged = {"锻造成功！装备已经升级成{2},装备等级{3}", "Forged into {2}, level {3}"},
    .refined = {"精炼成功!精炼等级加1，加成效果增加{0:F1}%，{1}({2}级)当前精炼等级{3}", "It worked: {1} has refine level {3} now, {0:F1}% more"},
};

// What is heard

Text Summary(const EquipmentInfo& piece) {
    Text words = Text{"{0}，{1}级", "{0}, level {1}"}(piece.kind().name, piece.kind().level);
    return piece.refineLv ? words + Text{"，精炼加{0}，基础属性加{1}%", ", refine {0}, {1}% more"}(piece.refineLv, RefineBonus(piece.refineLv)) : words;
}

Text ValuesOf(const EquipmentInfo& piece) {
    Text all;
    for (int i = 0; i < int(piece.values.size()); ++i) {
        int value = piece.values[i], share = RefineShare(value, piece.refineLv);
        if (value < 1) continue;
        if (!all.empty()) all += Text{"，", ", "};
        all += Text{"{0}{1}加{2}", "{0}{1} +{2}"}(gearValueNames[i], i == MainValue(piece.id) ? Text{"(主)", " (Main)"} : Text(), value);
        if (share) all += Text{"，精炼加{0}", ", refine plus {0}"}(share);
    }
    return piece.talent ? all + Text{"，{0}：{1}", ", {0}: {1}"}(talents[piece.talent].name, talents[piece.talent].about) : all;
}

Text StonesOf(const EquipmentInfo& piece, float worth) {
    Text all;
    for (auto& stone : piece.sengoku) all += (all.empty() ? Text() : Text{"、", ", "}) + StoneWords(stone, worth);
    return all;
}

Text InStock(int item) { return Text{"{0}、{1}", "{0}, {1}"}(items[item].name, home<Bag>().GetBagItemNum(item)); }
Text SpiritsInStock() {
    return home<Bag>().GetBagItemNum(givenSpirit) ? InStock(givenSpirit) + Text{"，", ", "} + InStock(spirit) : InStock(spirit);
}

// Prices

namespace {
Text amount(i64 coins) { return coins > 10'000 ? Text(Text("{0}万")(double(coins) / 1e4).zh, std::to_string(coins)) : Text(std::to_string(coins)); }
}
Text Coins(i64 coins) { return Text{"{0}仙币", "{0} Immortal Coins"}(amount(coins)); }

namespace {
struct Part { int item; i64 count; };
std::vector<Part> parts(const Cost& cost) {             // the things alone
    i64 gifts = cost.item == spirit ? std::min<i64>(cost.count, home<Bag>().GetBagItemNum(givenSpirit)) : 0;
    std::vector<Part> all{{givenSpirit, gifts}, {cost.item, cost.count - gifts}};
    std::erase_if(all, [](auto& part) { return !part.count; });
    return all;
}
Text sum(const Owner& owner, const std::vector<Part>& parts, const Text& coins, auto say) {
    Text things;
    for (auto& part : parts) things += (things.empty() ? Text() : Text{"、", ", "}) + say(part);
    return things.empty() ? coins : owner.price(things, coins);
}
Cost paid(const Owner& owner, const Cost& cost) { return owner.inCoins ? InCoins(cost) : cost; }
}

Text Price(const Owner& owner, Cost cost) {
    cost = paid(owner, cost);
    return sum(owner, parts(cost), Coins(cost.coins), [&](auto& part) { return owner.thing(part.count, items[part.item].name); });
}
Text PriceAndPurse(const Owner& owner, Cost cost) {     // what one has comes in the same order, without the names
    i64 coins = home<Purse>().HomeCoin;
    if (coins > 10'000) coins -= coins % 1000;          // nobody counts the rest
    Text held = sum(owner, parts(paid(owner, cost)), amount(coins), [](auto& part) { return Text{"{0}个", "{0}"}(home<Bag>().GetBagItemNum(part.item)); });
    return Text{"需要{0}，你有{1}", "It takes {0}, you have {1}"}(Price(owner, cost), held);
}
Text Lacking(const Owner& owner, Cost cost) {
    cost = paid(owner, cost);
    Text no = home<Bag>().Lacks(cost.item, cost.count);
    return no.empty() ? TooLittle(Currency::coins, cost.coins) : no;
}

// Forging

Text ForgeQuestion(const Wearer& wearer, const EquipmentInfo& piece) {
    if (Text no = WhyNotForge(piece, wearer.is->level(wearer.who)); !no.empty()) return no;
    return Text{"将{0}锻造到{1}级，{2}，是否确认锻造？", "Forge the {0} to level {1}? {2}"}(
        piece.kind().name, equipKinds[piece.id + 1].level, PriceAndPurse(*wearer.is, ForgeCost(piece)));
}

Routine Forge(Wearer wearer, EquipmentInfo piece) {
    co_await RefuseIf(WhyNotForge(piece, wearer.is->level(wearer.who)));
    co_await RefuseIf(Lacking(*wearer.is, ForgeCost(piece)));
    std::string password = co_await UseItemPasswordSure(ForgeQuestion(wearer, piece));
    int slot = co_await wearer.is->forge({wearer.who, piece.slot(), password});
    auto* now = home<Gear>().FindEquipByType(wearer.who, slot);
    if (!now) co_return;
    auto &before = equipKinds[now->id - 1], &after = now->kind();
    MsgLatest(wearer.is->words.forged(before.name, after.level - 10, after.name, after.level));
    PlayAudio("Sound/Game/duanzao");
}

// Refining

void Refined(EquipmentInfo& piece, int level) {
    piece.refineNum = level == piece.refineLv ? u8(piece.refineNum + 1) : u8(0);
    piece.refineLv = u8(level);
}

namespace {
Text chance(const Owner& owner, const EquipmentInfo& piece) {
    int percent = RefineChance(piece.refineLv), sure = SureAfter(piece.refineLv);
    if (!owner.isSureInTheEnd) return Text{"成功率{0}%", "{0}% chance"}(percent);
    if (piece.refineNum >= sure) return {"这次必定成功", "It is sure to work"};
    return Text{"成功率{0}%，再失败{1}次后必定成功", "{0}% chance, and after {1} more failure{s} it is sure to work"}(percent, sure - piece.refineNum);
}
}

Text RefineQuestion(const Wearer& wearer, const EquipmentInfo& piece) {
    if (Text no = WhyNotRefine(piece); !no.empty()) return no;
    int next = piece.refineLv + 1;
    return Text{"将{0}精炼到{1}级，加成效果增加{2:F1}%，{3}，{4}，是否确认精炼？", "Refine the {0} to {1}, for {2:F1}% more? {3}. {4}"}(
        piece.kind().name, next, 2.5 * next, PriceAndPurse(*wearer.is, RefineCost(piece)), chance(*wearer.is, piece));
}

Routine Refine(Wearer wearer, EquipmentInfo piece) {
    co_await RefuseIf(WhyNotRefine(piece));
    co_await RefuseIf(Lacking(*wearer.is, RefineCost(piece)));
    std::string password = co_await UseItemPasswordSure(RefineQuestion(wearer, piece));
    int slot = co_await wearer.is->refine({wearer.who, piece.slot(), password});
    auto* now = home<Gear>().FindEquipByType(wearer.who, slot);
    if (!now) co_return;
    bool hasFailed = now->refineNum > 0;
    PlayAudio(hasFailed ? "Sound/Game/jinglianshibai" : "Sound/Game/jinglian");
    Text failed = Text{"精炼失败，精炼等级不变，{0}当前精炼等级{1}级", "It didn't work. {0} keeps refine level {1}"};
    auto& is = now->kind();
    MsgLatest(hasFailed ? failed(is.name, now->refineLv) : wearer.is->words.refined(2.5 * now->refineLv, is.name, is.level, now->refineLv));
}

