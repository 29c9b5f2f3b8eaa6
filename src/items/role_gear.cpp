// What the role wears, as the server tells it, and what is asked of the smith for it.
#include "common/messages.hpp"
#include "common/role_level.hpp"
#include "common/strength.hpp"
#include "game/feature.hpp"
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
struct InlayOwn {
    static constexpr int id = 2306;
    struct Request { u8 slot; std::string password; i32 stone; static constexpr Keys keys{"EquipType", "Password", "PropID"}; };
    struct Reply { i32 coins, equip; Rows<StackLeft> left; u8 inlay; };
};
struct ConvertOwn {
    static constexpr int id = 2308;
    struct Request { i32 stone, into; u8 slot; std::string password; static constexpr Keys keys{"PropId", "TargetId", "EquipType", "Password"}; };
    struct Reply {};
};

// Recasting: a new result, what becomes of it, and whether one is undecided
struct RecastOwn {
    static constexpr int id = 2303;
    struct Request { u8 slot; std::string password; u8 times; static constexpr Keys keys{"equipType", "password", "recastNum"}; };
    struct Reply { i32 coins; Rows<StackLeft, u8> left; i32 equip; SevenValues values; i16 talent; };
};
struct DecideOwn {
    static constexpr int id = 2304;
    struct Request { u8 slot, isKept; static constexpr Keys keys{"equipType", "IsSave"}; };
    struct Reply { i32 equip; SevenValues values; i16 talent; };
};
struct UndecidedOwn {
    static constexpr int id = 2309;
    struct Request { u8 slot; };
    struct Reply { i32 equip; SevenValues values; i16 talent; };
};

void forged(EquipmentInfo& piece, const ForgeOwn::Reply& now) {
    piece.id = now.equip;
    piece.setLevel = now.inlay;
    auto stone = std::ranges::find(piece.sengoku, wholeNumber(now.stone).value_or(0), &SengokuInfo::id);
    if (stone == piece.sengoku.end()) return;
    stone->level = now.stoneLevel;
    if (!stone->level) piece.sengoku.erase(stone);
}
constexpr auto nothing = [](EquipmentInfo&, auto&) {};
void decided(EquipmentInfo& piece, const DecideOwn::Reply& now) { piece.values = now.values.all, piece.talent = now.talent; }
}

const Owner rolesGear{
    .words = peoplesWords,
    .forge = [](const Work& work) { return AskSmith<ForgeOwn>(work, {u8(work.slot), work.password}, forged); },
    .refine = [](const Work& work) {
        return AskSmith<RefineOwn>(work, {work.slot, work.password}, [](auto& piece, auto& now) { Refined(piece, now.level), piece.id = now.equip; });
    },
    .inlay = [](const Work& work) {
        return AskSmith<InlayOwn>(work, {u8(work.slot), work.password, work.stone}, [stone = work.stone](auto& piece, auto& now) { Inlaid(piece, stone, now.inlay); });
    },
    .convert = [](const Work& work) {
        return AskSmith<ConvertOwn>(work, {work.stone, work.into, u8(work.slot), work.password}, [work](auto& piece, auto&) { Convert(piece, work.stone, work.into); });
    },
    .recast = [](const Work& work) { return AskSmith<RecastOwn>(work, {u8(work.slot), work.password, u8(work.times)}, nothing); },
    .waiting = [](const Work& work) { return AskSmith<UndecidedOwn>(work, {u8(work.slot)}, nothing); },
    .decide = [](const Work& work) { return AskSmith<DecideOwn>(work, {u8(work.slot), work.times == 1}, decided); },
    .catchUp = [](auto) -> Routine {
        if (net().isOwed(ForgeOwn::id) || net().isOwed(RefineOwn::id)) co_await net().ask<OwnGear>();
    },
};

// The practice world's half

namespace {
const Share<Role> gear{[](const Role& role, Strength& sum) { AddGear(role.get<Gear>().of(ownGear), sum); }};

Smith smithFor(Role& role, int slot) { return {role, WornPiece(role.get<Gear>().worn[ownGear], slot), role.level}; }
i32 coinsOf(const Role& role) { return Balance(Currency::coins, role); }
}

Gear Gear::first(const Role& role) { return {{{ownGear, FirstGear(1, 9, role.level)}}}; }

void roleGear(Feature& f) {
    f.atEntry<OwnGear>({"Equipment", "ZhuanHun"});
    f.on<ChangeSchool>([](auto& told) {
        if (told.immortalStones != -1) net().ask<OwnGear>({}, Wait::untilThere);
    });
    f.on<OwnGear>([](auto& now) { home<Gear>().worn[ownGear] = Worn(now); });
    f.on<RecastOwn>([](auto& now) {
        StorePaid(now);
        ShowRecast({&rolesGear, ownGear}, {.id = now.equip, .values = now.values.all, .talent = now.talent}, true);
    });
    f.on<UndecidedOwn>([](auto& now) { ShowRecast({&rolesGear, ownGear}, {.id = now.equip, .values = now.values.all, .talent = now.talent}, false); });

    f.practice<OwnGear>([](auto&, Role& role) { return Told(role.get<Gear>().worn[ownGear]); });
    f.practice<ForgeOwn>([](auto& asked, Role& role) {
        auto smith = smithFor(role, asked.slot);
        auto left = smith.forge();
        TellRoleInfo(role);
        return ForgeOwn::Reply{smith.piece.id, coinsOf(role), LeftOf(left), smith.piece.setLevel, "", 0};
    });
    f.practice<RefineOwn>([](auto& asked, Role& role) {
        auto smith = smithFor(role, asked.slot);
        auto left = smith.refine();
        TellRoleInfo(role);
        return RefineOwn::Reply{coinsOf(role), smith.piece.refineLv, LeftOf(left), smith.piece.id};
    });
    f.practice<InlayOwn>([](auto& asked, Role& role) {
        auto smith = smithFor(role, asked.slot);
        auto left = smith.inlay(asked.stone);
        TellRoleInfo(role);
        return InlayOwn::Reply{coinsOf(role), smith.piece.id, LeftOf(left), smith.piece.setLevel};
    });
    f.practice<ConvertOwn>([](auto& asked, Role& role) {
        smithFor(role, asked.slot).convert(asked.stone, asked.into);
        TellRoleInfo(role);
    });
    f.practice<RecastOwn>([](auto& asked, Role& role) {
        auto smith = smithFor(role, asked.slot);
        auto left = smith.recast(asked.times);
        auto& [values, talent] = *smith.piece.undecided;
        return RecastOwn::Reply{coinsOf(role), LeftOf<u8>(left), smith.piece.id, {values}, i16(talent)};
    });
    f.practice<DecideOwn>([](auto& asked, Role& role) {
        auto smith = smithFor(role, asked.slot);
        if (!smith.decide(asked.isKept)) return DecideOwn::Reply{};
        TellRoleInfo(role);
        return DecideOwn::Reply{smith.piece.id, {smith.piece.values}, i16(smith.piece.talent)};
    });
    f.practice<UndecidedOwn>([](auto& asked, Role& role) {
        auto& piece = smithFor(role, asked.slot).piece;
        return piece.undecided ? UndecidedOwn::Reply{piece.id, {piece.undecided->values}, i16(piece.undecided->talent)} : UndecidedOwn::Reply{-1, {}, 0};
    });
    f.offer(drillMaster, {"磨一磨兵器", "Have my gear worked on"}, "Equipment", 13);
}
