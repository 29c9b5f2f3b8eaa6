// The steps that everybody's gear can take.
#include "items/workshop.hpp"

#include "common/gate.hpp"
#include "core/audio.hpp"
#include "core/conductor.hpp"
#include "data/tables.hpp"
#include "growth/talents.hpp"

const Wording peoplesWords{
    .forge = {"是否确定锻造装备{0}？", "Forge the {0}?"},
    .refine = {"是否确定精炼装备{0}？", "Refine the {0}?"},
    .inlay = {"是否确定要镶嵌{0}？", "Inlay the {0}?"},
    .forged = {"锻造成功，装备{0}{1}级已经升级为{2}{3}级。", "Forged into {2}, level {3}"},
    .refined = {"精炼成功，精炼等级加1，加成效果增加{0}%，{1}当前精炼等级{3}级", "It worked: {1} has refine level {3} now, which adds {0}%"},
};

// What is heard

Text Summary(const EquipmentInfo& piece) {
    return Text{"{0}{1}级、精炼加{2}，基础属性加百分之{3}", "{0}, level {1}, refine level {2}, which adds {3}%"}(piece.kind().name, piece.kind().level, piece.refineLv, RefineBonus(piece.refineLv));
}

Text OneValue(const EquipmentInfo& piece, int which, const Text& mark) {
    int value = piece.values[which], share = RefineShare(value, piece.refineLv);
    return Text{"{0}{1}加{2}", "{0}{1} +{2}"}(gearValueNames[which], mark, value) + (share ? Text{"，精炼加{0}", ", refine plus {0}"}(share) : Text());
}
Text CurrentValues(const EquipmentInfo& piece) {
    Text all = Text{"当前属性，", "Now, "} + Summary(piece);
    for (int i : {1, 0, 2, 3, 4, 5, 6})                 // HP first
        if (piece.values[i] > 0) all += Text{"，", ", "} + OneValue(piece, i, i == MainValue(piece.id) ? Text{"(主)", " (Main)"} : Text());
    return piece.talent ? all + Text{"，", ", "} + TalentWords(piece.talent) : all;
}
Text TalentWords(int talent) { return Text{"{0}：{1}", "{0}: {1}"}(talents[talent].name, talents[talent].about); }

Text StoneWords(const SengokuInfo& stone, float worth, const Text& each) {
    return each(stone.level, items[stone.id].name, StoneFigure(stone.id), StoneAmount(stone.id, StoneValue(stone, worth)));
}
Text StonesOf(const EquipmentInfo& piece, float worth, const Text& each) {
    Text all;
    for (auto& stone : piece.sengoku) all += (all.empty() ? Text() : Text{"、", ", "}) + StoneWords(stone, worth, each);
    return all;
}

Text InStock(int item) {
    Text gifts = home<Bag>().GetBagItemNum(GivenFor(item)) ? InStock(GivenFor(item)) + Text{"，", ", "} : Text();
    return gifts + Text{"{0}、{1}", "{0}, {1}"}(items[item].name, home<Bag>().GetBagItemNum(item));
}

Text Amount(i64 coins) { return coins > 10'000 ? Text(Text("{0}万")(double(coins) / 1e4).zh, std::to_string(coins)) : Text(std::to_string(coins)); }
Text Price(const Owner& owner, Cost cost) {
    if (owner.inCoins) return Text{"{0}仙币", "{0} Immortal Coins"}(InCoins(cost).coins);
    i64 gifts = std::min<i64>(cost.count, home<Bag>().GetBagItemNum(GivenFor(cost.item)));
    Text all;
    for (auto [count, item] : {std::pair(gifts, GivenFor(cost.item)), std::pair(cost.count - gifts, cost.item)})
        if (count) all += (all.empty() ? Text() : Text{"、", ", "}) + Text{"{0}{1}", "{0} {1}{s}"}(count, items[item].name);
    return Text{"{0}和{1}仙币", "{0} and {1} Immortal Coins"}(all, Amount(cost.coins));
}

// The steps

namespace {
RoutineFor<EquipmentInfo> asItIsNow(Wearer wearer, EquipmentInfo piece) {        // the next step may cost more than the last one
    co_await wearer.is->catchUp(wearer.who);
    auto* now = home<Gear>().FindEquipByType(wearer.who, piece.slot());
    co_return now ? *now : piece;
}
}

Routine Forge(Wearer wearer, EquipmentInfo piece) {
    piece = co_await asItIsNow(wearer, piece);
    co_await RefuseIf(WhyNotForge(piece));
    Cost cost = ForgeCost(piece);
    std::string password = co_await UseItemPasswordSure(wearer.is->words.forge(piece.kind().name, cost.count, cost.coins, equipKinds[piece.id + 1].level));
    int slot = co_await wearer.is->forge({wearer.who, piece.slot(), password});
    auto* now = home<Gear>().FindEquipByType(wearer.who, slot);
    if (!now) co_return;
    auto &before = equipKinds[now->id - 1], &after = now->kind();
    MsgLatest(wearer.is->words.forged(before.name, after.level - 10, after.name, after.level));
    PlayAudio("Sound/Game/duanzao");
}

void Refined(EquipmentInfo& piece, int level) {
    piece.refineNum = level == piece.refineLv ? u8(piece.refineNum + 1) : u8(0);
    piece.refineLv = u8(level);
}

void Inlaid(EquipmentInfo& piece, int stone, int level) {
    if (piece.setLevel >= level) return;                // what is worn has been told before the answer
    Inlay(piece, stone);
    piece.setLevel = u8(level);
}

Routine Refine(Wearer wearer, EquipmentInfo piece) {
    piece = co_await asItIsNow(wearer, piece);
    co_await RefuseIf(WhyNotRefine(piece));
    Cost cost = RefineCost(piece);
    std::string password = co_await UseItemPasswordSure(
        wearer.is->words.refine(piece.kind().name, cost.count, cost.coins, RefineChance(piece.refineLv), 2.5 * (piece.refineLv + 1)));
    int slot = co_await wearer.is->refine({wearer.who, piece.slot(), password});
    auto* now = home<Gear>().FindEquipByType(wearer.who, slot);
    if (!now) co_return;
    bool hasFailed = now->refineNum > 0 && now->refineLv == piece.refineLv;            // what is worn may have been told before the answer
    PlayAudio(hasFailed ? "Sound/Game/jinglianshibai" : "Sound/Game/jinglian");
    Text failed = Text{"精炼失败，精炼等级不变，{0}当前精炼等级{1}级", "It didn't work. {0} keeps refine level {1}"};
    auto& is = now->kind();
    MsgLatest(hasFailed ? failed(is.name, now->refineLv) : wearer.is->words.refined(2.5 * now->refineLv, is.name, is.level, now->refineLv));
}
