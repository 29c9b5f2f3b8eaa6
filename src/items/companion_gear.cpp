// What pets and children wear: a collar, an amulet and armour, and what is asked of the smith for them. Both use the same messages.
#include "common/strength.hpp"
#include "companions/pets.hpp"
#include "game/feature.hpp"
#include "items/companion_gear.hpp"
#include "items/smith.hpp"

namespace {
struct ForgeCompanions {
    static constexpr int id = 2610;
    struct Request { i32 slot; std::string who; static constexpr Keys keys{"EquipType", "PetUUID"}; };
    struct Reply { i32 equip, coins; Rows<StackLeft> left; };
};
struct RefineCompanions {
    static constexpr int id = 2611;
    struct Request { i32 slot; std::string who; static constexpr Keys keys{"EquipType", "PetUUID"}; };
    struct Reply { i32 coins; u8 level; Rows<StackLeft, u8> left; i32 equip; };
};
struct InlayCompanions {
    static constexpr int id = 2621;
    struct Request { u8 slot; std::string who; i32 stone; };
    struct Reply { i32 coins; Rows<StackLeft, u8> left; u8 inlay; };
};
struct ConvertCompanions {
    static constexpr int id = 2622;
    struct Request { u8 slot; std::string who; i32 stone, into; };
    struct Reply {};
};

Answer<int> forge(const Work& work) {
    return AskSmith<ForgeCompanions>(work, {work.slot, work.who}, [](auto& piece, auto& now) { piece.id = now.equip, piece.values = piece.kind().values(); });
}
Answer<int> refine(const Work& work) {
    return AskSmith<RefineCompanions>(work, {work.slot, work.who}, [](auto& piece, auto& now) { Refined(piece, now.level), piece.id = now.equip; });
}
Answer<int> inlay(const Work& work) {
    return AskSmith<InlayCompanions>(work, {u8(work.slot), work.who, work.stone}, [stone = work.stone](auto& piece, auto& now) { Inlaid(piece, stone, now.inlay); });
}
Answer<int> convert(const Work& work) {
    return AskSmith<ConvertCompanions>(work, {u8(work.slot), work.who, work.stone, work.into}, [work](auto& piece, auto&) { Convert(piece, work.stone, work.into); });
}

Routine catchUp(std::string who) {
    if (net().isOwed(ForgeCompanions::id) || net().isOwed(RefineCompanions::id)) co_await AskCompanionGear(who);
}

const Text forged{"锻造成功！装备已经升级成{2},装备等级{3}", "Forged into {2}, level {3}"};
const Text refined{"精炼成功!精炼等级加1，加成效果增加{0:F1}%，{1}({2}级)当前精炼等级{3}", "It worked: {1} has refine level {3} now, which adds {0:F1}%"};
const Wording petsWords{
    .forge = {"本次锻造需要消耗装备之灵{1}个，仙币{2}个，锻造后装备{0}将变为{3}级，是否确认锻造？", "Forge the {0} for {1} Equipment Spirit{s} and {2} Immortal Coins? It becomes level {3}"},
    .refine = {"本次精炼需要消耗装备之魂{1}个，仙币{2}个，成功率{3}%，精炼成功后，加成效果增加{4:F1}%，是否确认精炼？",
        "Refine it for {1} Equipment Soul{s} and {2} Immortal Coins? That has a {3}% chance, and adds {4:F1}%"},
    .inlay = {"镶嵌{0}后增加{1}{2}；本次镶嵌需要{3}个{0}和{4}仙币，你拥有{5}{0}和{6}仙币，是否确定镶嵌？",
        "Inlay the {0} for {1} more {2}? It takes {3} and {4} Immortal Coins. You have {5} and {6}"},
    .forged = forged, .refined = refined};
const Wording kidsWords{
    .forge = {"本次锻造需要消耗{1}个装备之灵，仙币{2}，锻造后装备{0}将变为{3}级，是否确认锻造？", petsWords.forge.en},
    .refine = {"本次精炼需要消耗{1}个装备之魂，仙币{2}，成功率{3}%，精炼成功后，加成效果增加{4:F1}%，是否确认精炼？", petsWords.refine.en},
    .inlay = {"镶嵌{0}，增加{2}；本次镶嵌需要{3}个{0}和{4}仙币，你拥有{5}{0}和{6}仙币，是否确定镶嵌？", petsWords.inlay.en},
    .forged = forged, .refined = refined};
}

Answer<bool> AskCompanionGear(const std::string& who) {
    return net().ask<CompanionGear>({who}, [who](auto& now) {
        std::vector<EquipmentInfo> worn;
        for (auto& [piece] : now.pieces) worn.push_back(piece);
        home<Gear>().worn[who] = KnownOf(std::move(worn));
    });
}

const Owner petsGear{.words = petsWords, .forge = forge, .refine = refine, .inlay = inlay, .convert = convert, .catchUp = catchUp};
const Owner kidsGear{.words = kidsWords, .forge = forge, .refine = refine, .inlay = inlay, .convert = convert, .mayMixStones = true, .catchUp = catchUp};

// The practice world's half

std::vector<EquipmentInfo>& GearOfCompanion(Role& role, const std::string& uuid) {
    auto& who = CompanionOf(role, uuid);
    if (who.equipList.empty()) who.equipList = FirstGear(21, 23, who.level);
    return who.equipList;
}

namespace {
const Share<HomePet> worn{[](const HomePet& pet, Strength& sum) { AddGear(pet.equipList, sum); }};

template <class M> auto work(auto step) {
    return [step](const typename M::Request& asked, Role& role) {
        auto& who = CompanionOf(role, asked.who);
        return step(Smith{role, WornPiece(GearOfCompanion(role, asked.who), asked.slot), who.level}, asked);
    };
}
i32 coinsOf(const Smith& smith) { return Balance(Currency::coins, smith.role); }
}

void companionGear(Feature& f) {
    f.practice<CompanionGear>([](auto& asked, Role& role) {
        CompanionGear::Reply all;
        for (auto& piece : GearOfCompanion(role, asked.who)) all.pieces.push_back({piece});
        return all;
    });
    f.practice<ForgeCompanions>(work<ForgeCompanions>([](const Smith& smith, auto&) {
        auto left = smith.forge();
        return ForgeCompanions::Reply{smith.piece.id, coinsOf(smith), LeftOf(left)};
    }));
    f.practice<RefineCompanions>(work<RefineCompanions>([](const Smith& smith, auto&) {
        auto left = smith.refine();
        return RefineCompanions::Reply{coinsOf(smith), smith.piece.refineLv, LeftOf<u8>(left), smith.piece.id};
    }));
    f.practice<InlayCompanions>(work<InlayCompanions>([](const Smith& smith, auto& asked) {
        auto left = smith.inlay(asked.stone);
        return InlayCompanions::Reply{coinsOf(smith), LeftOf<u8>(left), smith.piece.setLevel};
    }));
    f.practice<ConvertCompanions>(work<ConvertCompanions>([](const Smith& smith, auto& asked) {
        smith.convert(asked.stone, asked.into);
        return ConvertCompanions::Reply{};
    }));
}
