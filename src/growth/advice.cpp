#include "growth/advice.hpp"

#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "growth/lessons.hpp"
#include "growth/meridians.hpp"
#include "growth/souls.hpp"
#include "growth/war_spirits.hpp"
#include "items/gear.hpp"
#include "player.hpp"
#include "ui/screens.hpp"

namespace {
constexpr int spirit = 10101, soul = 10111;

const WarSpirit* spiritToWear() {                       // where nobody of its element is
    auto& mine = home<WarSpirits>();
    auto free = std::ranges::find_if(mine.all, [&](auto& spirit) { return !mine.Worn(spirit.type) && mine.CanEquip(spirit); });
    return free == mine.all.end() ? nullptr : &*free;
}
bool canPay(const Cost& cost) { return home<Bag>().Lacks(cost.item, cost.count).empty() && home<Purse>().HomeCoin >= cost.coins; }
double recastBrings(const EquipmentInfo& piece) {       // on average, as a share of the most that it can have; below 0 it takes away
    double has = 0, usual = 0, most = 0;
    for (int i = 0; i < int(piece.values.size()); ++i)
        if (auto [from, to] = RecastRange(piece.id, i); to) has += double(piece.values[i]) / to, usual += (from + to) / 2.0 / to, ++most;
    return most ? (usual - has) / most : 0;
}
bool canForge(const EquipmentInfo& piece) {              // and recast it then
    Cost forge = ForgeCost(piece), recast = RecastCost({.id = piece.id + 1}, 1);
    return WhyNotForge(piece, home().RoleLv).empty() && canPay({forge.item, forge.count + recast.count, forge.coins + recast.coins});
}
const EquipmentInfo* pieceToRecast() {                  // not before it is forged as far as it goes
    const EquipmentInfo* best = nullptr;
    for (auto& piece : home<Gear>().worn[ownGear])
        if (recastBrings(piece) > (best ? recastBrings(*best) : 0.05) && !canForge(piece) && canPay(RecastCost(piece, 1))) best = &piece;
    return best;
}
const EquipmentInfo* pieceToForge() {                   // one after the other, so that each is soon worth it
    const EquipmentInfo* best = nullptr;
    for (auto& piece : home<Gear>().worn[ownGear])
        if (canForge(piece) && (!best || piece.kind().level > best->kind().level)) best = &piece;
    return best;
}
struct Setting { const EquipmentInfo* piece; int stone; };
Setting stoneToInlay() {
    for (auto& piece : home<Gear>().worn[ownGear])
        for (int stone : piece.kind().stones)
            if (WhyNotInlay(piece, stone).empty() && canPay(InlayCost(piece, stone))) return {&piece, stone};
    return {};
}
double refiningBrings(const EquipmentInfo& piece) {     // of power, for each thing that it takes
    constexpr double power[] = {1, 0.2, 0.2, 2, 2, 2, 2};
    double more = 0;
    for (size_t i = 0; i < piece.values.size(); ++i)
        more += power[i] * (RefineShare(piece.values[i], piece.refineLv + 1) - RefineShare(piece.values[i], piece.refineLv));
    return more / RefineCost(piece).count;
}
const EquipmentInfo* pieceToRefine() {
    const EquipmentInfo* best = nullptr;
    for (auto& piece : home<Gear>().worn[ownGear])
        if (WhyNotRefine(piece).empty() && canPay(RefineCost(piece)) && refiningBrings(piece) > (best ? refiningBrings(*best) : 0)) best = &piece;
    return best;
}
}

int DaysOpen() {
    using std::chrono::days;
    return int(std::chrono::floor<days>(platform().now() - home().ServerOpenDateTime).count()) + 1;
}
int OpenLevel() { return std::min(GetMaxPlayerLv(GetNowLimitDay(DaysOpen())) + 1, GetMaxLv()); }

// First what costs nothing, then what brings most. Forging alone adds nothing: it makes recasting worth it.
Advice BestAdvice() {
    if (int soul = SoulToWear()) return {Text{"命魂{0}还没有装备，点击前往", "{0} waits to be equipped. Click to go there"}(items[soul].name), [soul] { open("Soul", soul); }};
    if (int soul = SoulToMake()) return {Text{"可以合成命魂{0}，点击前往", "{0} can be made. Click to go there"}(items[soul].name), [] { open("SoulSynthesize"); }};
    if (auto* spirit = spiritToWear())
        return {Text{"战灵{0}还没有上阵，点击前往", "{0} waits to be equipped. Click to go there"}(spirit->name()), [uuid = spirit->uuid] { open("WarSpiritLayer", uuid); }};
    if (CanOpenMeridian()) return {{"可以冲击下一处灵脉，点击前往", "The next meridian can be opened. Click to go there"}, [] { open("LingMai"); }};
    auto lessons = Lessons();
    Advice learn{Text{"学习技能最能变强，现在有{0}项可学，点击前往", "Learning helps most, {0} thing{s} can be learned now. Click to go there"}(lessons.size()), [] { open("Skill"); }};
    if (!lessons.empty() && lessons.front().isTalent()) return learn;
    if (auto* piece = pieceToRecast()) return {Text{"重铸{0}最能变强，点击前往", "Recasting the {0} helps most. Click to go there"}(piece->kind().name), [slot = piece->slot()] { open("Equipment", 0, slot); }};
    if (auto* piece = pieceToForge())
        return {Text{"锻造{0}后重铸最能变强，点击前往", "Forging the {0} and then recasting it helps most. Click to go there"}(piece->kind().name), [slot = piece->slot()] { open("Equipment", spirit, slot); }};
    if (auto [piece, stone] = stoneToInlay(); piece)
        return {Text{"给{0}镶嵌{1}最能变强，点击前往", "Inlaying the {0} with the {1} helps most. Click to go there"}(piece->kind().name, items[stone].name),
            [=, slot = piece->slot()] { open("Equipment", stone, slot); }};
    bool isStronger = std::ranges::any_of(lessons, [](auto& lesson) { return !lesson.isCraft(); });
    if (isStronger) return learn;
    if (auto* piece = pieceToRefine())
        return {Text{"精炼{0}最能变强，点击前往", "Refining the {0} helps most. Click to go there"}(piece->kind().name), [slot = piece->slot()] { open("Equipment", soul, slot); }};
    if (!lessons.empty()) return {{"手艺还可以提升，点击前往", "Your crafts can be raised. Click to go there"}, learn.go};
    i64 more = roleGrowth[home().RoleLv].exp - home().CurExp;
    if (more > 0 && home().RoleLv < OpenLevel()) return {Text{"再升一级最能变强，还需经验{0}", "The next level helps most, it takes {0} more experience"}(more)};
    return {{"眼下没有更多可以提升的", "There is nothing to raise at the moment"}};
}
