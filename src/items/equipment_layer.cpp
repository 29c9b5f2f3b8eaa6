// What people wear, the role itself or a partner, and the workshop for it.
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "items/workshop.hpp"

namespace {
Text summary(const EquipmentInfo& piece) {
    return Text{"{0}{1}级、精炼加{2}，基础属性加百分之{3}", "{0} level {1}, Refine+{2}, Base Attr +{3}%"}(
        piece.kind().name, piece.kind().level, piece.refineLv, RefineBonus(piece.refineLv));
}

Text values(const EquipmentInfo& piece) {
    Text all;
    for (int i : {0, 1, 2, 3, 4, 5, 6}) {
        int value = piece.values[i], share = RefineShare(value, piece.refineLv);
        if (value < 1) continue;
        if (!all.empty()) all += Text{"，", ", "};
        all += Text{"{0}{1}加{2}", "{0}{1} +{2}"}(gearValueNames[i], i == MainValue(piece.id) ? Text{"(主)", " (Main)"} : Text(), value);
        if (share) all += Text{"，精炼加{0}", ", Refine +{0}"}(share);
    }
    return all;
}

Text current(const EquipmentInfo& piece) { return Text{"当前属性，{0}，{1}", "Current Attr, {0}, {1}"}(summary(piece), values(piece)); }

Text stock(int item) { return Text{"{0}、{1}", "{0}, {1}"}(items[item].name, home<Bag>().GetBagItemNum(item)); }
Text spirits() {
    constexpr int spirit = 10101, givenSpirit = 10100;
    return home<Bag>().GetBagItemNum(givenSpirit) ? stock(givenSpirit) + Text{"，", ", "} + stock(spirit) : stock(spirit);
}

class EquipmentLayer : public GameBase {
public:
    explicit EquipmentLayer(Wearer wearer) : wearer(std::move(wearer)) {
        finishSound = "Sound/UI/zhuangbei";
        auto piece = elements.List({"装备", "Equipment"}, [this]() -> auto& { return this->wearer.worn(); }, &EquipmentInfo::slot, say);
        piece->Detail({"角色拥有的所有装备", "All equipment owned by the character"});
        auto about = piece.Plain({"信息", "Information"});
        about.Plain(summary);
        about.Plain([](auto& piece) { return Text{"基础属性，", "Base Attr, "} + values(piece); });
        addForging(piece.Plain({"锻造", "Forge"}));
        addRefining(piece.Plain({"精炼", "Refine"}));
    }

private:
    const Wearer wearer;

    static Text say(const EquipmentInfo& piece) {
        return Text{"{0}、{1}级 {2}", "{0}, level {1} {2}"}(piece.kind().name, piece.kind().level, EquipmentTypeToString(piece.slot()));
    }
    auto with(auto step) {                              // a step for the pressed piece
        return [this, step](EquipmentInfo piece) { return step(wearer, piece); };
    }

    void addForging(const RowElement<EquipmentInfo>& panel) {
        panel.Plain(current);
        panel.Plain({"装备锻造说明、装备锻造后等级提升10级，基础属性不变，但属性范围扩大，重铸后可以得到更高的属性。",
            "Forging Info, After an item is forged, its equipment level rises by 10. The base attributes themselves stay the same, but the allowable range for those "
            "attributes expands, allowing higher values to be attained after recasting."});
        panel.Plain(with(ForgeQuestion));
        if (!wearer.is->inCoins) panel.Plain([] { return spirits(); });
        panel.Button({"锻造", "Forge"}, with(Forge))
            .Detail({"锻造装备可提升装备等级，并不增加属性，需要消耗材料和仙币", "Forging increases equipment level but not stats. Requires materials and Immortal Coins."});
    }
    void addRefining(const RowElement<EquipmentInfo>& panel) {
        panel.Plain(current);
        panel.Plain({"装备精炼说明、精炼等级最高12级，每提升1级，基础属性增加2.5%乘以该等级。精炼消耗装备之魂和仙币，有可能失败，失败后精炼等级不变，连续失败一定次数后，下次精炼必定成功。",
            "Refining Info, The equipment’s maximum refinement level is 12. Each point of refinement raises the item’s base attributes by 2.5% per level. Refinement "
            "consumes Equipment Souls and Immortal Coins. There is a chance of failure when refining; if the attempt fails, the refinement level does not change. After "
            "a preset number of consecutive failures, the next refinement attempt is guaranteed to succeed."});
        panel.Plain(with(RefineQuestion));
        if (!wearer.is->inCoins) panel.Plain([] { return stock(10111); });
        panel.Button({"精炼", "Refine"}, with(Refine))
            .Detail({"精炼装备可提高装备的属性需要消耗材料和仙币", "Refining improves equipment stats. Requires materials and Immortal Coins."});
    }
};
}

void equipmentScreens(Feature& f) {
    f.screen("Equipment", [] { return std::make_unique<EquipmentLayer>(Wearer{&rolesGear, ownGear}); });
}
