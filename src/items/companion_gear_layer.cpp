// The workshop for what a pet or a child wears.
#include "common/gain.hpp"
#include "common/gate.hpp"
#include "common/pickers.hpp"
#include "companions/pets.hpp"
#include "core/speech.hpp"
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "items/companion_gear.hpp"
#include "items/smith.hpp"

namespace {
struct TransferRefining {
    static constexpr int id = 2620;
    struct Request { u8 slot; std::string from, to; };
    struct Reply { std::string to; };
};
constexpr int fromLevel = 5, soul = 10111;

Text sayPet(const HomePet& pet) { return Text{"{0}({1}级)", "{0} (level {1})"}(pet.name(), pet.level); }

Routine know(Wearer wearer) {                           // what it wears now
    std::vector<EquipmentInfo> worn;
    for (auto& [piece] : (co_await net().ask<CompanionGear>({wearer.who})).pieces) worn.push_back(piece);
    wearer.worn() = KnownOf(std::move(worn));
}

bool isLoss(const EquipmentInfo& from, const EquipmentInfo& to) { return to.refineLv >= from.refineLv - 1; }

Routine transfer(Wearer wearer, EquipmentInfo piece) {
    if (piece.refineLv < fromLevel) co_await Refuse({"精炼5级后才能转移", "It can be moved from refine level 5 on"});
    co_await RefuseIf(home<Bag>().Lacks(soul, 1));
    auto others = home<Pets>().PetToArray();
    std::erase_if(others, [&](auto& pet) { return pet.uuid == wearer.who; });
    if (others.empty()) co_await Refuse({"你没有其他宠物", "You have no other pet"});
    HomePet to = co_await Choose(Text{"请选择要转移到的目标宠物", "Which pet?"}, others, sayPet);
    co_await know({wearer.is, to.uuid});
    auto* from = home<Pets>().FindPet(wearer.who);
    auto* target = home<Gear>().FindEquipByType(to.uuid, piece.slot());
    if (!from || !target) co_return;
    Text type = EquipmentTypeToString(piece.slot());
    if (isLoss(piece, *target))
        co_await Refuse(Text{"{0}的{1}已经精炼{2}级，转移后不会更高", "{0}'s {1} has refine level {2} already and would gain nothing"}(to.name(), type, target->refineLv));
    co_await UseItemPasswordSure(Text{"将{0}的{1}(精炼{2}级)转移至{3}的{1}，转移后{0}的{1}精炼等级将变为0，{3}的{1}从{5}级变为{4}级，需要1个装备之魂，你有{6}个，你确定要转移吗？",
        "Move the refine level of {0}'s {1}, {2}, to {3}'s {1}? {3}'s goes from {5} to {4}, {0}'s to 0. It takes 1 Equipment Soul, you have {6}"}(
        from->name(), type, piece.refineLv, to.name(), piece.refineLv - 1, target->refineLv, home<Bag>().GetBagItemNum(soul)));
    co_await AskSmith<TransferRefining>({wearer.who, piece.slot()}, {u8(piece.slot()), wearer.who, to.uuid}, [slot = piece.slot()](EquipmentInfo& piece, auto& now) {
        if (auto* target = home<Gear>().FindEquipByType(now.to, slot)) target->refineLv = u8(piece.refineLv - 1);
        piece.refineLv = 0;
    });
    Msg({"精炼转移成功", "Moved"});
}

class CompanionGearLayer : public GameBase {
public:
    CompanionGearLayer(Wearer wearer, bool isMine) : wearer(std::move(wearer)), isMine(isMine) {
        finishSound = "Sound/UI/zhuangbei";
        bool isPet = this->wearer.is == &petsGear;
        auto piece = elements.List({"装备信息", "Equipment"}, [this]() -> auto& { return this->wearer.worn(); }, &EquipmentInfo::slot, [](const EquipmentInfo& piece) {
            return Text{"{0}、{1}级 {2}", "{0}, level {1} {2}"}(piece.kind().name, piece.kind().level, EquipmentTypeToString(piece.slot()));
        });
        piece.Plain([](const EquipmentInfo& piece) { return Text{"{0}，{1}级，{2}", "{0}, level {1}, {2}"}(piece.kind().name, piece.kind().level, ValuesOf(piece)); });
        piece.Button({"锻造", "Forge"}, with(Forge)).Detail({"提升装备等级，并增加装备属性，需要消耗装备之灵和仙币", "Raises its level and figures, for Equipment Spirits and Immortal Coins"});
        piece.Plain([](const EquipmentInfo& piece) {
            return Text{"精炼等级{0}，基础属性加{1:F1}%", "refine {0}, {1:F1}% more"}(piece.refineLv, RefineBonus(piece.refineLv));
        });
        piece.Button({"精炼", "Refine"}, with(Refine)).Detail({"提升装备精炼等级，并增加装备属性，需要消耗装备之魂和仙币", "Raises its figures, for Equipment Souls and Immortal Coins"});
        if (isPet) piece.Button({"精炼转移", "Pass On the Refinement"}, with(transfer))
            .Detail({"将强化等级转移至其他宠物的同部位装备，转移后强化等级-1", "To the same piece of another pet, one level lower"});
        piece.Plain([](const EquipmentInfo& piece) { return Text{"镶嵌：{0}", "Inlay: {0}"}(piece.sengoku.empty() ? Text{"无", "None"} : StonesOf(piece)); });
        piece.Button({"镶嵌", "Inlay"}, own(InlaySomething)).Detail({"将魂石镶嵌到装备上，增加装备属性", "Stones add to its figures"});
        piece.Button({"转换魂石", "Convert Stone"}, own(ConvertStone)).Detail({"转换已经镶嵌的魂石", "Turns its stones into others"});
        piece.Plain(skills);
        piece.Button({"转换技能", "Reroll Skill"}, with(RerollSkills)).Detail({"重新生成装备附带的技能，需要消耗装备之魄", "Other skills, for Equipment Essence"});
        piece.Button({"转换技能许愿", "Reroll Skill Wish"}, with(WishForSkills)).Detail({"查看转换此装备可能获得的技能并许愿", "Hear which skills it could get, and wish for some."});
    }

private:
    const Wearer wearer;
    const bool isMine;                                  // not a child of somebody else

    static Text skills(const EquipmentInfo& piece) {
        Text all;
        for (int skill : piece.petSkill)
            if (skill) all += Text{"，{0}，{1}", ", {0}, {1}"}(GetSkillName(skill), GetSkillDec(skill));
        return all.empty() ? Text{"没有装备技能", "No equipment skills"} : Text{"装备技能", "Equipment skills"} + all;
    }
    using Step = Routine (*)(Wearer, EquipmentInfo);
    std::function<Routine(EquipmentInfo)> with(Step step) {
        return [this, step](EquipmentInfo piece) { return step(wearer, piece); };
    }
    std::function<Routine(EquipmentInfo)> own(Step step) {
        return [this, step](EquipmentInfo piece) { return isMine ? step(wearer, piece) : refuse(); };
    }
    static Routine refuse() { co_await Refuse({"只能对归属自己的子女进行此操作", "You can only do that for your own children"}); }
};

RoutineFor<std::unique_ptr<CompanionGearLayer>> gearOf(Wearer wearer, bool isMine) {
    co_await know(wearer);
    co_return std::make_unique<CompanionGearLayer>(wearer, isMine);
}
}

void companionGearScreens(Feature& f) {
    f.screen("PetEquipment", [](std::string uuid) { return gearOf({&petsGear, uuid}, true); });
    f.screen("KidEquipment", [](std::string uuid, bool isOthers) { return gearOf({&kidsGear, uuid}, !isOthers); });
    f.on<TransferRefining>([](auto&) {
        AskForBag();
        AskForPets();                                   // one is weaker now, one stronger
    });
    f.practice<TransferRefining>([](auto& asked, Role& role) {
        auto &from = WornPiece(GearOfCompanion(role, asked.from), asked.slot), &to = WornPiece(GearOfCompanion(role, asked.to), asked.slot);
        if (from.refineLv < fromLevel || &from == &to) throw Refusal{{"精炼5级后才能转移", "It can be moved from refine level 5 on"}};
        if (isLoss(from, to)) throw Refusal{{"它精炼得更高，转移后不会更高", "That one is refined as high already"}};
        role.get<Bag>().Spend(soul, 1);
        to.refineLv = u8(std::exchange(from.refineLv, u8(0)) - 1);
        return TransferRefining::Reply{asked.to};
    });
}
