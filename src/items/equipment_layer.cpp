// What people wear, the role itself or a partner, and the workshop for it.
#include "data/tables.hpp"
#include "game/feature.hpp"
#include "items/workshop.hpp"

namespace {
Text current(const EquipmentInfo& piece) { return Text{"当前属性，{0}，{1}", "Now, {0}, {1}"}(Summary(piece), ValuesOf(piece)); }
bool isWeapon(const EquipmentInfo& piece) { return piece.slot() == 1; }

class EquipmentLayer : public GameBase {
public:
    EquipmentLayer(Wearer wearer, int material) : wearer(std::move(wearer)), material(material) {
        finishSound = "Sound/UI/zhuangbei";
        auto piece = elements.List({"装备", "Equipment"}, [this]() -> auto& { return this->wearer.worn(); }, &EquipmentInfo::slot, say);
        pieces = piece.operator->();
        piece->Detail({"角色拥有的所有装备", "All that you wear"});
        auto about = piece.Plain({"信息", "Information"});
        about.Plain(Summary);
        about.Plain([](const EquipmentInfo& piece) { return Text{"基础属性，", "Base figures, "} + ValuesOf(piece); });
        about.Plain([this](const EquipmentInfo& piece) {
            return Text{"镶嵌属性，", "From its stones, "} + (piece.sengoku.empty() ? Text{"未镶嵌", "none"} : StonesOf(piece, this->wearer.is->worth()));
        });
        std::map<int, ScreenElement*> steps;             // by the type of what they take
        auto step = [&](const Text& name, int type = 0) {
            auto panel = piece.Plain(name);
            steps[type] = panel.operator->();
            return panel;
        };
        addForging(step({"锻造", "Forge"}, 7));
        AddRecasting(step({"重铸", "Recast"}), this->wearer);
        addRefining(step({"精炼", "Refine"}, 8));
        AddInlaying(step({"镶嵌", "Inlay"}, 4), this->wearer);
        if (this->wearer.is != &rolesGear) return;
        about.Plain(BlessingOf);
        about.Plain(EnchantmentsOf).When(isWeapon);
        AddBlessing(step({"开光", "Bless"}, 9));
        AddEnchanting(step({"附魔", "Enchant"}, 6).When(isWeapon));
        auto wanted = steps.find(items[material].type);
        if (material && wanted != steps.end()) first = wanted->second;
    }

    void Init() override {
        GameBase::Init();
        if (!first) return;
        auto& worn = wearer.worn();
        auto piece = std::ranges::find_if(worn, [this](auto& piece) { return takes(piece); });
        if (piece == worn.end()) return Msg(Text{"你的装备都不能使用{0}", "Nothing that you wear can take the {0}"}(items[material].name));
        Msg(say(*piece));
        focus.JumpToLayer(*pieces, int(piece - worn.begin()), false);
        auto& steps = *first->parent;
        int which = int(std::ranges::find(steps.children, first, &std::unique_ptr<ScreenElement>::get) - steps.children.begin());
        focus.JumpToLayer(steps, which, false);
        focus.JumpToLayer(*first, 0);
    }

private:
    const Wearer wearer;
    const int material;                                 // that one wants to use; 0: none
    ScreenElement *pieces, *first = nullptr;            // first: the step that takes it

    bool takes(const EquipmentInfo& piece) const {
        switch (items[material].type) {
            case 4: return WhyNotInlay(piece, material).empty();
            case 6: return isWeapon(piece);
            case 7: return WhyNotForge(piece, home().RoleLv).empty();
            case 8: return WhyNotRefine(piece).empty();
            default: return true;
        }
    }

    static Text say(const EquipmentInfo& piece) {
        return Text{"{0}、{1}级 {2}", "{0}, level {1} {2}"}(piece.kind().name, piece.kind().level, EquipmentTypeToString(piece.slot()));
    }
    auto with(auto step) {                              // a step for the pressed piece
        return [this, step](EquipmentInfo piece) { return step(wearer, piece); };
    }

    Text takes() const { return wearer.is->inCoins ? Text{"仙币", "Immortal Coins"} : Text{"材料和仙币", "materials and Immortal Coins"}; }

    void addForging(const RowElement<EquipmentInfo>& panel) {
        panel.Plain(current);
        panel.Plain({"装备锻造说明、装备锻造后等级提升10级，基础属性不变，但属性范围扩大，重铸后可以得到更高的属性。",
            "Forging raises its level by 10. Its figures stay, but recast it can get higher ones."});
        panel.Plain(with(ForgeQuestion), with(Forge));
        if (!wearer.is->inCoins) panel.Plain([] { return SpiritsInStock(); });
        panel.Button({"锻造", "Forge"}, with(Forge))
            .Detail(Text{"锻造装备可提升装备等级，并不增加属性，需要消耗{0}", "Raises its level, not its figures, for {0}"}(takes()));
    }
    void addRefining(const RowElement<EquipmentInfo>& panel) {
        panel.Plain(current);
        panel.Plain(Text{"装备精炼说明、精炼等级最高12级，每提升1级，基础属性增加2.5%乘以该等级。精炼消耗{0}，有可能失败，失败后精炼等级不变，连续失败一定次数后，下次精炼必定成功。",
            "Refining takes {0}, up to refine level 12. Each level adds 2.5% times that level. It can fail, which changes nothing; after some failures in a row it is sure to work."}(takes()));
        panel.Plain(with(RefineQuestion), with(Refine));
        if (!wearer.is->inCoins) panel.Plain([] { return InStock(10111); });
        panel.Button({"精炼", "Refine"}, with(Refine))
            .Detail(Text{"精炼装备可提高装备的属性，需要消耗{0}", "Raises its figures, for {0}"}(takes()));
    }
};
}

void equipmentScreens(Feature& f) {
    f.screen("Equipment", [](int material) { return std::make_unique<EquipmentLayer>(Wearer{&rolesGear, ownGear}, material); });
    f.screen("PattnerEquipment", [](int partner) { return std::make_unique<EquipmentLayer>(Wearer{&partnersGear, PartnersGear(partner)}, 0); });
}
