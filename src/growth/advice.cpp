#include "growth/advice.hpp"

#include "data/tables.hpp"
#include "growth/lessons.hpp"
#include "growth/souls.hpp"
#include "growth/war_spirits.hpp"
#include "player.hpp"

namespace {
const WarSpirit* spiritToWear() {                       // where nobody of its element is
    auto& mine = home<WarSpirits>();
    auto free = std::ranges::find_if(mine.all, [&](auto& spirit) { return !mine.Worn(spirit.type) && mine.CanEquip(spirit); });
    return free == mine.all.end() ? nullptr : &*free;
}
}

// First what costs nothing.
Advice BestAdvice() {
    if (int soul = SoulToWear()) return {Text{"命魂{0}还没有装备，点击前往", "{0} waits to be equipped. Click to go there"}(items[soul].name), "Soul"};
    if (auto* spirit = spiritToWear()) return {Text{"战灵{0}还没有上阵，点击前往", "{0} waits to be equipped. Click to go there"}(spirit->name()), "WarSpiritLayer"};
    if (int count = int(Lessons().size())) return {Text{"提升技能最能变强，现在有{0}项可学，点击前往", "Raising skills helps most, {0} can be raised now. Click to go there"}(count), "Skill"};
    int more = roleGrowth[home().RoleLv].exp - home().CurExp;
    if (more > 0) return {Text{"再升一级最能变强，还需经验{0}", "The next level helps most, it takes {0} more experience"}(more)};
    return {{"眼下没有更多可以提升的", "There is nothing to raise at the moment"}};
}
