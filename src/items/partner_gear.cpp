// What is asked of the smith for a partner. He takes coins in place of all things.
#include "companions/partners.hpp"
#include "game/feature.hpp"
#include "items/smith.hpp"
#include "items/workshop.hpp"

namespace {
struct ForgePartners {
    static constexpr int id = 3023;
    struct Request { u8 partner, slot; };
    struct Reply { i32 partner, equip, coins; };
};
struct RefinePartners {
    static constexpr int id = 3030;
    struct Request { u8 partner, slot; };
    struct Reply { u8 partner; i32 coins; u8 level; };
};
struct InlayPartners {
    static constexpr int id = 3029;
    struct Request { u8 partner, slot; i32 stone; };
    struct Reply { u8 partner; i32 coins, equip; Rows<StackLeft> stone; u8 inlay; };
};
struct ConvertPartners {
    static constexpr int id = 3028;
    struct Request { u8 partner, slot; i32 stone, into; };
    struct Reply {};
};
struct RecastPartners {
    static constexpr int id = 3025;
    struct Request { u8 partner, slot, times; };
    struct Reply { u8 partner; i32 coins; Rows<StackLeft, u8> left; i32 equip; SevenValues values; };
};
struct UndecidedPartners {
    static constexpr int id = 3026;
    struct Request { u8 partner, slot; };
    struct Reply { u8 partner; i32 equip; SevenValues values; };
};
struct DecidePartners {
    static constexpr int id = 3027;
    struct Request { u8 partner, slot, isKept; };
    struct Reply { u8 partner; i32 equip; SevenValues values; };
};

u8 partner(const Work& work) { return u8(wholeNumber(work.who.substr(work.who.find(' ') + 1)).value_or(0)); }
u8 slot(const Work& work) { return u8(work.slot); }
constexpr auto nothing = [](EquipmentInfo&, auto&) {};

void show(const auto& now, bool isNew) { ShowRecast({&partnersGear, PartnersGear(now.partner)}, {.id = now.equip, .values = now.values.all}, isNew); }
}

const Owner partnersGear{
    .words = peoplesWords,
    .forge = [](const Work& work) { return AskSmith<ForgePartners>(work, {partner(work), slot(work)}, [](auto& piece, auto& now) { piece.id = now.equip; }); },
    .refine = [](const Work& work) { return AskSmith<RefinePartners>(work, {partner(work), slot(work)}, [](auto& piece, auto& now) { Refined(piece, now.level); }); },
    .inlay = [](const Work& work) {
        return AskSmith<InlayPartners>(work, {partner(work), slot(work), work.stone}, [stone = work.stone](auto& piece, auto& now) { Inlaid(piece, stone, now.inlay); });
    },
    .convert = [](const Work& work) {
        return AskSmith<ConvertPartners>(work, {partner(work), slot(work), work.stone, work.into}, [work](auto& piece, auto&) { Convert(piece, work.stone, work.into); });
    },
    .recast = [](const Work& work) { return AskSmith<RecastPartners>(work, {partner(work), slot(work), u8(work.times)}, nothing); },
    .waiting = [](const Work& work) { return AskSmith<UndecidedPartners>(work, {partner(work), slot(work)}, nothing); },
    .decide = [](const Work& work) {
        return AskSmith<DecidePartners>(work, {partner(work), slot(work), work.times == 1}, [](auto& piece, auto& now) { piece.values = now.values.all; });
    },
    .inCoins = true,
    .worth = [] { return home<Partners>().inlayValue; },
};

// The practice world's half

namespace {
Smith smithFor(Role& role, const auto& asked) {
    if (!role.get<Hired>().names.contains(asked.partner)) throw Refusal{{"你还没有招募这个伙伴", "You haven't recruited them yet"}};
    return {role, WornPiece(GearOfPartner(role, asked.partner), asked.slot), role.level, true};
}
i32 coinsOf(const Role& role) { return Balance(Currency::coins, role); }
}

void partnerGear(Feature& f) {
    f.on<RecastPartners>([](auto& now) {
        StorePaid(now);
        show(now, true);
    });
    f.on<UndecidedPartners>([](auto& now) { show(now, false); });
    f.practice<ForgePartners>([](auto& asked, Role& role) {
        auto smith = smithFor(role, asked);
        smith.forge();
        return ForgePartners::Reply{asked.partner, smith.piece.id, coinsOf(role)};
    });
    f.practice<RefinePartners>([](auto& asked, Role& role) {
        auto smith = smithFor(role, asked);
        smith.refine();
        return RefinePartners::Reply{asked.partner, coinsOf(role), smith.piece.refineLv};
    });
    f.practice<InlayPartners>([](auto& asked, Role& role) {
        auto smith = smithFor(role, asked);
        smith.inlay(asked.stone);
        return InlayPartners::Reply{asked.partner, coinsOf(role), smith.piece.id, {}, smith.piece.setLevel};
    });
    f.practice<ConvertPartners>([](auto& asked, Role& role) { smithFor(role, asked).convert(asked.stone, asked.into); });
    f.practice<RecastPartners>([](auto& asked, Role& role) {
        auto smith = smithFor(role, asked);
        smith.recast(asked.times);
        return RecastPartners::Reply{asked.partner, coinsOf(role), {}, smith.piece.id, {smith.piece.undecided->values}};
    });
    f.practice<UndecidedPartners>([](auto& asked, Role& role) {
        auto& piece = smithFor(role, asked).piece;
        return piece.undecided ? UndecidedPartners::Reply{asked.partner, piece.id, {piece.undecided->values}} : UndecidedPartners::Reply{asked.partner, -1, {}};
    });
    f.practice<DecidePartners>([](auto& asked, Role& role) {
        auto smith = smithFor(role, asked);
        bool isChanged = smith.decide(asked.isKept);
        return DecidePartners::Reply{asked.partner, isChanged ? smith.piece.id : 0, {smith.piece.values}};
    });
}
