// The workshop for what a pet or a child wears.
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

bool isLoss(const EquipmentInfo& from, const EquipmentInfo& to) { return to.refineLv >= from.refineLv - 1; }

Routine transfer(Wearer wearer, EquipmentInfo piece) {
    if (piece.refineLv < fromLevel) co_await Refuse({"精炼5级后才能转移", "It can be moved from refine level 5 on"});
    auto others = home<Pets>().PetToArray();
    std::erase_if(others, [&](auto& pet) { return pet.uuid == wearer.who; });
    if (others.empty()) co_await Refuse({"你没有其他宠物", "You have no other pet"});
    HomePet to = co_await Choose(Text{"请选择要转移到的目标宠物", "Which pet?"}, others, sayPet);
    co_await AskCompanionGear(to.uuid);
    auto* from = home<Pets>().FindPet(wearer.who);
    auto* target = home<Gear>().FindEquipByType(to.uuid, piece.slot());
    if (!from) co_return;
    Text type = EquipmentTypeToString(piece.slot());
    if (!target) co_await Refuse(Text{"{0}没有{1}", "{0} has no {1}"}(to.name(), type));
    if (isLoss(piece, *target))
        co_await Refuse(Text{"{0}的{1}已经精炼{2}级，转移后不会更高", "{0}'s {1} has refine level {2} already and would gain nothing"}(to.name(), type, target->refineLv));
    co_await UseItemPasswordSure(Text{"将{0}的{1}(强化{2}级)转移至{3}的{1}，转移后{0}的{1}强化等级将变为0，{3}的{1}强化等级将变为{4}，本次转移需要1个装备之魂，你确定要转移吗？",
        "Move the refine level of {0}'s {1}, {2}, to {3}'s {1}? {3}'s becomes {4}, {0}'s 0. It takes 1 Equipment Soul"}(
        from->name(), type, piece.refineLv, to.name(), piece.refineLv - 1));
    co_await AskSmith<TransferRefining>({wearer.who, piece.slot()}, {u8(piece.slot()), wearer.who, to.uuid}, [slot = piece.slot()](EquipmentInfo& piece, auto& now) {
        if (!piece.refineLv) return;                    // what is worn has been told before the answer
        if (auto* target = home<Gear>().FindEquipByType(now.to, slot)) target->refineLv = u8(piece.refineLv - 1);
        piece.refineLv = 0;
    });
    Msg({"精炼转移成功", "Moved"});
}

// What is heard of a piece

Text values(const EquipmentInfo& piece) {
    Text all;
    for (int i = 0; i < int(piece.values.size()); ++i)
        if (piece.values[i] > 0) all += (all.empty() ? Text() : Text{"，", ", "}) + OneValue(piece, i);
    return all;
}
Text stones(const EquipmentInfo& piece) { return Text{"镶嵌：{0}", "Inlay: {0}"}(piece.sengoku.empty() ? Text{"无", "None"} : StonesOf(piece)); }
Text skill(int skill) { return Text{"{0}，{1}", "{0}, {1}"}(GetSkillName(skill), GetSkillDec(skill)); }

class CompanionGearLayer : public GameBase {
public:
    CompanionGearLayer(Wearer wearer, bool isMine) : wearer(std::move(wearer)), isMine(isMine) {
        finishSound = "Sound/UI/zhuangbei";
        auto piece = elements.List({"装备信息", "Equipment"}, [this]() -> auto& { return this->wearer.worn(); }, &EquipmentInfo::slot,
            [](const EquipmentInfo& piece) { return piece.kind().name; });
        this->wearer.is == &petsGear ? addPets(piece) : addKids(piece);
    }

private:
    const Wearer wearer;
    const bool isMine;                                  // not a child of somebody else

    void addPets(const Panel& piece) {
        piece.Plain([this](const EquipmentInfo& piece) {
            auto* pet = home<Pets>().FindPet(wearer.who);
            return Text{"{0},{1}级，所属宠物：{2}，{3}", "{0}, level {1}, worn by {2}, {3}"}(piece.kind().name, piece.kind().level, pet ? sayPet(*pet) : Text(), values(piece));
        });
        piece.Button({"锻造", "Forge"}, with(Forge)).Detail({"提升已选中宠物装备等级，并增加装备属性，需要消耗材料和仙币", "Raises its level and figures, for materials and Immortal Coins"});
        piece.Plain([](const EquipmentInfo& piece) {
            return Text{"强化属性：{0}级强化，基础属性加{1:F1}%", "refine level {0}, which adds {1:F1}%"}(piece.refineLv, RefineBonus(piece.refineLv));
        });
        piece.Button({"精炼", "Refine"}, with(Refine)).Detail({"提升已选中宠物装备的强化等级，增加装备属性，需要消耗材料和仙币", "Raises its figures, for materials and Immortal Coins"});
        piece.Button({"精炼转移", "Pass On the Refinement"}, with(transfer))
            .Detail({"将强化等级转移至其他宠物的同部位装备，转移后强化等级-1", "To the same piece of another pet, one level lower"});
        piece.Plain(stones);
        addStones(piece);
        auto skills = piece.Plain([](const EquipmentInfo& piece) {
            return Text{"{0}上共有{1}个装备技能", "The {0} has {1} skill{s}"}(piece.kind().name, std::ranges::count_if(piece.petSkill, [](int skill) { return skill != 0; }));
        }).Anew();
        for (int i : {0, 1}) skills.Plain([i](const EquipmentInfo& piece) { return skill(piece.petSkill[i]); }).When([i](const EquipmentInfo& piece) { return piece.petSkill[i] != 0; });
        addReroll(piece, {"转换装备技能，能重置宠物装备技能，需要消耗材料和仙币", "Other skills, for materials and Immortal Coins"});
    }
    void addKids(const Panel& piece) {
        piece.Plain([](const EquipmentInfo& piece) { return Text{"{0}，{1}级", "{0}, level {1}"}(piece.kind().name, piece.kind().level); });
        piece.Plain([](const EquipmentInfo& piece) {
            return Text{"精炼等级{0}，基础属性加{1:F1}%", "refine level {0}, which adds {1:F1}%"}(piece.refineLv, RefineBonus(piece.refineLv));
        });
        piece.Plain(values);
        piece.Plain(stones);
        const Text places[] = {{"技能一", "Skill 1"}, {"技能二", "Skill 2"}};
        for (int i : {0, 1}) piece.Plain([i, place = places[i]](const EquipmentInfo& piece) { return place + (piece.petSkill[i] ? Text("", " ") + skill(piece.petSkill[i]) : Text{"空", ", empty"}); });
        piece.Button({"锻造", "Forge"}, with(Forge)).Detail({"提升装备等级，并增加装备属性，需要消耗装备之灵和仙币", "Raises its level and figures, for Equipment Spirits and Immortal Coins"});
        piece.Button({"精炼", "Refine"}, with(Refine)).Detail({"提升装备精炼等级，并增加装备属性，需要消耗装备之魂和仙币", "Raises its figures, for Equipment Souls and Immortal Coins"});
        addStones(piece);
        addReroll(piece, {"重新生成装备附带的技能，需要消耗装备之魄", "Other skills, for Equipment Essence"});
    }
    void addStones(const Panel& piece) {
        piece.Button({"镶嵌", "Inlay"}, own(InlaySomething)).Detail({"将魂石镶嵌到装备上，增加装备属性", "Stones add to its figures"});
        piece.Button({"转换魂石", "Convert Stone"}, own(ConvertStone)).Detail({"转换已经镶嵌的魂石", "Turns its stones into others"});
    }
    void addReroll(const Panel& piece, const Text& detail) {
        piece.Button({"转换技能", "Reroll Skill"}, with(RerollSkills)).Detail(detail);
        piece.Button({"转换技能许愿", "Reroll Skill Wish"}, with(WishForSkills)).Detail({"查看转换此装备可能获得的技能并许愿", "Hear which skills it could get, and wish for some."});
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
    co_await AskCompanionGear(wearer.who);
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
