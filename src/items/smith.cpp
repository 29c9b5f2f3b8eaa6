#include "items/smith.hpp"

#include "core/chance.hpp"
#include "economy/purse.hpp"
#include "practice/practice.hpp"

#include <algorithm>

EquipmentInfo& WornPiece(std::vector<EquipmentInfo>& worn, int slot) {
    auto piece = std::ranges::find(worn, slot, &EquipmentInfo::slot);
    if (piece == worn.end()) throw Refusal{{"这里没有装备", "Nothing is worn there"}};
    return *piece;
}

Smith::Stacks Smith::take(Cost cost) const {
    if (inCoins) cost = InCoins(cost);
    if (Balance(Currency::coins, role) < cost.coins) Pay(role, Currency::coins, cost.coins);           // refused before the things are gone
    Stacks left = cost.count ? role.get<Bag>().Spend(cost.item, i32(cost.count)) : Stacks();
    Pay(role, Currency::coins, cost.coins);
    return left;
}

Smith::Stacks Smith::forge() const {
    auto& next = equipKinds[piece.id + 1];
    if (next.slot != piece.slot()) throw Refusal{{"这件装备已经不能再锻造了", "This piece can't be forged any further"}};
    if (level < next.level) throw Refusal{Text{"{0}需要{1}级才能穿戴", "{0} can only be worn from level {1} on"}(next.name, next.level)};
    auto left = take(ForgeCost(piece));
    piece.id = next.id;
    if (next.slot > 20) piece.values = next.values();   // nobody recasts it
    return left;
}

Smith::Stacks Smith::refine() const {
    if (piece.refineLv >= REFINE_LEVEL_MAX) throw Refusal{{"精炼已满级", "Refine is at max level"}};
    auto left = take(RefineCost(piece));
    bool isSure = piece.slot() < 20 && piece.refineNum >= SureAfter(piece.refineLv);
    if (isSure || Any(100) < RefineChance(piece.refineLv)) ++piece.refineLv, piece.refineNum = 0;
    else ++piece.refineNum;
    return left;
}
