#include "growth/advice.hpp"

#include "data/tables.hpp"
#include "economy/purse.hpp"
#include "growth/lessons.hpp"
#include "growth/meridians.hpp"
#include "growth/souls.hpp"
#include "growth/war_spirits.hpp"
#include "items/gear.hpp"
#include "player.hpp"

namespace {
constexpr int givenSpirit = 10100;                      // as good as others for forging

const WarSpirit* spiritToWear() {                       // where nobody of its element is
    auto& mine = home<WarSpirits>();
    auto free = std::ranges::find_if(mine.all, [&](auto& spirit) { return !mine.Worn(spirit.type) && mine.CanEquip(spirit); });
    return free == mine.all.end() ? nullptr : &*free;
}
const EquipmentInfo* pieceToForge() {                   // the one that has stayed behind most
    auto& worn = home<Gear>().worn[ownGear];
    auto isPossible = [](const EquipmentInfo& piece) {
        auto& next = equipKinds[piece.id + 1];
        auto cost = ForgeCost(piece);
        i64 things = home<Bag>().GetBagItemNum(cost.item) + home<Bag>().GetBagItemNum(givenSpirit);
        return next.slot == piece.slot() && next.level <= home().RoleLv && things >= cost.count && home<Purse>().HomeCoin >= cost.coins;
    };
    const EquipmentInfo* least = nullptr;
    for (auto& piece : worn)
        if (isPossible(piece) && (!least || piece.kind().level < least->kind().level)) least = &piece;
    return least;
}
}

// First what costs nothing.
Advice BestAdvice() {
    if (int soul = SoulToWear()) return {Text{"命魂{0}还没有装备，点击前往", "{0} waits to be equipped. Click to go there"}(items[soul].name), "Soul"};
    if (auto* spirit = spiritToWear()) return {Text{"战灵{0}还没有上阵，点击前往", "{0} waits to be equipped. Click to go there"}(spirit->name()), "WarSpiritLayer"};
    if (CanOpenMeridian()) return {{"可以冲击下一处灵脉，点击前往", "The next meridian can be opened. Click to go there"}, "LingMai"};
    if (auto* piece = pieceToForge()) return {Text{"锻造{0}最能变强，点击前往", "Forging the {0} helps most. Click to go there"}(piece->kind().name), "Equipment"};
    if (int count = int(Lessons().size())) return {Text{"提升技能最能变强，现在有{0}项可学，点击前往", "Raising skills helps most, {0} can be raised now. Click to go there"}(count), "Skill"};
    int more = roleGrowth[home().RoleLv].exp - home().CurExp;
    if (more > 0) return {Text{"再升一级最能变强，还需经验{0}", "The next level helps most, it takes {0} more experience"}(more)};
    return {{"眼下没有更多可以提升的", "There is nothing to raise at the moment"}};
}
