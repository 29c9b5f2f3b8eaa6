// The steps that everybody's gear can take.
#include "items/workshop.hpp"

#include "common/gate.hpp"
#include "core/audio.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "growth/talents.hpp"

namespace {
constexpr int spirit = 10101, givenSpirit = 10100;      // gifts go first
}

const Wording peoplesWords{
    .forge = {"本次锻造需要消耗{0}，是否确认升级？", "Forge it for {0}?"},
    .forged = {"锻造成功，装备{0}{1}级已经升级为{2}{3}级。", "{0}, level {1}, is {2}, level {3}, now."},
    .refine = {"本次精炼需要消耗{0}，{1}，是否确认精炼？", "Refine it for {0}? {1}"},
    .refined = {"精炼成功，精炼等级加1，加成效果增加{0}%，{1}当前精炼等级{3}级。", "It worked: {1} has refine level {3} now, {0}% more."},
};
const Wording animalsWords{
    .forge = {"本次锻造需要消耗{0}，锻造后装备{1}将变为{2}级，是否确认锻造？", "Forge {1} to level {2} for {0}?"},
    .forged = {"锻造成功！装备已经升级成{2},装备等级{3}", "It is {2} now, level {3}"},
    .refine = {"本次精炼需要消耗{0}，{1}，精炼成功后，加成效果增加{2:F1}%，是否确认精炼？", "Refine it for {0}? {1}, and it would add {2:F1}%"},
    .refined = {"精炼成功!精炼等级加1，加成效果增加{0:F1}%，{1}({2}级)当前精炼等级{3}", "It worked: {1} has refine level {3} now, {0:F1}% more"},
};

// What is heard

Text Summary(const EquipmentInfo& piece) {
    return Text{"{0}{1}级、精炼加{2}，基础属性加百分之{3}", "{0}, level {1}, refine {2}, {3}% more"}(
        piece.kind().name, piece.kind().level, piece.refineLv, RefineBonus(piece.refineLv));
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

Text Coins(i64 coins) {
    Text count = coins > 10'000 ? Text(Text("{0}万")(double(coins) / 1e4).zh, std::to_string(coins)) : Text(std::to_string(coins));
    return Text{"{0}仙币", "{0} Immortal Coins"}(count);
}

Text Price(const Owner& owner, Cost cost) {
    if (owner.inCoins) cost = InCoins(cost);
    i64 gifts = cost.item == spirit ? std::min<i64>(cost.count, home<Bag>().GetBagItemNum(givenSpirit)) : 0;
    Text things;
    for (auto [item, count] : {std::pair(givenSpirit, gifts), std::pair(cost.item, cost.count - gifts)})
        if (count) things += (things.empty() ? Text() : Text{"、", ", "}) + owner.thing(count, items[item].name);
    return things.empty() ? Coins(cost.coins) : owner.price(things, Coins(cost.coins));
}

// Forging

Text ForgeQuestion(const Wearer& wearer, const EquipmentInfo& piece) {
    return wearer.is->words.forge(Price(*wearer.is, ForgeCost(piece)), piece.kind().name, piece.kind().level + 10);
}

Routine Forge(Wearer wearer, EquipmentInfo piece) {
    std::string password = co_await UseItemPasswordSure(ForgeQuestion(wearer, piece));
    int slot = co_await wearer.is->forge({wearer.who, piece.slot(), password});
    auto* now = home<Gear>().FindEquipByType(wearer.who, slot);
    if (!now) co_return;
    auto &before = equipKinds[now->id - 1], &after = now->kind();
    Msg(wearer.is->words.forged(before.name, after.level - 10, after.name, after.level));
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
    if (piece.refineNum >= sure) return {"本次精炼成功率100%", "It is sure to work"};
    return Text{"本次精炼成功率{0}%，已连续精炼失败{1}次，连续精炼失败{2}次后，下次精炼必定成功",
        "{0}% chance. After {2} failure{s} in a row it is sure to work, {1} so far"}(percent, piece.refineNum, sure);
}
}

Text RefineQuestion(const Wearer& wearer, const EquipmentInfo& piece) {
    if (piece.refineLv >= REFINE_LEVEL_MAX)
        return Text{"当前装备精炼等级为{0}级，已经是最高级，无需继续精炼。", "Refine level {0}, which is the highest"}(REFINE_LEVEL_MAX);
    return wearer.is->words.refine(Price(*wearer.is, RefineCost(piece)), chance(*wearer.is, piece), 2.5 * (piece.refineLv + 1));
}

Routine Refine(Wearer wearer, EquipmentInfo piece) {
    if (piece.refineLv >= REFINE_LEVEL_MAX) co_await Refuse({"精炼已满级", "It is refined as far as it can be"});
    std::string password = co_await UseItemPasswordSure(RefineQuestion(wearer, piece));
    int slot = co_await wearer.is->refine({wearer.who, piece.slot(), password});
    auto* now = home<Gear>().FindEquipByType(wearer.who, slot);
    if (!now) co_return;
    bool hasFailed = now->refineNum > 0;
    PlayAudio(hasFailed ? "Sound/Game/jinglianshibai" : "Sound/Game/jinglian");
    Text failed = Text{"精炼失败，精炼等级不变，{0}当前精炼等级{1}级。", "It didn't work. {0} keeps refine level {1}"};
    auto& is = now->kind();
    Msg(hasFailed ? failed(is.name, now->refineLv) : wearer.is->words.refined(2.5 * now->refineLv, is.name, is.level, now->refineLv));
}

