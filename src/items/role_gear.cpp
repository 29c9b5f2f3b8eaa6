// What the role wears, as the server tells it, and what is asked of the smith for it.
#include "common/role_level.hpp"
#include "common/strength.hpp"
#include "game/feature.hpp"
#include "items/gear_messages.hpp"
#include "items/smith.hpp"
#include "items/workshop.hpp"

namespace {
struct OwnGear {
    static constexpr int id = 2300;
    struct Request {};
    using Reply = WornRows;
};
struct ForgeOwn {
    static constexpr int id = 2301;
    struct Request { u8 slot; std::string password; static constexpr Keys keys{"EquipType", "Password"}; };
    struct Reply { i32 equip, coins; Rows<StackLeft> left; u8 inlay; std::string stone; u8 stoneLevel; };     // of a stone that has become less
};
struct RefineOwn {
    static constexpr int id = 2302;
    struct Request { i32 slot; std::string password; static constexpr Keys keys{"EquipType", "Password"}; };
    struct Reply { i32 coins; u8 level; Rows<StackLeft> left; i32 equip; };
};

void forged(EquipmentInfo& piece, const ForgeOwn::Reply& now) {
    piece.id = now.equip;
    piece.setLevel = now.inlay;
    auto stone = std::ranges::find(piece.sengoku, wholeNumber(now.stone).value_or(0), &SengokuInfo::id);
    if (stone == piece.sengoku.end()) return;
    stone->level = now.stoneLevel;
    if (!stone->level) piece.sengoku.erase(stone);
}
}

const Owner rolesGear{
    .words = peoplesWords,
    .thing = {"{0}{1}", "{0} {1}"},
    .price = {"{0}和{1}", "{0} and {1}"},
    .forge = [](const Work& work) { return AskSmith<ForgeOwn>(work, {u8(work.slot), work.password}, forged); },
    .refine = [](const Work& work) {
        return AskSmith<RefineOwn>(work, {work.slot, work.password}, [](auto& piece, auto& now) { Refined(piece, now.level), piece.id = now.equip; });
    },
    .isSureInTheEnd = true,
};

// The practice world's half

namespace {
const Share<Role> gear{[](const Role& role, Strength& sum) { AddGear(const_cast<Role&>(role).get<Gear>().worn[""], sum); }};

Smith smithFor(Role& role, int slot) { return {role, WornPiece(role.get<Gear>().worn[ownGear], slot), role.level}; }
Rows<StackLeft> told(const std::vector<HomeBagInfoItem>& stacks) {
    Rows<StackLeft> left;
    for (auto& stack : stacks) left.push_back({stack.ItemUUID, stack.ItemNum, stack.ItemLimitNum});
    return left;
}
i32 coinsOf(const Role& role) { return i32(role.get<Purse>().HomeCoin); }
}

Gear Gear::first(const Role& role) { return {{{ownGear, FirstGear(1, 9, role.level)}}}; }

void roleGear(Feature& f) {
    f.atEntry<OwnGear>();
    f.on<OwnGear>([](auto& now) { home<Gear>().worn[ownGear] = Worn(now); });
    f.practice<OwnGear>([](auto&, Role& role) { return Told(role.get<Gear>().worn[ownGear]); });
    f.practice<ForgeOwn>([](auto& asked, Role& role) {
        auto smith = smithFor(role, asked.slot);
        auto left = smith.forge();
        TellRoleInfo(role);
        return ForgeOwn::Reply{smith.piece.id, coinsOf(role), told(left), smith.piece.setLevel, "", 0};
    });
    f.practice<RefineOwn>([](auto& asked, Role& role) {
        auto smith = smithFor(role, asked.slot);
        auto left = smith.refine();
        TellRoleInfo(role);
        return RefineOwn::Reply{coinsOf(role), smith.piece.refineLv, told(left), smith.piece.id};
    });
    f.offer(607, {"磨一磨兵器", "Your blade sounds dull"}, "Equipment", 13);
}
