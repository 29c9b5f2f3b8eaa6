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
    return AskSmith<InlayCompanions>(work, {u8(work.slot), work.who, work.stone}, [stone = work.stone](auto& piece, auto& now) { Inlay(piece, stone), piece.setLevel = now.inlay; });
}
int petsLevel(const std::string& who) {                 // of a child, and elsewhere, the server says no
    auto* pet = home<Pets>().FindPet(who);
    return pet && IsPracticeWorld() ? pet->level : std::numeric_limits<int>::max();
}
Answer<int> convert(const Work& work) {
    return AskSmith<ConvertCompanions>(work, {u8(work.slot), work.who, work.stone, work.into}, [work](auto& piece, auto&) { Convert(piece, work.stone, work.into); });
}
}

const Owner petsGear{.words = animalsWords, .thing = {"{1}{0}个", "{0} {1}{s}"}, .price = {"{0}和{1}", "{0} and {1}"},
    .forge = forge, .refine = refine, .inlay = inlay, .convert = convert, .level = petsLevel};
const Owner kidsGear{.words = animalsWords, .thing = {"{0}个{1}", "{0} {1}{s}"}, .price = {"{0}和{1}", "{0} and {1}"},
    .forge = forge, .refine = refine, .inlay = inlay, .convert = convert, .level = petsLevel};

// The practice world's half

std::vector<EquipmentInfo>& GearOfCompanion(Role& role, const std::string& uuid) {
    auto& who = CompanionOf(role, uuid);
    if (who.equipList.empty()) who.equipList = FirstGear(21, 23, who.level);
    return who.equipList;
}

namespace {
const Share<HomePet> worn{[](const HomePet& pet, Strength& sum) { AddGear(pet.equipList, sum); }};

template <class M> auto work(auto step) {               // and the companion is told as it is then
    return [step](const typename M::Request& asked, Role& role) {
        auto& who = CompanionOf(role, asked.who);
        auto reply = step(Smith{role, WornPiece(GearOfCompanion(role, asked.who), asked.slot), who.level}, asked);
        return reply;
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
