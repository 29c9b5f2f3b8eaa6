// What people wear, the role itself or a partner, and the workshop for it.
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "items/workshop.hpp"

namespace {
bool isWeapon(const EquipmentInfo& piece) { return piece.slot() == GearSlot::weapon; }

Text figures(const EquipmentInfo& piece) {
    Text all{"基础属性", "Base figures"};
    for (int i = 0; i < int(piece.values.size()); ++i)
        if (int value = piece.values[i]; value > 0)
            all += Text{"，{0}加{1}，精炼加{2}", ", {0} +{1}, refine plus {2}"}(gearValueNames[i], value, RefineShare(value, piece.refineLv));
    return piece.talent ? all + Text{"，", ", "} + TalentWords(piece.talent) : all;
}

Text chance(const EquipmentInfo& piece) {
    int sure = SureAfter(piece.refineLv);
    if (piece.refineNum >= sure) return {"本次精炼成功率100%", "It is sure to work"};
    return Text{"本次精炼成功率{0}%，已连续精炼失败{1}次，连续精炼失败{2}次后，下次精炼必定成功", "{0}% chance. {1} failure{s} in a row, and after {2} it is sure to work"}(
        RefineChance(piece.refineLv), int(piece.refineNum), sure);
}

class EquipmentLayer : public GameBase {
public:
    EquipmentLayer(Wearer wearer, int material) : wearer(std::move(wearer)), material(material) {         // begins with what takes such a thing
        finishSound = "Sound/UI/zhuangbei";
        auto piece = elements.List({"装备", "Equipment"}, [this]() -> auto& { return this->wearer.worn(); }, &EquipmentInfo::slot, [](const EquipmentInfo& piece) {
            return Text{"{0}、{1}级 {2}", "{0}, level {1} {2}"}(piece.kind().name, piece.kind().level, EquipmentTypeToString(piece.slot()));
        });
        piece->Detail({"角色拥有的所有装备", "All that you wear"});
        auto about = piece.Plain({"信息", "Information"});
        about.Plain(Summary);
        about.Plain(figures);
        about.Plain([this](const EquipmentInfo& piece) {
            return Text{"镶嵌属性，", "From its stones, "} +
                   (piece.sengoku.empty() ? Text{"未镶嵌", "none"} : StonesOf(piece, this->wearer.is->worth(), {"{1}{0}级{2}加{3}", "{1} level {0}, {2} +{3}"}));
        });
        addForging(piece.Plain({"锻造", "Forge"}));
        AddRecasting(piece.Plain({"重铸", "Recast"}), this->wearer);
        addRefining(piece.Plain({"精炼", "Refine"}));
        AddInlaying(piece.Plain({"镶嵌", "Inlay"}), this->wearer);
        if (!this->wearer.isRole()) {
            for (auto& panel : piece->opens->children) panel->Anew();
            return;
        }
        piece->opens->beginsAnew = false;               // whoever refines one refines the next as well
        about.Plain([](const EquipmentInfo& piece) { return BlessingOf(piece, {"未开光", "not blessed yet"}); });
        about.Plain(EnchantmentsOf);
        AddBlessing(piece.Plain({"开光", "Bless"}));
        auto enchant = [](const EquipmentInfo& piece) { return isWeapon(piece) ? Text{"附魔", "Enchant"} : Text{"附魔不可点击", "Enchant, not clickable"}; };
        AddEnchanting(piece.Plain(enchant).Enabled(isWeapon));
    }

    void Init() override {
        GameBase::Init();
        static const std::map<int, int> panels = {{6, 6}, {7, 1}, {8, 3}, {9, 5}};          // a type of things, and the place of what takes it
        auto panel = panels.find(items[material].type);
        if (panel == panels.end() || wearer.worn().empty()) return;
        auto &pieces = *elements.children[0], &inside = *pieces.opens;
        focus.JumpToLayer(pieces, 0, false);
        focus.JumpToLayer(inside, panel->second, false);
        focus.JumpToLayer(*inside.children[size_t(panel->second)], 0);
    }

private:
    const Wearer wearer;
    const int material;

    auto with(auto step) {                              // a step for the pressed piece
        return [this, step](EquipmentInfo piece) { return step(wearer, piece); };
    }

    Text takes() const { return wearer.is->inCoins ? Text{"仙币", "Immortal Coins"} : Text{"材料和仙币", "materials and Immortal Coins"}; }

    void addForging(const Panel& panel) {
        panel.Plain(CurrentValues);
        panel.Plain({"装备锻造说明、装备锻造后等级提升10级，基础属性不变，但属性范围扩大，重铸后可以得到更高的属性。",
            "Forging raises its level by 10. Its figures stay, but recast it can get higher ones."});
        panel.Plain([this](const EquipmentInfo& piece) {
            Text no = WhyNotForge(piece);
            return no.empty() ? Text{"本次锻造需要消耗{0}，是否确认升级？", "It takes {0}. Forge it?"}(Price(*wearer.is, ForgeCost(piece))) : no;
        });
        if (!wearer.is->inCoins) panel.Plain([](const EquipmentInfo& piece) { return InStock(ForgeCost(piece).item); });
        panel.Button({"锻造", "Forge"}, with(Forge))
            .Detail(Text{"锻造装备可提升装备等级，并不增加属性，需要消耗{0}", "Raises its level, not its figures, for {0}"}(takes()));
    }
    void addRefining(const Panel& panel) {
        panel.Plain(CurrentValues);
        panel.Plain(Text{"装备精炼说明、精炼等级最高12级，每提升1级，基础属性增加2.5%乘以该等级。精炼消耗{0}，有可能失败，失败后精炼等级不变，连续失败一定次数后，下次精炼必定成功。",
            "Refining takes {0}, up to refine level 12. Each level adds 2.5% times that level. It can fail, which changes nothing; after some failures in a row it is sure to work."}(takes()));
        panel.Plain([this](const EquipmentInfo& piece) {
            if (piece.refineLv >= REFINE_LEVEL_MAX)
                return Text{"当前装备精炼等级为{0}级，已经是最高级，无需继续精炼。", "It has refine level {0}, which is the highest"}(REFINE_LEVEL_MAX);
            Cost cost = RefineCost(piece);
            Text price = wearer.is->inCoins ? Text{"{0}仙币", "{0} Immortal Coins"}(InCoins(cost).coins)
                                            : Text{"{0}装备之魂和{1}仙币", "{0} Equipment Soul{s} and {1} Immortal Coins"}(cost.count, cost.coins);
            return Text{"本次精炼需要消耗{0}，{1}，是否确认精炼？", "It takes {0}. {1}. Refine it?"}(price, chance(piece));
        });
        if (!wearer.is->inCoins) panel.Plain([](const EquipmentInfo& piece) { return InStock(RefineCost(piece).item); });
        panel.Button({"精炼", "Refine"}, with(Refine))
            .Detail(Text{"精炼装备可提高装备的属性需要消耗{0}", "Raises its figures, for {0}"}(takes()));
    }
};
}

void equipmentScreens(Feature& f) {
    f.screen("Equipment", [](int material) { return std::make_unique<EquipmentLayer>(Wearer{&rolesGear, ownGear}, material); });
    f.screen("PattnerEquipment", [](int partner) { return std::make_unique<EquipmentLayer>(Wearer{&partnersGear, PartnersGear(partner)}, 0); });
}
