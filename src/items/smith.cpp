#include "items/smith.hpp"

#include "core/chance.hpp"
#include "economy/purse.hpp"
#include "growth/talents.hpp"
#include "practice/practice.hpp"

#include <algorithm>

namespace {
void need(const Text& no) {                             // that there is none
    if (!no.empty()) throw Refusal{no};
}
}

EquipmentInfo& WornPiece(std::vector<EquipmentInfo>& worn, int slot) {
    auto piece = std::ranges::find(worn, slot, &EquipmentInfo::slot);
    if (piece == worn.end()) throw Refusal{{"这里没有装备", "Nothing is worn there"}};
    return *piece;
}

Smith::Stacks Smith::take(Cost cost) const {
    if (inCoins) cost = InCoins(cost);
    return Spend(role, cost.coins, {{cost.item, cost.count}});
}

Smith::Stacks Smith::forge() const {
    need(WhyNotForge(piece, level));
    auto left = take(ForgeCost(piece));
    ++piece.id;
    if (!piece.isPeoples()) piece.values = piece.kind().values();       // nobody recasts it
    return left;
}

Smith::Stacks Smith::refine() const {
    need(WhyNotRefine(piece));
    auto left = take(RefineCost(piece));
    bool isSure = piece.isPeoples() && piece.refineNum >= SureAfter(piece.refineLv);
    if (isSure || Any(100) < RefineChance(piece.refineLv)) ++piece.refineLv, piece.refineNum = 0;
    else ++piece.refineNum;
    return left;
}

Smith::Stacks Smith::inlay(int stone) const {
    int most = piece.kind().level / 10;
    if (!std::ranges::count(piece.kind().stones, stone)) throw Refusal{{"这件装备不能镶嵌这种魂石", "This stone doesn't fit into it"}};
    need(WhyNotInlay(piece, stone));
    if (piece.setLevel >= most) throw Refusal{Text{"{0}的镶嵌等级最高{1}级", "{0} can only be inlaid up to level {1}"}(piece.kind().name, most)};
    auto left = take(InlayCost(piece, stone));
    Inlay(piece, stone);
    return left;
}
void Smith::convert(int stone, int into) const {
    bool isThere = std::ranges::count(piece.sengoku, stone, &SengokuInfo::id);
    if (!isThere || stone == into || !std::ranges::count(piece.kind().stones, into)) throw Refusal{{"没有可以转换的魂石", "It has no stone to convert"}};
    Convert(piece, stone, into);
}

Smith::Stacks Smith::recast(int times) const {
    static const std::map<int, int> tries = {{1, 1}, {5, 3}, {10, 5}};         // of each value the best one counts
    auto rolls = tries.find(times);
    if (rolls == tries.end()) throw Refusal{{"没有这样的重铸", "There is no such recasting"}};
    if (piece.undecided) throw Refusal{{"请先决定上一次重铸的结果", "Decide on the last result first"}};
    auto left = take(RecastCost(piece, times));
    auto& [values, talent] = piece.undecided.emplace();
    for (int i = 0; i < int(values.size()); ++i) {
        auto [from, to] = RecastRange(piece.id, i, inCoins ? partnersShare : 1);
        for (int roll = 0; to && roll < rolls->second; ++roll) values[i] = std::max(values[i], i16(from + Any(to - from + 1)));
    }
    auto special = SpecialTalents();
    if (piece.slot() == GearSlot::cloak && !inCoins && Any(10) < rolls->second) talent = special[size_t(Any(int(special.size())))];
    return left;
}
bool Smith::decide(bool isKept) const {
    auto result = std::exchange(piece.undecided, std::nullopt);
    if (!result || !isKept) return false;
    piece.values = result->values, piece.talent = result->talent;
    return true;
}
